/*
 * Turns one event item into display text: facts, ticket state, visit counts, rewards, a note and
 * the sessions of the day. The public functions branch on the item's kind, and activities from the
 * table go to helpers that read the item's row, so callers check it first. Session times travel as
 * minutes from today's midnight, so a run that began yesterday has a negative start; they are
 * sorted by start before TwoOf picks the two to show. Nothing is stored here, but tickets, money,
 * level and the activity table are read live from other modules, so the same item can give
 * different text later.
 */
#include "UI/Season/ZelkW5EventsTexts.h"

#include "Base/Text.h"
#include "Features/Items/ZelkItemDb.h"
#include "Features/Season/TalvorCorpsData.h"
#include "Features/Season/TalvorSeasonData.h"
#include "UI/Activity/ZelkW5ActivityUi.h"
#include "UI/Activity/ZelkW5DungeonsWin.h"
#include "UI/Season/TalvorTaskTexts.h"
#include "UI/Season/TalvorTexts.h"
#include "UI/Season/ZelkW5EventsWin.h"
#include "UI/Season/ZelkW5TalvorUi.h"

namespace Zelk::UI::ZelkW5EventsTexts {

using namespace ZelkW5EventsModel;
using Protocol::Game::TalvorActivityCount;
using TalvorTexts::MondayIndex;

namespace {

Fact Fixed(std::string_view label, std::string_view value) { return {T(label), T(value)}; }

// Empty when the table isn't there or the item has no row, so callers simply see an activity
// without runs.
Rows GroupOf(const EvItem& it)
{
    const auto* const table = Activity::ZelkActivity::Table();
    return table && it.Row ? table->InGroup(it.Group) : Rows();
}

/// What began yesterday is not told again where today's run begins at the same hour.
std::string HoursText(std::vector<Minutes> spans)
{
    // The lambda searches a copy because erase_if moves elements of spans while it runs. For
    // example, yesterday's run at -60 is dropped when today has one of equal length at 1380, since
    // -60 + 1440 = 1380.
    std::erase_if(spans, [all = spans](Minutes old) {
        return old.Start < 0
               && std::ranges::any_of(
                   all, [&](Minutes span) { return span.Start == old.Start + DayMinutes && span.Len() == old.Len(); });
    });
    const int32_t length = spans.front().Len();
    // The short form needs several runs of one length that all start on a full hour; otherwise
    // each run is written with its own start and end.
    const bool regular =
        spans.size() > 1 && std::ranges::all_of(spans, [&](Minutes s) { return s.Len() == length && s.Start % 60 == 0; });
    std::vector<std::string> parts;
    // In the short form, starts 720 and 1200 give "12 · 20" followed by the shared length. Adding
    // a day before the modulo turns a start of -60 into hour 23. An end exactly on midnight is
    // written as 24:00.
    for (const Minutes& span : spans)
        parts.push_back(regular ? std::to_string((span.Start + DayMinutes) % DayMinutes / 60)
                                : Hm(span.Start) + "–" + (span.End % DayMinutes ? Hm(span.End) : "24:00"));
    return Base::Join(parts, " · ") + (regular ? " " + T("V_HOURS_LEN", length) : "");
}

// Needs it.Row, which Facts checks before calling. Without m the local clock replaces the season's
// wall clock, and a day without runs falls back to a length of 60 minutes.
std::vector<Fact> ActivityFacts(const EvItem& it, const ZelkTalvorEvents* m)
{
    const ActivityRow& row = *it.Row;
    const std::vector<Minutes> spans = TodayRows(it, m ? m->WallNow() : DateTime::Now());
    std::vector<Fact> facts = {
        {T("F_LEVEL"), LevelText(row.MinLevel, 0)},
        {T("F_LEN"), row.AllDay() ? T("V_ALLDAY") : T("V_MINUTES", spans.empty() ? 60 : spans.front().Len())},
        {T("F_DAYS"), DaysText(row.DayMask)},
        {T("F_COUNT"), CountText(it, m)}};
    if (!spans.empty() && !row.AllDay())
        facts.push_back({T("F_HOURS"), HoursText(spans)});
    if (std::string npc = Clean(TxtRes(row.NpcTextId)); !npc.empty())
        facts.push_back({T("F_NPC"), std::move(npc)});
    return facts;
}

/// The next two; when all have ended, the last two.
std::vector<Minutes> TwoOf(std::vector<Minutes> spans, int32_t minute)
{
    // Relies on spans sorted by start. At minute 700, with runs 600-620, 720-740, 800-820 and
    // 900-920, the first is dropped and those at 720 and 800 remain. An end equal to the current
    // minute counts as over. The final resize never grows the list.
    constexpr size_t two = 2;
    if (std::ranges::any_of(spans, [&](Minutes span) { return span.End > minute; }))
        std::erase_if(spans, [&](Minutes span) { return span.End <= minute; });
    else if (spans.size() > two)
        spans.erase(spans.begin(), spans.end() - two);
    spans.resize(std::min(spans.size(), two));
    return spans;
}

// The minute counts from today's midnight and may exceed 1440, which lands on the following day.
std::string Left(int32_t minute, DateTime now) { return Until(now.Date().AddMinutes(minute), now); }

// Collects today's slots, what is left of yesterday's and a live run outside the weekly plan, then
// words at most two of them. For an arena the spans are times to register, so it has no queue
// phase.
std::vector<Session> BattleSessions(const EvItem& it, DateTime now)
{
    const int32_t minute = MinuteOf(now), ownStart = it.Start ? MinuteOf(*it.Start) : -1;
    std::vector<Minutes> spans;
    // A slot of yesterday counts only while it still runs. One that starts at 1430 and lasts 20
    // minutes ends at 1450; at minute 5 it becomes -10 to 10, since 1450 - 1440 = 10 is still
    // ahead.
    for (const EvSlot& slot : it.Week)
        if (slot.Day == MondayIndex(now))
            spans.push_back({slot.Start, slot.End()});
        else if (slot.Day == MondayIndex(now.AddDays(-1)) && slot.End() - DayMinutes > minute)    // it began yesterday
            spans.push_back({slot.Start - DayMinutes, slot.End() - DayMinutes});
    // A live run that began today is added unless a span with the same start is there, which would
    // show it twice. Its length is clamped to between one minute and seven days before the cast,
    // so the span is never empty and the value fits the integer.
    if (it.Running && it.Start && it.End && it.Start->Date() == now.Date()
        && !std::ranges::count(spans, ownStart, &Minutes::Start))
        spans.push_back({ownStart, ownStart + int32_t(std::clamp(it.End->SecondsSince(*it.Start) / 60, 1.0, 7.0 * DayMinutes))});
    // TwoOf takes from the front or the back of the list, so the order decides which sessions are
    // shown.
    std::ranges::stable_sort(spans, {}, &Minutes::Start);

    const bool arena = it.Kind == EvKind::Arena;
    std::vector<Session> sessions;
    for (const auto& [start, end] : TwoOf(spans, minute)) {
        // The queue count belongs to the item's own start time, so another session of the same day
        // doesn't get it.
        const bool queued = it.A && it.A->Queued != 0 && start == ownStart;
        // The order of the tests matters: ended, running, still too early, queue open. With a
        // start at 1200 the queue opens at 1185, so minute 1184 announces that time and minute
        // 1185 counts down to the start. A negative start is wrapped back into the day for
        // display, so -10 is shown as 1430.
        if (minute >= end)
            sessions.push_back({Hm(start), T("S_DONE")});
        else if (minute >= start)
            sessions.push_back(
                {Hm((start + DayMinutes) % DayMinutes), T(arena ? "S_REG_OPEN" : "S_RUNNING", Left(end, now)), true});
        else if (arena || minute < start - QueueMinutes)
            sessions.push_back({Hm(start), arena ? T("S_REG_AT", At(start)) : T("S_QUEUE_AT", At(start - QueueMinutes))});
        else
            sessions.push_back(
                {Hm(start), T("S_QUEUE_OPEN", Left(start, now)) + (queued ? " · " + T("S_QUEUED", it.A->Queued) : ""), true});
    }
    return sessions;
}

// Meant for a siege day, which Sessions checks. At minute 1300 the preparation (1260 to 1290) is
// done and the war (1290 to 1360) runs with 60 minutes left.
std::vector<Session> SiegeSessions(DateTime now)
{
    const int32_t minute = MinuteOf(now);
    // The text for the time before is passed ready-made because its arguments differ per stage;
    // the other two are keys, and the one for the running stage receives the time left.
    const auto stage = [&](int32_t from, int32_t to, std::string before, std::string_view during, std::string_view after) {
        return Session{Hm(from),
                       minute < from ? before
                       : minute < to ? T(during, Left(to, now))
                                     : T(after),
                       minute >= from && minute < to};
    };
    return {stage(SiegePrep, SiegeWar, T("S_PREP"), "S_PREP_OPEN", "S_DONE_PREP"),
            stage(SiegeWar, SiegeEnd, T("S_WAR", 60), "S_RUNNING", "S_DONE")};
}

std::vector<Session> ActivitySessions(const EvItem& it, DateTime now)
{
    const int32_t minute = MinuteOf(now);
    std::vector<Minutes> spans;
    for (const Run& run : RunsNow(GroupOf(it), now))
        spans.push_back(run.Span);
    std::vector<Session> sessions;
    // More than 60 minutes ahead gives a countdown; from 60 down to 1 the plain number of minutes
    // is given.
    for (const auto& [start, end] : TwoOf(spans, minute))
        sessions.push_back({Hm(start),
                            minute >= end         ? T("S_DONE")
                            : minute >= start     ? T("S_RUNNING", Left(end, now))
                            : start - minute > 60 ? T("S_START_IN", Left(start, now))
                                                  : T("S_IN_MIN", start - minute),
                            minute >= start && minute < end});
    return sessions;
}

// An award with neither icon nor text is skipped and doesn't use up one of the four places. A
// negative icon number means no icon, so the text alone can carry the reward.
std::vector<Reward> ActivityRewards(const ActivityRow& row)
{
    constexpr size_t most = 4;
    std::vector<Reward> rewards;
    for (const int32_t id : ZelkW5ActivityUi::ExtraOrSource(row.Id).Awards)
        if (const auto* const award = ZelkW5ActivityUi::AwardOf(id); award && rewards.size() < most) {
            Reward reward{award->Icon >= 0 ? Items::ZelkItemDb::IconById(award->Icon) : nullptr, Clean(TxtRes(award->Text)), ""};
            if (reward.Icon || !reward.Value.empty())
                rewards.push_back(std::move(reward));
        }
    return rewards;
}

}

// The lower bound is tested first: below 1 it means all levels, whatever max is. A max below 1 or
// above 199 counts as no upper limit, so (30, 0) reads as "from 30".
std::string LevelText(int32_t min, int32_t max)
{
    return min < 1 ? T("LV_ALL") : max < 1 || max > 199 ? T("LV_FROM", min) : T("LV_RANGE_TXT", min, max);
}

// Level and ticket are worked out before the switch for every kind, from default values when the
// item has no activity info. Extra leaves the switch and gets its facts below.
std::vector<Fact> Facts(const EvItem& it, const ZelkTalvorEvents* m)
{
    const TalvorActivityInfo a = it.A.value_or(TalvorActivityInfo{});
    const Fact level{T("F_LEVEL"), LevelText(a.MinLevel, a.MaxLevel)}, ticket{T("F_TICKET"), Ticket(a)};
    switch (it.Kind) {
    case EvKind::Battlefield:
        return {level,
                {T("F_LEN"), T("V_MINUTES", it.Week.empty() ? 20 : it.Week.front().Len)},
                Fixed("F_CAMPS", "V_BF_CAMPS"),
                Fixed("F_PEOPLE", "V_BF_PEOPLE"),
                ticket,
                Fixed("F_READY", "V_BF_READY")};
    case EvKind::Arena:
        return {level,  {T("F_REG"), WeekHours(it)},      Fixed("F_MATCH", "V_ARENA_MATCH"), Fixed("F_SCORE", "V_ARENA_SCORE"),
                ticket, Fixed("F_READY", "V_ARENA_READY")};
    case EvKind::Hell:
        return {level,
                Fixed("F_FAME", "V_HELL_FAME"),
                Fixed("F_ENTRY", "V_HELL_ENTRY"),
                Fixed("F_TEAM", "V_HELL_TEAM"),
                Fixed("F_CAMP", "V_HELL_CAMP"),
                ticket};
    case EvKind::Veldran:
        return {Fixed("F_REG", "V_VLD_REG"), Fixed("F_COND", "V_VLD_COND"),   Fixed("F_WHO", "V_VLD_WHO"),
                Fixed("F_FEE", "V_VLD_FEE"), Fixed("F_OFTEN", "V_VLD_OFTEN"), Fixed("F_LEN", "V_VLD_LEN")};
    case EvKind::Siege:
        return {Fixed("F_DAYS", "V_SIEGE_DAYS"),          Fixed("F_PREP", "V_SIEGE_PREP"), Fixed("F_WAR", "V_SIEGE_WAR"),
                {T("F_LEVEL"), LevelText(SiegeLevel, 0)}, Fixed("F_DOC", "V_SIEGE_DOC"),   Fixed("F_MAP", "V_SIEGE_MAP")};
    case EvKind::Original: return it.Row ? ActivityFacts(it, m) : std::vector<Fact>();
    case EvKind::Extra: break;
    }
    std::vector<Fact> facts = {{T("F_EFFECT"), it.X ? TalvorTaskTexts::ExtraDesc(*it.X) : ""}};
    if (it.Start)
        facts.push_back({T("F_WINDOW"), Hm(MinuteOf(*it.Start)) + (it.End ? "–" + Hm(MinuteOf(*it.End)) : "")});
    return facts;
}

// TicketPlan decides from the tickets held and the money at this moment; a plan not named here is
// worded as free.
std::string Ticket(const TalvorActivityInfo& a)
{
    using Plan = Talvor::TalvorRules::Ticket;
    const int32_t held = ZelkW5TalvorUi::Tickets(a.TicketItem);
    switch (Talvor::TalvorRules::TicketPlan(&a, held, ZelkW5TalvorUi::Money())) {
    case Plan::Item: return T("V_TICKET_ITEM", held);
    case Plan::Money: return T("V_TICKET_MONEY", TalvorTexts::Money(a.TicketPrice));
    case Plan::NoMoney: return T("V_TICKET_NOMONEY", TalvorTexts::Money(a.TicketPrice));
    default: return T("V_TICKET_FREE");
    }
}

// Shortens the week by comparing the finished text of each day: one phrase if all days agree,
// weekday and weekend phrases if those groups agree within themselves, else a list by day. A week
// without slots gives a dash.
std::string WeekHours(const EvItem& it)
{
    constexpr size_t saturday = 5;
    std::vector<EvSlot> slots = it.Week;
    // Sorting a copy puts each day's hours in time order, so days with equal hours yield equal
    // strings however the slots were listed.
    std::ranges::stable_sort(slots, {}, &EvSlot::Start);
    std::array<std::string, 7> days;
    // Day must lie in 0 to 6, with 0 as Monday; at() throws for anything else.
    for (const EvSlot& slot : slots)
        days.at(size_t(slot.Day)) += (days.at(size_t(slot.Day)).empty() ? "" : ", ") + HourRange(slot.Start, slot.Len);

    const std::string &weekday = days.front(), &weekend = days[saturday];
    std::vector<std::string> parts;
    // Monday to Friday must all equal Monday, and Sunday must equal Saturday. If a group has no
    // hours its phrase is left out.
    if (std::count(days.begin(), days.begin() + saturday, weekday) == saturday && days.back() == weekend) {
        if (weekday == weekend)
            return weekday.empty() ? "—" : T("V_EVERY_DAY_AT", weekday);
        if (!weekday.empty())
            parts.push_back(T("V_WEEKDAYS", weekday));
        if (!weekend.empty())
            parts.push_back(T("V_WEEKEND", weekend));
    } else {
        for (size_t day = 0; day < days.size(); day++)
            if (!days[day].empty())
                parts.push_back(TalvorTexts::Day(int32_t(day)) + " " + days[day]);
    }
    return Base::Join(parts, " · ");
}

// Includes a run of yesterday that hasn't ended, with a negative start, which HoursText has to
// handle.
std::vector<Minutes> TodayRows(const EvItem& it, DateTime now)
{
    std::vector<Minutes> spans;
    for (const Run& run : RunsNow(GroupOf(it), now))
        spans.push_back(run.Span);
    return spans;
}

// Prefers the live count and falls back to the table's limit when m is null, counts are off or
// none is known for the group. A limit of zero or more is a number; NoLimit and the other negative
// values are worded differently, the latter by way of dungeons.
std::string CountText(const EvItem& it, const ZelkTalvorEvents* m)
{
    if (const auto count = m && !m->CountsOff ? m->TryCount(uint16_t(it.Group)) : std::nullopt)
        return count->Max >= 0                              ? T("V_COUNT_NM", count->Today, count->Max)
               : count->Max == TalvorActivityCount::NoLimit ? T("V_COUNT_N", count->Today)
                                                            : DungeonLeftText(count->Today, m);
    const int32_t most = it.Row ? it.Row->MaxDegree : TalvorActivityCount::NoLimit;
    return most >= 0 ? T("V_COUNT_MAX", most) : T(most == TalvorActivityCount::NoLimit ? "V_COUNT_FREE" : "V_COUNT_DUNGEON_ONLY");
}

// A negative total means that no number of remaining visits can be given, so just today's count is
// shown.
std::string DungeonLeftText(int32_t today, const ZelkTalvorEvents* m)
{
    const int32_t left = ZelkW5DungeonsWin::TotalLeftNow(m, ZelkW5TalvorUi::Level());
    return left < 0 ? T("V_COUNT_DUNGEON", today) : T("V_COUNT_DUNGEON_N", today, left);
}

// Makes game text fit for one line: whitespace becomes single spaces, square brackets go, and
// sentences that stick together are parted.
std::string Clean(std::string_view s)
{
    const std::string plain = ZelkW5ModernLook::Strip(s);
    std::string clean;
    // Starting with a space swallows leading whitespace. Skipped characters don't change it, so "a
    // [ b" becomes "a b" with one space.
    char32_t last = U' ';
    // NextCodePoint moves the position forward, hence no step in the loop header.
    for (size_t at = 0; at < plain.size();) {
        char32_t c = Base::NextCodePoint(plain, at);
        c = Base::IsWhiteSpace(c) ? U' ' : c;
        if (c == U'[' || c == U']' || (c == U' ' && last == U' '))
            continue;
        // "Bitti.Yeni" becomes "Bitti. Yeni", while "3.5" stays, since a digit has no lower case.
        // İ is tested by itself so that the result doesn't hang on how ToLower treats it.
        if ((last == U'.' || last == U'!' || last == U'?') && (c == U'İ' || Base::ToLower(c) != c))
            clean += ' ';
        Base::AppendUtf8(clean, last = c);
    }
    return std::string(Base::Trim(clean));
}

// Lengths are UTF-16 units, not bytes, and max must be at least 1. Text that fits comes back
// unchanged.
std::string Cut(const std::string& d, size_t max)
{
    if (Base::Utf16Length(d) <= max)
        return d;
    const std::string head = Base::Utf16Substring(d, 0, max);
    // Cutting after a sentence is preferred if enough text remains: with max 220 more than 73
    // units must precede the mark. The marks are ASCII, so their byte position never falls inside
    // a UTF-8 character.
    const size_t stop = head.find_last_of(".!?");
    if (stop != head.npos && Base::Utf16Length(head.substr(0, stop)) > max / 3)
        return head.substr(0, stop + 1);
    // One unit is kept free for the ellipsis, so the result doesn't exceed max.
    return std::string(Base::TrimEnd(Base::Utf16Substring(d, 0, max - 1))) + "…";
}

std::string Note(const EvItem& it)
{
    // Indexed by EvKind, so the order must match its first five values. Original and Extra lie
    // beyond the array and are handled before it is read.
    constexpr std::string_view keys[] = {"NOTE_BF", "NOTE_ARENA", "NOTE_HELL", "NOTE_VLD", "NOTE_SIEGE"};
    if (it.Kind == EvKind::Original)
        return it.Row ? Cut(Clean(TxtRes(it.Row->DescTextId)), 220) : "";
    return it.Kind == EvKind::Extra ? TalvorTaskTexts::T("X_NOTE") : T(keys[size_t(it.Kind)]);
}

// An unknown deed gives 0, which makes Rewards leave that line out, as with SeasonXp.
int32_t Contribution(std::string_view ev)
{
    const int32_t* const points = Talvor::TalvorCorpsData::File().contribution.Find(std::string(ev));
    return points ? *points : 0;
}

int32_t SeasonXp(std::string_view ev)
{
    for (const auto& [deed, points] : Talvor::TalvorSeasonData::Xp())
        if (deed == ev)
            return points;
    return 0;
}

std::vector<Reward> Rewards(const EvItem& it)
{
    std::vector<Reward> rewards;
    // A join value of 0 or less drops the reward even if there is one for winning; a win value
    // below 1 leaves only the amount for joining.
    const auto add = [&](std::string_view art, int32_t join, int32_t win, std::string_view label) {
        if (join > 0)
            rewards.push_back({ZelkW5EventsWin::Art(art), win < 1 ? T("R_PLUS", join) : T("R_PLUS2", join, win), T(label)});
    };
    // Without a row an Original matches none of the branches below and ends with an empty list.
    if (it.Kind == EvKind::Original && it.Row)
        return ActivityRewards(*it.Row);
    if (it.Kind == EvKind::Battlefield || it.Kind == EvKind::Arena)
        rewards.push_back({ZelkW5EventsWin::Art("odul_savas_puani"),
                           T(it.Kind == EvKind::Arena ? "R_ARENA_POINTS" : "R_BF_POINTS"), T("R_POINTS")});
    if (it.Kind == EvKind::Battlefield) {
        add("odul_sezon", SeasonXp("BgJoin"), SeasonXp("BgWin"), "R_SEASON");
        add("odul_veldran", Contribution("BgJoin"), Contribution("BgWin"), "R_CORPS");
    } else if (it.Kind == EvKind::Arena || it.Kind == EvKind::Hell) {
        add("odul_sezon", SeasonXp(it.Kind == EvKind::Arena ? "ArenaJoin" : "HellArenaJoin"), 0, "R_SEASON");
    }
    return rewards;
}

// Kinds without sessions of their own, and activities that last all day, return an empty list.
// Veldran and the siege name their next date on other days, provided the item has a start.
std::vector<Session> Sessions(const EvItem& it, DateTime now)
{
    const bool open = MinuteOf(now) >= VeldranFrom;
    switch (it.Kind) {
    case EvKind::Battlefield:
    case EvKind::Arena: return BattleSessions(it, now);
    case EvKind::Veldran:
        // The days are Tuesday, Thursday and Saturday, as 0 is Monday. From minute 480, 08:00, the
        // entry stays open for the rest of the day.
        if (std::ranges::count(VeldranDays, MondayIndex(now)))
            return {{Hm(VeldranFrom), open ? T("S_VLD_OPEN") : T("S_VLD_AT", At(VeldranFrom)), open}};
        if (it.Start)
            return {{DayTime(*it.Start, now), T("S_VLD_NEXT")}};
        return {};
    case EvKind::Siege:
        if (!SiegeCity(MondayIndex(now)).empty())
            return SiegeSessions(now);
        if (it.Start)
            return {{DayTime(*it.Start, now), T("S_SIEGE_NEXT", SiegeCity(MondayIndex(*it.Start)))}};
        return {};
    case EvKind::Original: return it.Row && !it.Row->AllDay() ? ActivitySessions(it, now) : std::vector<Session>();
    default: return {};
    }
}

}
