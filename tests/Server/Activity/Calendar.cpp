#include "Server/Activity/Festival.h"

#include "Base/DateTime.h"
#include "GameData/Tables/ActivityTable.h"
#include "Protocol/Game/Activity/ActivityMessages.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"

// The list of activities: the table's times, by the machine's clock.

namespace Server {

using namespace Zelk::Protocol::Game;
using Zelk::GameData::Tables::ActivityRow;
using Zelk::GameData::Tables::ActivityTable;

namespace {

bool IsOpen(const ActivityRow& row, Zelk::Base::DateTime now)
{
    const int32_t time = now.Hour() * 100 + now.Minute();
    const bool begun = time >= row.StartTime, over = time >= row.EndTime;
    return row.DayMask >> int(now.DayOfWeek()) & 1
           && (row.AllDay() || (row.EndTime < row.StartTime ? begun || !over : begun && !over));
}

void SendList(Player& player)
{
    std::vector<ActivityListEntry> entries;
    if (const auto* const table = Festival::TableOf<ActivityTable>(player.World, ActivityTable::FileName, &ActivityTable::Load))
        for (const ActivityRow& row : table->Rows) {
            const int32_t begin = row.AllDay() ? 0 : row.StartTime, end = row.AllDay() ? 2359 : row.EndTime;
            const uint32_t times = end / 100 | end % 100 << 8 | begin / 100 << 16 | begin % 100 << 24;
            entries.push_back(
                ActivityListEntry::FromWire(row.Id, 0, 0, times, row.DayMask, IsOpen(row, Zelk::Base::DateTime::Now())));
        }
    player.Send(ActivityMessages::List(false, entries));
}

void OnCommand(Player& player, const GmWords& words)    // "ipucu 3" sends that tip
{
    if (words.Text(0) == "ipucu")
        player.Send({FmiCmd::FMI_STOC_SPECIAL_TIP, NoPara, NoPara, NoPara, ArchiveExtensions::Pack(words.Int(1))});
    else
        SendList(player);
}

const Area calendar("Calendar", {.Requests = {{FmiCmd::FMI_CTOS_ER_QUERY_ACTIVETY_LIST,
                                               [](Player& player, const HPackMessage&) { SendList(player); }}},
                                 .GmCommands = {{".etkinlik", OnCommand}}});

}

std::vector<TalvorActivityCount> Festival::CountsToday(Player& player)
{
    uint16_t dungeons = 0;
    for (const TalvorDungeonRow& row : DungeonsToday(player))
        dungeons += row.Today;
    std::vector<TalvorActivityCount> counts;
    if (const auto* const table = TableOf<ActivityTable>(player.World, ActivityTable::FileName, &ActivityTable::Load))
        for (const ActivityRow& row : table->Rows)
            if (table->GroupOf(row.Id) == row.Id)
                counts.push_back({uint16_t(row.Id), uint16_t(row.MaxDegree == TalvorActivityCount::ByDungeon ? dungeons : 0),
                                  int16_t(row.MaxDegree)});
    return counts;
}

}
