#pragma once

#include <string_view>

namespace Zelk::SelfTests {

/// What the words of a quest's step ask the player to do. Names stand in brackets and say nothing of that.
struct QuestDeeds {
    bool Carries = false, Fights = false, Gathers = false, Uses = false;
    bool IsSummoned = false;       // somebody has to call the one to fight
    bool IsInOneRegion = false;    // of several that the step links to

    static QuestDeeds Of(std::string_view step);
};

}
