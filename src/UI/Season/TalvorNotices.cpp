/*
 * Files a text in the caller's history, then shows it in the activity band, the chat box or, while
 * no chat box exists, the notice log.
 */
#include "UI/Season/TalvorNotices.h"

#include "Game/Modules/Requests.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Chat/ZelkW5PublicBand.h"

namespace Zelk::UI::TalvorNotices {

void Say(std::vector<std::string>& said, const std::string& text, Where where)
{
    if (text.empty())
        return;
    // Comes before the routing, so a text sent to neither place is still kept.
    Systems::Remember(said, text);
    if (where.band && ZelkW5PublicBand::Instance)
        ZelkW5PublicBand::Instance->Activity.Add(text);
    if (!where.chat)
        return;
    if (ZelkChatBox::Current)
        ZelkChatBox::Current->AddSystem(text);
    else
        ZelkUiNotify::Post(ZelkUiNotify::Kind::Chat, "talvor", text, "");
}

}
