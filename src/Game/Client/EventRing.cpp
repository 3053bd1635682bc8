/*
 * Keeps the newest lines, each behind its UTC time, and drops the oldest beyond _most; the
 * client's log gets the text without that time.
 */
#include "Game/Client/EventRing.h"

#include "Base/DateTime.h"
#include "Game/Client/ZelkGameClient.h"

namespace Zelk::Game {

void EventRing::Note(std::string_view text)
{
    push_back(Base::Format("{0:HH:mm:ss.fff} {1}", Base::DateTime::UtcNow(), text));
    if (size() > _most)
        pop_front();
}

void EventRing::Note(std::string_view text, const Engine::Ref<ZelkGameClient>& client)
{
    Note(text);
    if (client)
        client->AddLog(std::string(_prefix).append(text));
}

}
