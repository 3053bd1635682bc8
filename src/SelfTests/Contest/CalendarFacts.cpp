/*
 * Works out from the activity table which activities fall on a given day and how their hours are
 * written, so that a calendar can be compared with it. Both functions keep no state; the first
 * needs the table loaded with the Battlefield and Arena rows in it.
 */
#include "SelfTests/Contest/CalendarFacts.h"

#include "Features/Activity/ZelkActivity.h"
#include "GameData/Tables/ActivityTable.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::SelfTests {

// Ids come in the order of the table's rows; nothing is sorted here.
std::vector<int32_t> CalendarFacts::OthersOn(Base::DateTime day)
{
    constexpr int32_t never = -1;
    const auto& table = *Activity::ZelkActivity::Table();
    // Month and day become one comparable number: 5 March gives 305.
    const int32_t date = day.Month() * 100 + day.Day();
    std::vector<int32_t> ids;
    for (const GameData::Tables::ActivityRow& row : table.Rows) {
        const int32_t name = row.NameTextId;
        // Compared by name text, so further rows that share a name with either of the two are left
        // out too.
        const bool isTold = name == table.Find(Battlefield)->NameTextId || name == table.Find(Arena)->NameTextId;
        // Bit n stands for weekday n: mask 8 matches weekday 3, as 8 >> 3 & 1 is 1. The value -1
        // has every bit set, so it must be ruled out first.
        const bool isItsDay = row.DayMask != never && (row.DayMask >> int32_t(day.DayOfWeek()) & 1) != 0;
        // A negative bound at either end means no season limit; otherwise both end dates count as
        // inside.
        const bool isItsSeason =
            row.OpenStartDate < 0 || row.OpenEndDate < 0 || (row.OpenStartDate <= date && date <= row.OpenEndDate);
        if (!isTold && isItsDay && isItsSeason)
            ids.push_back(row.Id);
    }
    return ids;
}

std::string CalendarFacts::Hours(const GameData::Tables::ActivityRow& row)
{
    constexpr uint32_t allDay = 92564;
    if (row.StartTime < 0)
        return UI::ZelkW5Wording::Text(allDay).Shown();
    // Times are hours * 100 + minutes: 930 splits into 9 and 30 and shows as "09: 30".
    const auto clock = [](int32_t time) { return Base::Format("{0:00}: {1:00}", time / 100, time % 100); };
    return clock(row.StartTime) + "-" + clock(row.EndTime);
}

}
