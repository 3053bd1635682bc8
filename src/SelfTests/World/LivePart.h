#pragma once

#include "SelfTests/Records.h"
#include "SelfTests/Scenario.h"

namespace Zelk::SelfTests {

/// A part of the run through what a player finds in the world. Others play it, in their order.
class LivePart : public Scenario {
public:
    static constexpr std::string_view Host = "-zelkW5F2Canli", Cancelled = "F2 canlı tezgâh";
    static constexpr std::string_view WithGm = "-zelkF2Gm", OnlyWorn = "-zelkF2Hebi", WithTeam = "-zelkF2Takim";
    static bool IsGiven(std::string_view option);

protected:
    Npc FindKind(uint32_t excelId) const;    // the first in view; unset: there is none

    /// Walks there until that is so, or he has arrived. What came of it is for the caller to judge.
    Routine WalkUntil(Vec2 target, Condition isEnough, double most, std::string tag);
    Routine GrantItem(int32_t excelId, std::string tag);    // by a game master's command
    static std::string LastNotice();
    static std::string Answers(const Records& since, std::initializer_list<uint16_t> messages);    // "13845{1,0,0} …"
};

}
