#pragma once

#include "Engine/Core/Ref.h"

#include <deque>
#include <string>
#include <string_view>

namespace Zelk::Game {

class ZelkGameClient;

/// The last lines that a component has noted, each behind its time of day.
///
///     EventRing Events{400, "savaş: "};
///     Events.Note(text, client);    // goes to the client's log too, behind the prefix
class EventRing : public std::deque<std::string> {
public:
    explicit EventRing(size_t most, std::string_view prefix = {}) : _most(most), _prefix(prefix) {}

    void Note(std::string_view text);
    void Note(std::string_view text, const Engine::Ref<ZelkGameClient>& client);    // the client may be missing

private:
    size_t _most;
    std::string _prefix;
};

}
