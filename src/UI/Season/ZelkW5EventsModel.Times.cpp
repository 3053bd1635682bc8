/*
 * Reckons with the times of the events centre and words them. Times of day are minutes since
 * midnight and weekdays count from Monday as 0; a slot joins the two and is turned into a date by
 * way of the Monday of the current week. The first half makes texts and chips, the second finds
 * runs of weekly slots and of table rows. Lanes places overlapping blocks side by side.
 */
#include "UI/Season/ZelkW5EventsModel.h"

#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Base/Turkish.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Season/TalvorLookArt.h"
#include "UI/Season/TalvorTexts.h"
#include "UI/W5Kit/ZelkW5Theme.h"
#include "UI/W5Kit/ZelkW5Wording.h"

#include <numeric>

namespace Zelk::UI::ZelkW5EventsModel {

using Base::Format;
using Protocol::Game::TalvorActivityCount;
using TalvorTexts::MondayIndex;

std::string TxtRes(int32_t id) { return ZelkW5Wording::Text(id).Shown(); }

Color H(std::string_view hex) { return TalvorLookArt::H(hex); }

std::string Hm(int32_t minuteOfDay)
{
    // The second modulo brings negative minutes back into the day: -30 becomes 1410, or 23:30, and
    // 1500 becomes 01:00.
    const int32_t minute = (minuteOfDay % DayMinutes + DayMinutes) % DayMinutes;
    return Format("{0:00}:{1:00}", minute / 60, minute % 60);
}

std::string At(int32_t minuteOfDay)
{
    if (ZelkUiText::Language() == "en")
        return Hm(minuteOfDay);
    const int32_t minute = (minuteOfDay % DayMinutes + DayMinutes) % DayMinutes;
    // The suffix follows the number spoken last: 30 for 20:30, but the hour 20 for 20:00.
    return Format("{0}'{1}", Hm(minute), Base::Turkish::Locative(minute % 60 ? minute % 60 : minute / 60));
}

std::string HourRange(int32_t start, int32_t len)
{
    // A start off the full hour shows no end. From 20:00, 120 minutes give 20–22, and 30 minutes
    // still give 20–21, since the end is at least the next hour.
    return start % 60 ? Hm(start) : Format("{0}–{1}", start / 60, std::max((start + len) / 60, start / 60 + 1));
}

std::string DayTime(DateTime at, DateTime now)
{
    return at.Date() == now.Date() ? Hm(MinuteOf(at)) : TalvorTexts::Day(MondayIndex(at)) + " " + Hm(MinuteOf(at));
}

std::string DaysText(int32_t mask)
{
    constexpr int32_t everyDay = 127;
    if (mask == everyDay)
        return T("EVERY_DAY");
    std::vector<std::string> days;
    // Bit 0 is Sunday, so Monday reads bit 1 and Sunday wraps to bit 0. Mask 65 gives Saturday and
    // Sunday, in that order.
    for (int32_t day = 0; day < 7; day++)
        if (mask >> (day + 1) % 7 & 1)
            days.push_back(TalvorTexts::Day(day));
    return Base::Join(days, " · ");
}

std::string LevelChip(int32_t min, int32_t max)
{
    // A lowest level below 1 means no bound at all; a highest of 0 or above 199 leaves the range
    // open at the top.
    return min < 1 ? T("CHIP_ALL_LV") : max == 0 || max > 199 ? T("CHIP_LV", min) : T("CHIP_LV_RANGE", min, max);
}

std::string CountChip(int32_t today, int32_t max, int32_t dungeonLeft)
{
    // The two special values come before the plain comparison, where a negative maximum gives no
    // chip.
    if (max == TalvorActivityCount::ByDungeon)
        return dungeonLeft < 0 ? T("CHIP_DUNGEON") : T("CHIP_DUNGEON_N", dungeonLeft);
    if (max == TalvorActivityCount::NoLimit)
        return T("CHIP_N", today);
    return max < 0 ? "" : max >= today ? T("CHIP_NM", today, max) : T("CHIP_OVER", max);
}

std::string TodaySessions(const EvItem& item, DateTime now)
{
    constexpr size_t named = 2;
    std::vector<std::string> times;
    for (const EvSlot& slot : item.Week)
        if (slot.Day == MondayIndex(now) && !Past(now, slot))
            times.push_back(Hm(slot.Start));
    // Five sessions become the first two and "+3". The first two are the earliest only because the
    // week is already sorted by start.
    if (times.size() > named)
        times = {times[0], times[1], Format("+{0}", times.size() - named)};
    return Base::Join(times, " · ");
}

std::string SiegeCity(int32_t day)
{
    for (const auto& [siegeDay, city] : SiegeDays)
        if (siegeDay == day)
            return T(Format("CITY_{0}", city));
    return "";
}

DateTime WeekStart(DateTime now) { return now.Date().AddDays(-MondayIndex(now)); }

DateTime SlotAt(DateTime now, const EvSlot& slot) { return WeekStart(now).AddMinutes(slot.Day * DayMinutes + slot.Start); }

// A slot without a length still lasts a minute, and one that ends exactly now is past.
bool Past(DateTime now, const EvSlot& slot) { return SlotAt(now, slot).AddMinutes(std::max(1, slot.Len)) <= now; }

DateTime RunOf(DateTime now, const EvSlot& slot)
{
    constexpr int32_t week = 7;
    // Begins a week back to catch a run that crosses into the new week. On Monday at 00:30, a
    // Sunday slot of 23:00 with 120 minutes gives yesterday's run, which ends at 01:00.
    DateTime run = SlotAt(now, slot).AddDays(-week);
    while (run.AddMinutes(std::max(1, slot.Len)) <= now)
        run = run.AddDays(week);
    return run;
}

DateTime NextDay(DateTime now, std::span<const int32_t> days, int32_t minute)
{
    for (int32_t ahead = 0; ahead < 7; ahead++) {
        const DateTime day = now.Date().AddDays(ahead);
        if (std::ranges::count(days, MondayIndex(day)) && day.AddMinutes(minute) > now)
            return day.AddMinutes(minute);
    }
    // Reached when the only day listed is today's weekday and its time has gone: the same weekday
    // next week.
    return now.Date().AddDays(7).AddMinutes(minute);
}

Session Next(std::span<const EvItem> items, DateTime now, bool (*counts)(const EvItem&))
{
    Session next;
    for (const EvItem& item : items)
        if (!counts || counts(item))
            for (const EvSlot& slot : item.Week)
                if (const DateTime run = RunOf(now, slot);
                    !slot.Tint && run <= SlotAt(now, slot) && (!next || run < RunOf(now, *next.Slot)))
                    next = {&item, &slot};
    return next;
}

Session InWeek(Session session, DateTime now)
{
    // Drops a session whose run began last week or comes only next week.
    return session && RunOf(now, *session.Slot) == SlotAt(now, *session.Slot) ? session : Session();
}

// Blocks that overlap directly or through others form a cluster and share its lane count. 0–60,
// 30–90 and 60–120 take lanes 0, 1 and 0 again, and each has a count of 2. The result keeps the
// order of the input.
std::vector<Lane> Lanes(const std::vector<Minutes>& blocks)
{
    std::vector<size_t> order(blocks.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, {}, [&](size_t i) { return std::pair(blocks[i].Start, blocks[i].End); });
    std::vector<Lane> lanes(blocks.size());
    for (size_t first = 0, next = 0; first < order.size(); first = next) {
        std::vector<int32_t> ends;    // of each lane of this cluster
        // The cluster goes on while a block starts before the latest end so far; one that starts
        // exactly at that end opens a new cluster.
        for (; next < order.size() && (ends.empty() || blocks[order[next]].Start < std::ranges::max(ends)); next++) {
            const Minutes& block = blocks[order[next]];
            const auto free = std::ranges::find_if(ends, [&](int32_t end) { return end <= block.Start; });
            // Taken before a lane may be added, which could invalidate the iterator; with no free
            // lane the index is that of the lane about to be added.
            lanes[order[next]].Index = int32_t(free - ends.begin());
            (free == ends.end() ? ends.emplace_back() : *free) = block.End;
        }
        for (size_t i = first; i < next; i++)
            lanes[order[i]].Count = int32_t(ends.size());
    }
    return lanes;
}

// Table times are written as hhmm, and a negative start means the whole day. 2200 to 200 becomes
// 1320 to 1560, an end beyond midnight, while 2359 counts as midnight itself.
Minutes Span(const ActivityRow& row)
{
    if (row.StartTime < 0)
        return {0, DayMinutes};
    const auto minutes = [](int32_t hhmm) { return hhmm / 100 * 60 + hhmm % 100; };
    const int32_t start = minutes(row.StartTime), end = row.EndTime == 2359 ? DayMinutes : minutes(row.EndTime);
    return {start, end <= start ? end + DayMinutes : end};
}

std::vector<Run> RunsOn(const Rows& rows, DateTime day)
{
    std::vector<Run> runs;
    for (const ActivityRow* const row : rows)
        if (row->OpenOn(day))
            runs.push_back({row, Span(*row)});
    std::ranges::stable_sort(runs, {}, [](const Run& run) { return run.Span.Start; });
    return runs;
}

std::vector<Run> RunsNow(const Rows& rows, DateTime now)
{
    std::vector<Run> runs;
    // Yesterday's runs that are still going are shifted into today's minutes: 1320–1560 becomes
    // -120–120 and is kept until 02:00.
    for (const Run& run : RunsOn(rows, now.AddDays(-1)))
        if (run.Span.End - DayMinutes > MinuteOf(now))
            runs.push_back({run.Row, {run.Span.Start - DayMinutes, run.Span.End - DayMinutes}});
    std::ranges::copy(RunsOn(rows, now), std::back_inserter(runs));
    return runs;
}

std::optional<DateTime> NextOriginal(const Rows& rows, DateTime now)
{
    // Starts with tomorrow, as the caller has already looked at today.
    for (int32_t ahead = 1; ahead <= 8; ahead++) {
        const DateTime day = now.Date().AddDays(ahead);
        if (const auto runs = RunsOn(rows, day); !runs.empty())
            return day.AddMinutes(runs.front().Span.Start);
    }
    return std::nullopt;
}

}
