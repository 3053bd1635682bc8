/*
 * Decides which activities are open, counts how often a player has taken part today, and pays for
 * the raid on the chief of the fields. The times come from the activity table and are compared
 * with a clock kept in the world, which a game master can set; IsOpen answers for the list, the
 * announcements and the raid alike. Counts lie with the character and are reached through
 * TimesToday, which empties them when a new day has begun. The Area object ties the request, the
 * command and the kill to their handlers.
 */
#include "Server/Activity/Festival.h"
#include "Server/Combat/Monster.h"
#include "Server/Core/FeatureClock.h"
#include "Server/Guild/Teams.h"
#include "Server/Items/Bag.h"
#include "Server/Season/Season.h"

#include "Base/DateTime.h"
#include "Base/Format.h"
#include "GameData/Tables/ActivityTable.h"
#include "Protocol/Game/Activity/ActivityMessages.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"

// The list of activities: the table's times, by the world's clock or a game master's.

namespace Server {

using namespace Zelk::Protocol::Game;
using Zelk::GameData::Tables::ActivityRow;
using Zelk::GameData::Tables::ActivityTable;

namespace {

struct Schedule {
    FeatureClock Clock;
};

struct Attendance {
    Zelk::Base::DateTime Day;
    std::map<int32_t, int32_t> Times;    // on that day, by group of activities
};

// Gives a reference into the character's own map, so that a caller can change the count; a group
// that isn't there yet starts at 0. Don't keep the reference over another call, which may empty
// the map at the turn of the day.
int32_t& TimesToday(Player& player, int32_t group)
{
    Attendance& attendance = player.Who.More.Get<Attendance>();
    if (player.World.IsNewDay(attendance.Day))
        attendance.Times.clear();
    return attendance.Times[group];
}

FeatureClock& ClockOf(GameWorld& world) { return world.More.Get<Schedule>().Clock; }
// The table writes times as hhmm: 1930 / 100 is 19 and 1930 % 100 is 30, which gives At(19, 30).
int32_t SecondsOf(int32_t hhmm) { return FeatureClock::At(hhmm / 100, hhmm % 100); }

const ActivityTable* Table(GameWorld& world)
{
    return Festival::TableOf<ActivityTable>(world, ActivityTable::FileName, &ActivityTable::Load);
}

/// A festival is listed and held only on its dates.
bool HasItsDate(const GameWorld& world, const ActivityRow& row) { return !row.Dated() || row.OpenOn(world.LocalTime()); }

// Dates go by the world's local time, but weekday and hour by the clock that a game master can
// set. Each weekday is a bit of DayMask: 5, binary 101, is open on weekdays 0 and 2. The shift
// binds before &, and & before &&.
bool IsOpen(const ActivityRow& row, GameWorld& world)
{
    const FeatureClock& clock = ClockOf(world);
    return HasItsDate(world, row) && row.DayMask >> clock.Weekday(world) & 1
           && (row.AllDay() || clock.Between(world, SecondsOf(row.StartTime), SecondsOf(row.EndTime)));
}

/// Of those that begin in this minute.
void Announce(Player& player, const ActivityTable& table)
{
    constexpr uint16_t Opening = 14;
    // Both sides are cut to whole minutes: a start of 1930 is minute 1170, which every second from
    // 70200 to 70259 matches.
    for (const ActivityRow& row : table.Rows)
        if (const auto* const tip = table.Tip(row.TipId);
            tip && IsOpen(row, player.World) && SecondsOf(row.StartTime) / 60 == ClockOf(player.World).Seconds(player.World) / 60)
            player.Send({FmiCmd::FMI_STOC_PUBLIC_MESSAGE, Opening, NoPara, NoPara, ArchiveExtensions::Pack(tip->TooltipTextId)});
}

void SendList(Player& player)
{
    std::vector<ActivityListEntry> entries;
    if (const auto* const table = Table(player.World))
        for (const ActivityRow& row : table->Rows) {
            // Only a wrong date hides an activity. One that is closed at this hour is sent too,
            // with IsOpen as its last value.
            if (!HasItsDate(player.World, row))
                continue;
            const int32_t begin = row.AllDay() ? 0 : row.StartTime, end = row.AllDay() ? 2359 : row.EndTime;
            // One byte each, from the lowest: end hour, end minute, begin hour, begin minute. 1930
            // to 2100 becomes 21 | 0 << 8 | 19 << 16 | 30 << 24.
            const uint32_t times = end / 100 | end % 100 << 8 | begin / 100 << 16 | begin % 100 << 24;
            entries.push_back(ActivityListEntry::FromWire(row.Id, 0, 0, times, row.DayMask, IsOpen(row, player.World)));
        }
    player.Send(ActivityMessages::List(false, entries));
}

void OnCommand(Player& player, const GmWords& words)    // "ipucu 3" sends that tip; "101" tells, "say 101 [n]" counts; "saat"
{
    using Zelk::Base::Format;
    const bool counts = words.Text(0) == "say";
    if (words.Text(0) == "ipucu")
        return player.Send({FmiCmd::FMI_STOC_SPECIAL_TIP, NoPara, NoPara, NoPara, ArchiveExtensions::Pack(words.Int(1))});
    // With "say" the group is the second word, else the first. "say 101 5" adds 5, "say 101" adds
    // 1, and a negative number takes counts away; "101" alone changes nothing.
    if (const int32_t group = words.Int(counts ? 1 : 0); group > 0) {
        if (counts)
            Festival::CountIn(player, group, std::clamp(words.Int(2, 1), -999, 999));
        return player.Tell(Format("{0}grup {1}: sayaç {2}", counts ? "" : "etkinlik ", group, TimesToday(player, group)));
    }
    if (ClockOf(player.World).Obey(player.World, words)) {
        player.Tell(Format("etkinlik saati {0}", ClockOf(player.World).Text(player.World)));
        if (Table(player.World))
            Announce(player, *Table(player.World));
    }
    // Sent last, so that it already shows what is open by the clock as just set.
    SendList(player);
}

/// In the evening the chief of the fields is worth more, once a day for each who was near.
void OnRaided(Fighter& dead, Fighter& by)
{
    constexpr uint32_t chief = 12004;
    constexpr int64_t purse = 3000;    // as the caravan pays
    const auto* const monster = dynamic_cast<const Monster*>(&dead);
    auto* const player = dynamic_cast<Player*>(&by);
    // Kind 12004 is also the chief of the lowest dungeons, so a kill in there must not pass for a
    // raid.
    if (!player || !monster || monster->What.ExcelId != chief || Festival::IsInDungeon(*player))
        return;
    const ActivityTable* const table = Table(dead.World);
    const ActivityRow* const raid = table ? table->Find(Festival::Raids) : nullptr;
    if (!raid || !IsOpen(*raid, dead.World))
        return;
    bool isFirst = false;
    // Each is judged by his own count, not by that of the one who struck. CountIn raises it to 1,
    // so the next chief on the same day pays him nothing.
    for (Player* const each : Teams::Near(*player, dead))
        if (TimesToday(*each, Festival::Raids) == 0) {
            Festival::CountIn(*each, Festival::Raids);
            Bag::Pay(*each, purse);
            isFirst = true;
        }
    // The treasure falls once, however many were paid, and not at all if everybody near had his
    // reward before.
    if (isFirst)
        Festival::LeaveTreasure(dead, player->Who.Level);
}

const Area calendar("Calendar", {.Requests = {{FmiCmd::FMI_CTOS_ER_QUERY_ACTIVETY_LIST,
                                               [](Player& player, const HPackMessage&) { SendList(player); }}},
                                 .GmCommands = {{".etkinlik", OnCommand}},
                                 .Killed = OnRaided});

}

// A group is told once, under the row whose own id is the group's number. A row marked ByDungeon
// shows the sum of today's entries into all dungeons instead of a count of its own.
std::vector<TalvorActivityCount> Festival::CountsToday(Player& player)
{
    uint16_t dungeons = 0;
    for (const TalvorDungeonRow& row : DungeonsToday(player))
        dungeons += row.Today;
    std::vector<TalvorActivityCount> counts;
    if (const auto* const table = Table(player.World))
        for (const ActivityRow& row : table->Rows)
            if (table->GroupOf(row.Id) == row.Id)
                counts.push_back(
                    {uint16_t(row.Id),
                     row.MaxDegree == TalvorActivityCount::ByDungeon ? dungeons : uint16_t(TimesToday(player, row.Id)),
                     int16_t(row.MaxDegree)});
    return counts;
}

void Festival::CountIn(Player& player, int32_t group, int32_t times)
{
    int32_t& today = TimesToday(player, group);
    // Held between 0 and 999: 998 + 5 gives 999, and 3 - 10 gives 0. It has to be stored before
    // CountsToday reads it for the message.
    today = std::clamp(today + times, 0, 999);
    if (Season::IsOn(player.World))
        player.Send(
            TalvorMessages::ActivityCounts(TalvorResult::Ok, /*unasked*/ 0, Season::DayEnd(player.World), CountsToday(player)));
}

}
