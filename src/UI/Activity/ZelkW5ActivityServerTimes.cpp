/*
 * Replaces the times of some activity groups with those of the season's calendar. For each pair in
 * Map, SpansOf gathers the calendar's slots, BuildGroup turns them into rows modelled on the
 * table's, and Rows puts these in the place of the group. Without a season the table's rows pass
 * through unchanged. BuildGroup also notes in sources which table row each new one came from, so
 * SourceOf knows a made-up id only after Rows has run.
 */
#include "UI/Activity/ZelkW5ActivityServerTimes.h"

#include "Base/Regex.h"
#include "Base/Text.h"
#include "Features/Activity/ZelkActivity.h"
#include "Features/Season/ZelkTalvorEvents.h"

namespace Zelk::UI::ZelkW5ActivityServerTimes {

using Protocol::Game::TalvorEventsInfo;

namespace {

constexpr int32_t MinutesADay = 1440;

// From a built row's id to its table row's id. Entries are overwritten but never cleared.
std::map<int32_t, int32_t> sources;

using Spans = std::map<std::pair<int32_t, int32_t>, int32_t>;    // minute and length; the days

Spans SpansOf(const TalvorEventsInfo& info, uint8_t kind)
{
    Spans spans;
    // Slots of equal start and length merge into one span with a bit per weekday: 20:00 for 60
    // minutes on weekdays 1 and 3 gives {1200, 60} the mask 2 | 8 = 10. The % binds before the
    // shift, so weekday 7 becomes bit 0. A length below 1 counts as 1.
    for (const auto& slot : info.Calendar)
        if (std::ranges::any_of(info.Activities,
                                [&](const auto& activity) { return activity.Id == slot.Activity && activity.Kind == kind; }))
            spans[{slot.Minute, std::max<int32_t>(1, slot.Length)}] |= 1 << slot.Weekday % 7;
    return spans;
}

/// Each span keeps the id of the row that starts with it, else of the first that is free. Null: none is left.
std::vector<const ActivityRow*> Assign(const Spans& spans, std::vector<const ActivityRow*> free)
{
    const auto take = [&](auto at) -> const ActivityRow* {
        if (at == free.end())
            return nullptr;
        const ActivityRow* const row = *at;
        free.erase(at);
        return row;
    };
    std::vector<const ActivityRow*> taken;
    // Matching starts are served before anything else is given out. With table rows at 1200 and
    // 2000 and spans at 10:00 and 12:00, a single pass would hand the 1200 row to the 10:00 span;
    // this way 12:00 keeps it and 10:00 gets the other.
    for (const auto& [span, days] : spans)
        taken.push_back(take(std::ranges::find(free, Hm(span.first), &ActivityRow::StartTime)));
    for (const ActivityRow*& row : taken)
        if (!row)
            row = take(free.begin());
    return taken;
}

std::vector<ActivityRow> BuildGroup(const std::vector<const ActivityRow*>& group, const Spans& spans)
{
    const ActivityRow& head = *group.front();
    const std::vector<const ActivityRow*> taken = Assign(spans, group);
    std::vector<ActivityRow> rows;
    for (const auto& [span, days] : spans) {
        // Assign walked the same map, so the number of rows built so far is also the index of this
        // span's source.
        const ActivityRow* const source = taken[rows.size()];
        ActivityRow row = source ? *source : head;
        // More spans than table rows need new ids: with head id 40, the span at index 2 gets 4002.
        if (!source)
            row.Id = head.Id * 100 + int32_t(rows.size());
        sources[row.Id] = source ? source->Id : head.Id;
        // All rows of the group share the head's name, by which Desc finds them again.
        row.NameTextId = head.NameTextId;
        row.DescTextId = head.DescTextId;
        row.DayMask = days;
        row.OpenStartDate = row.OpenEndDate = -1;
        row.StartTime = Hm(span.first);
        // A span that ends at midnight gives 0 here and is stored as 2359. One that runs past it
        // wraps: 23:00 plus 120 minutes ends at 100, below its start.
        const int32_t end = Hm(span.first + span.second);
        row.EndTime = end ? end : 2359;
        rows.push_back(row);
    }
    std::ranges::sort(rows, {}, &ActivityRow::Id);
    return rows;
}

}

InfoPtr Info()
{
    // A set hook decides alone, even when it returns null.
    if (InfoHook)
        return InfoHook();
    const auto* const events = Talvor::ZelkTalvorEvents::Get();
    return events && events->Enabled() ? events->Info : nullptr;
}

int32_t SourceOf(int32_t id) { return sources.contains(id) ? sources.at(id) : id; }

int32_t Hm(int32_t minuteOfDay)
{
    // The second % brings negative minutes into the day too: -30 becomes 1410, which is 2330.
    const int32_t minute = (minuteOfDay % MinutesADay + MinutesADay) % MinutesADay;
    return minute / 60 * 100 + minute % 60;
}

std::vector<ActivityRow> Rows(const ActivityTable* table, const InfoPtr& info)
{
    if (!table)
        return {};
    std::map<int32_t, std::vector<ActivityRow>> built;
    for (const auto& [group, kind] : Map)
        if (const Spans spans = info ? SpansOf(*info, kind) : Spans(); !spans.empty() && !table->InGroup(group).empty())
            built[group] = BuildGroup(table->InGroup(group), spans);
    std::vector<ActivityRow> rows;
    for (const ActivityRow& row : table->Rows) {
        // Rows of a rebuilt group are left out, and the whole new group goes in where the row
        // stands whose id equals the group's number. Such a group therefore needs a row with that
        // id.
        if (!built.contains(table->GroupOf(row.Id)))
            rows.push_back(row);
        else if (built.contains(row.Id))
            std::ranges::copy(built.at(row.Id), std::back_inserter(rows));
    }
    return rows;
}

std::vector<ActivityRow> RowsOn(Base::DateTime now)
{
    std::vector<ActivityRow> rows = Rows(Activity::ZelkActivity::Table());
    // A row that began yesterday and runs past midnight stays, though it may not open today.
    std::erase_if(rows, [now](const ActivityRow& row) { return !row.OpenOn(now) && !row.RunsSinceYesterday(now); });
    return rows;
}

std::string Desc(const ActivityTable* table, const ActivityRow& row, const std::string& text,
                 const std::vector<ActivityRow>* rows)
{
    static const Base::Regex SlotRx(R"(\[\s*\d{1,2}:\d{2}\s*-\s*\d{1,2}:\d{2}\s*\])"), TimesRx(R"((\d+)(\s+sefer))");
    // Everything from the first bracket to the last is replaced by the new times, including words
    // between them.
    const auto brackets = SlotRx.FindAll(text);
    if (!table || brackets.empty())
        return text;
    std::vector<ActivityRow> runs = rows ? *rows : Rows(table);
    std::erase_if(runs, [&](const ActivityRow& run) { return run.NameTextId != row.NameTextId; });
    const auto isSame = [](const ActivityRow& run, const ActivityRow* own) { return run == *own; };
    if (std::ranges::equal(runs, table->InGroup(table->GroupOf(row.Id)), isSame))
        return text;    // the season has left all of them alone
    // All-day rows have no times worth listing, and they don't count as runs either.
    std::erase_if(runs, [](const ActivityRow& run) { return run.AllDay(); });
    if (runs.empty())
        return text;
    std::ranges::stable_sort(runs, {}, &ActivityRow::StartTime);
    std::string before = text.substr(0, brackets.front().At);
    // Only a number in front of "sefer" and before the first bracket is changed: with two runs, "3
    // sefer" becomes "2 sefer".
    if (const auto count = TimesRx.Find(before))
        before.replace(count->At, count->Groups[1].size(), std::to_string(runs.size()));
    std::vector<std::string> times;
    for (const ActivityRow& run : runs)
        times.push_back(Base::Format("[{0}:{1:00}-{2}:{3:00}]", run.StartTime / 100, run.StartTime % 100, run.EndTime / 100,
                                     run.EndTime % 100));
    return before + Base::Join(times, ", ") + text.substr(brackets.back().At + brackets.back().Text.size());
}

}
