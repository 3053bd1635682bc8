#pragma once

#include "Base/DateTime.h"
#include "Protocol/Game/Season/TalvorTaskMessages.h"

namespace Zelk::Talvor {

using Protocol::Game::TalvorBoardInfo;
using Protocol::Game::TalvorLoginInfo;
using Protocol::Game::TalvorTaskInfo;
using Protocol::Game::TalvorWeeklyChestInfo;

enum class TalvorDayState : int32_t { Future, Today, Claimed, Missed, Locked };

/// When to ask for the new day: a little after the old one's end, and once more in case the server had not turned yet.
class TalvorTurnAsks {
public:
    static constexpr int64_t FirstAfter = 5, SecondAfter = 60;

    bool Due(int64_t end, int64_t now);    // true twice at most for one end

private:
    int64_t _first = 0, _second = 0;    // the ends that were asked about
};

/// Days, weeks and progress, as the module and its windows count them. Dates are those of the season's wall clock.
namespace TalvorTaskRules {

TalvorDayState DayState(const TalvorLoginInfo* c, int32_t day, bool plat);
inline TalvorDayState DayState(const std::optional<TalvorLoginInfo>& c, int32_t day, bool plat)
{
    return DayState(c ? &*c : nullptr, day, plat);
}
constexpr bool Bit(uint32_t bits, int32_t day) { return day >= 1 && day <= 32 && (bits >> (day - 1) & 1); }
std::string Binary(uint64_t bits);    // for the log
Base::DateTime DayDate(const TalvorLoginInfo& c, int32_t day);

uint32_t DayKey(Base::DateTime wall);     // 20260305
uint32_t WeekKey(Base::DateTime wall);    // 202610
Base::DateTime NextDay(Base::DateTime wall);
Base::DateTime NextWeek(Base::DateTime wall);    // Monday

constexpr int64_t Until(int64_t end, int64_t now) { return end > 0 && end > now ? end - now : 0; }
std::string Left(int64_t seconds, std::string_view dayWord);    // "1 gün 01:01", "00:59:59"
float Fill(const TalvorTaskInfo& task);

}

}
