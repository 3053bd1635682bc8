/*
 * Builds the list of the events centre from the server's activities, the two events with fixed
 * hours, the activity table and the extra events. Each source has its function that fills an item
 * with texts, week slots, pill and button; these steps build on each other, since slots need the
 * short name and chips need the slots. Build calls them with one common time and puts the items in
 * order: headline events first, then extras, then the rest of the table. It keeps no state except
 * the emblem map, which is read once.
 */
#include "UI/Season/ZelkW5EventsModel.h"

#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Features/Season/TalvorTaskRules.h"
#include "UI/Season/TalvorTaskTexts.h"
#include "UI/Season/TalvorTexts.h"

namespace Zelk::UI::ZelkW5EventsModel {

using Base::Format;
using namespace Protocol::Game;
using Talvor::TalvorRules::Block;
using Talvor::TalvorRules::Ticket;
using TalvorTexts::MondayIndex;

namespace {

// The fixed appearance of a headline event. Word completes the text keys, such as SUB_HELL, and
// Art names both picture and emblem.
struct Look {
    EvKind Kind;
    int32_t Headline;
    std::string_view Word, Art, Col, Dark;
};
// Headline settles the order among items of equal rank in Build.
constexpr Look BattlefieldLook{EvKind::Battlefield, 0, "BATTLEFIELD", "savas_alani", "#e0624f", "#7e1a14"},
    HellLook{EvKind::Hell, 1, "HELL", "cehennem", "#c0392b", "#5a120d"},
    VeldranLook{EvKind::Veldran, 2, "VELDRAN", "veldran_sahnesi", "#3fa38a", "#1f5c4c"},
    SiegeLook{EvKind::Siege, 3, "SIEGE", "kusatma", "#c0392b", "#5a120d"},
    BossLook{EvKind::Original, 4, "BOSS", "boss_avi", "#b07cf0", "#3a1d5c"},
    ArenaLook{EvKind::Arena, 5, "ARENA", "kaplan_ejderha", "#f2d58a", "#7a5e33"};
// Pairs of a colour and its dark shade, given in turn to table activities that have no Look.
constexpr std::pair<std::string_view, std::string_view> OtherCols[] = {{"#d9a441", "#5c4416"}, {"#5fb4d9", "#173f52"},
                                                                       {"#8fd16a", "#2b4a1a"}, {"#e07fb0", "#5a1d3c"},
                                                                       {"#c9a24a", "#4a3a18"}, {"#7fa0e0", "#1f2f5a"}};

// Fills only what follows from the Look; names, times, pill and button are left to the caller.
EvItem Dressed(std::string key, const Look& look)
{
    return {.Key = std::move(key),
            .Kind = look.Kind,
            .Headline = look.Headline,
            .Sub = T(Format("SUB_{0}", look.Word)),
            .ArtKey = std::string(look.Art),
            .EmblemKey = std::string(look.Art),
            .Col = H(look.Col),
            .Dark = H(look.Dark)};
}

void SetPill(EvItem& item, PillWords words) { std::tie(item.Pill, item.PillText) = std::move(words); }

// With a text alone the button is off and does nothing, which is what blocked and finished items
// use.
void SetButton(EvItem& item, std::string text, EvBtn kind = EvBtn::Off, EvAct act = EvAct::None)
{
    item.Btn = std::move(text);
    item.BtnKind = kind;
    item.Act = act;
}

// A time of 0 or below means that none was told. It becomes an empty optional, so that no item
// shows a date in 1970.
std::optional<DateTime> WallIfTold(int64_t unix) { return unix > 0 ? std::optional(WallOf(unix)) : std::nullopt; }

constexpr auto SecondsTo = Talvor::TalvorTaskRules::Until;

// ---- the season's own events

void AddSessions(EvItem& item, const TalvorEventsInfo& info)
{
    // Kind, Short and TalvorId must be set by now: they choose the slots and go into their texts.
    for (const TalvorCalendarSlot& slot : info.Calendar) {
        if (slot.Activity != item.TalvorId)
            continue;
        const int32_t length = std::max<int32_t>(1, slot.Length);
        const std::string time = item.Kind == EvKind::Arena ? HourRange(slot.Minute, length) : Hm(slot.Minute);
        // The server's weekday counts from Sunday as 0, so 0 becomes 6 here and 1 becomes 0.
        item.Week.push_back({(slot.Weekday + 6) % 7, slot.Minute, length, time, item.Short + "\n" + time, time});
    }
    // TodaySessions names the first slots it meets, and so relies on this order.
    std::ranges::stable_sort(item.Week, {}, [](const EvSlot& slot) { return std::pair(slot.Day, slot.Start); });
}

void AddChips(EvItem& item, DateTime now)
{
    item.Chips = {LevelChip(item.A->MinLevel, item.A->MaxLevel)};
    // Arena and hell get one fixed chip; length and today's sessions are told for battlefields
    // only.
    if (item.Kind != EvKind::Battlefield)
        return item.Chips.push_back(T(item.Kind == EvKind::Arena ? "CHIP_ARENA_MATCH" : "CHIP_HELL_FAME"));
    // The length between the told times serves only when the calendar has no slot for this
    // activity. A length of 0 minutes gives no chip.
    const int64_t told = SecondsTo(item.A->EndUnix, std::max<int64_t>(0, item.A->StartUnix)) / 60;
    if (const int64_t minutes = item.Week.empty() ? told : item.Week.front().Len; minutes > 0)
        item.Chips.push_back(T("CHIP_MIN", minutes));
    if (std::string sessions = TodaySessions(item, now); !sessions.empty())
        item.Chips.push_back(std::move(sessions));
}

Block BlockOf(const TalvorActivityInfo& a, const Input& input, Ticket ticket)
{
    const Block block =
        Talvor::TalvorRules::JoinBlock(&a, input.Level, &input.Queue, input.CooldownLeft, ticket, input.PendingJoin != 0);
    // Being in another queue matters only when this activity could be joined at all. If it is
    // still to come or closed, that is the reason shown.
    if (block != Block::OtherQueue)
        return block;
    return a.State == TalvorActivityState::Later ? Block::Later : a.State == TalvorActivityState::Closed ? Block::Closed : block;
}

std::string BlockedButton(const EvItem& item, Block block, const Input& input)
{
    const bool arena = item.Kind == EvKind::Arena;
    switch (block) {
    case Block::Locked: return T("BTN_LOCKED", item.A->MinLevel);
    case Block::LevelHigh: return T("BTN_HIGH", item.A->MaxLevel);
    case Block::Cooldown: return T("BTN_COOLDOWN", Countdown(input.CooldownLeft));
    case Block::OtherQueue: return T("BTN_OTHER");
    case Block::NoMoney: return T("BTN_NOMONEY");
    case Block::Pending: return TalvorTexts::T("WAITING");
    case Block::Later:
        // Without a told start there is no time to name, so the plain closed text is used.
        if (!item.Start)
            return T(arena ? "BTN_CLOSED_REG" : "BTN_CLOSED_BF");
        // The arena names its start, the others the opening of the queue before it. At folds a
        // time below midnight back into the evening.
        return arena ? T("BTN_REG_AT", At(MinuteOf(*item.Start))) : T("BTN_QUEUE_AT", At(MinuteOf(*item.Start) - QueueMinutes));
    default: return T(arena ? "BTN_CLOSED_REG" : item.Kind == EvKind::Hell ? "BTN_CLOSED_HELL" : "BTN_CLOSED_BF");
    }
}

void AddButton(EvItem& item, Block block, const Input& input)
{
    // The order decides, as several cases can hold at once: a request under way hides everything
    // else, one's own queue comes before the way out of hell, and a block before joining. Leaving
    // keeps its text outside the Queued state, but the button is then off.
    if (item.Pending)
        SetButton(item, TalvorTexts::T("WAITING"));
    else if (item.Mine)
        SetButton(item, TalvorTexts::T("LEAVE"), input.Queue.State == TalvorQueueState::Queued ? EvBtn::Line : EvBtn::Off,
                  EvAct::Leave);
    else if (item.Kind == EvKind::Hell && input.InHellArena)
        SetButton(item, T("BTN_LEAVE_HELL"), EvBtn::Line, EvAct::Join);    // asked again, the server lets the player out
    else if (block != Block::None)
        SetButton(item, BlockedButton(item, block, input));
    else if (item.Kind == EvKind::Hell)
        SetButton(item, T("BTN_ENTER"), EvBtn::Gold, EvAct::Join);
    else
        SetButton(item, TalvorTexts::T(item.Kind == EvKind::Arena && item.Running ? "REGISTER" : "JOIN"), EvBtn::Gold,
                  EvAct::Join);
}

// ---- those of the activity table

void AddWeek(EvItem& item, const Rows& rows)
{
    for (const ActivityRow* const row : rows) {
        // Rows for the whole day and those with a mask of -1 get no block in the week, which they
        // would fill from end to end.
        if (row->StartTime < 0 || row->DayMask == -1)
            continue;
        const Minutes span = Span(*row);
        // A full hour is shown bare: 1200 gives "20", 1230 gives "20:30".
        const std::string time = span.Start % 60 ? Hm(span.Start) : std::to_string(span.Start / 60);
        // The mask has Sunday in bit 0, so a mask of 2 gives Monday, day 0.
        for (int32_t day = 0; day < 7; day++)
            if (row->DayMask >> (day + 1) % 7 & 1)
                item.Week.push_back({day, span.Start, span.Len(), time, item.Short + "\n" + time, time});
    }
}

/// Returns the run that the item speaks of.
const Run& AddState(EvItem& item, const Rows& rows, const std::vector<Run>& runs, const Input& input, DateTime now)
{
    const int32_t minute = MinuteOf(now);
    // The first run that has not ended, be it going on or still to come. Runs left over from
    // yesterday stand first and so come before today's.
    const auto run = std::ranges::find_if(runs, [&](const Run& each) { return each.Span.End > minute; });
    if (run == runs.end()) {
        item.Start = NextOriginal(rows, now);
        item.Dim = true;
        SetPill(item, {EvPill::Closed, item.Start ? DayTime(*item.Start, now) : T("PILL_SOON")});
        SetButton(item, T("BTN_DONE"));
        // Needs at least one run, which Originals makes sure of. The reference points into the
        // caller's vector and is good only as long as that is.
        return runs.front();
    }
    // A start of -120, from a run that began yesterday, gives 22:00 of the day before.
    item.Start = now.Date().AddMinutes(run->Span.Start);
    item.End = now.Date().AddMinutes(run->Span.End);
    item.Running = run->Span.Start <= minute;
    if (item.Running) {
        SetPill(item, {EvPill::Live, run->Row->AllDay() ? T("PILL_OPEN") : T("PILL_OPEN_LEFT", Until(*item.End, now))});
        SetButton(item, T("BTN_DETAIL"), EvBtn::Line, EvAct::OriginalInfo);
    } else {
        SetPill(item, SoonPill(item.Start, now));
        // The callback may be unset, and then nothing counts as reminded. It is asked after Start
        // is set, as RemindKey is made from it.
        SetButton(item, T(input.IsReminded && input.IsReminded(item) ? "BTN_REMINDED" : "BTN_REMIND"), EvBtn::Line,
                  EvAct::Remind);
    }
    return *run;
}

std::string LengthChip(int32_t minutes, const Rows& rows)
{
    // One row for the whole day is enough to call the group so, whatever the length of the current
    // run.
    if (minutes >= DayMinutes || std::ranges::any_of(rows, &ActivityRow::AllDay))
        return T("CHIP_ALLDAY");
    // From two hours on, the length is rounded to the nearest hour: 149 minutes give 2 and 150
    // give 3.
    return minutes < 120 ? T("CHIP_MIN", minutes) : T("CHIP_HOURS", (minutes + 30) / 60);
}

EvItem PlainActivity(const ActivityRow& row, int32_t group, size_t number)
{
    // The six pairs repeat, so number 7 has the colours of number 1.
    const auto& [color, dark] = OtherCols[number % std::size(OtherCols)];
    const std::string emblem = EmblemOf(group);
    return {.Key = Format("o{0}", group),
            .Kind = EvKind::Original,
            .Sub = DaysText(row.DayMask),
            .EmblemKey = emblem.empty() ? "" : "orijinal/" + emblem,
            .Col = H(color),
            .Dark = H(dark)};
}

}

// Needs input.Info, which Build has checked. The item goes through slots, chips, block, pill and
// button in that order, each step reading what the earlier ones have set.
EvItem FromTalvor(const TalvorActivityInfo& a, const Input& input, DateTime now)
{
    // A kind that is neither arena nor battlefield is shown as hell.
    const Look& look = a.Kind == TalvorActivityKind::Arena         ? ArenaLook
                       : a.Kind == TalvorActivityKind::Battlefield ? BattlefieldLook
                                                                   : HellLook;
    EvItem item = Dressed(Format("r{0}", a.Id), look);
    item.A = a;
    item.TalvorId = a.Id;
    item.Name = TalvorTexts::Name(a);
    item.Short = T(Format("SHORT_{0}", look.Word));
    item.Always = item.Kind == EvKind::Hell;
    AddSessions(item, *input.Info);
    AddChips(item, now);

    const Ticket ticket = Talvor::TalvorRules::TicketPlan(&a, input.Tickets(a.TicketItem), input.Money);
    item.Mine = input.InQueue && input.Queue.Activity == a.Id;
    // One's own queue is never blocked; the button then offers to leave, whatever the level or the
    // cooldown.
    const Block block = item.Mine ? Block::None : BlockOf(a, input, ticket);
    item.Locked = block == Block::Locked || block == Block::LevelHigh;
    // An activity still to come is not dimmed, only one that is locked or closed.
    item.Dim = item.Locked || a.State == TalvorActivityState::Closed;
    item.Running = a.State == TalvorActivityState::Running;
    // A leave under way concerns only the activity whose queue the player is in, a join the one
    // asked for.
    item.Pending = input.PendingJoin == a.Id || (item.Mine && input.PendingLeave);
    item.Start = WallIfTold(a.StartUnix);
    item.End = WallIfTold(a.EndUnix);
    SetPill(item, PillOf(&a, item.Mine, item.Locked, input.ServerNow));
    AddButton(item, block, input);

    // The last refusal replaces the usual reason, but only for its own activity and while the
    // player is not in its queue. A refusal for a missing ticket is passed over as long as the
    // ticket plan still comes to NoMoney.
    const bool refused = input.Refusal && input.Refusal->Activity == a.Id && !item.Mine
                         && !(input.Refusal->Code == TalvorQueueResult::NoTicket && ticket == Ticket::NoMoney);
    item.Block = refused ? TalvorTexts::Refusal(input.Refusal->Code, input.Refusal->Extra) : BlockText(block, a, input);
    return item;
}

PillWords PillOf(const TalvorActivityInfo* a, bool mine, bool locked, int64_t serverNow)
{
    if (!a)
        return {};
    const int64_t toStart = SecondsTo(a->StartUnix, serverNow), toEnd = SecondsTo(a->EndUnix, serverNow);
    // One's own queue goes before the lock, and both before the state of the activity. The
    // countdown appears only while there is time left to the start.
    if (mine)
        return {EvPill::Mine, toStart ? T("PILL_MINE_IN", Countdown(toStart)) : T("PILL_MINE")};
    if (locked)
        return {EvPill::Closed, T("PILL_LOCKED")};
    switch (a->State) {
    case TalvorActivityState::Later: return SoonPill(WallIfTold(a->StartUnix), WallOf(serverNow));
    case TalvorActivityState::QueueOpen:
        return {EvPill::Queue, toStart ? T("PILL_QUEUE_IN", Countdown(toStart)) : T("PILL_QUEUE")};
    case TalvorActivityState::Running:
        // While an arena runs players can still register, so its pill speaks of registration
        // instead of an open event.
        if (a->Kind == TalvorActivityKind::Arena)
            return {EvPill::Dyn, T("PILL_REG")};
        return {EvPill::Live,
                a->Kind == TalvorActivityKind::Battlefield && toEnd ? T("PILL_OPEN_LEFT", Countdown(toEnd)) : T("PILL_OPEN")};
    // A closed activity names its next start if that lies ahead, and otherwise says only that it
    // will come.
    default: return {EvPill::Closed, toStart ? DayTime(WallOf(a->StartUnix), WallOf(serverNow)) : T("PILL_SOON")};
    }
}

PillWords SoonPill(std::optional<DateTime> start, DateTime now)
{
    if (!start)
        return {EvPill::Soon, T("PILL_SOON")};
    const double minutes = start->SecondsSince(now) / 60;
    // Within the last hour the minutes are rounded up, so 61 seconds show as 2 and the text does
    // not reach 0 before the start. A start that has passed, or is more than an hour away, is
    // shown as a time.
    return {EvPill::Soon, minutes > 0 && minutes <= 60 ? T("PILL_MIN", int32_t(std::ceil(minutes))) : DayTime(*start, now)};
}

std::string BlockText(Block block, const TalvorActivityInfo& a, const Input& input)
{
    // Blocks not listed here are told by the button alone and leave this line empty.
    switch (block) {
    case Block::Locked: return TalvorTexts::T("BLOCK_LOCKED", a.MinLevel);
    case Block::LevelHigh: return TalvorTexts::T("BLOCK_HIGH", a.MaxLevel);
    case Block::Cooldown: return TalvorTexts::T("BLOCK_COOLDOWN", Countdown(input.CooldownLeft));
    case Block::OtherQueue: return TalvorTexts::T("BLOCK_OTHER");
    default: return "";
    }
}

EvItem Veldran(DateTime now)
{
    EvItem item = Dressed("veldran", VeldranLook);
    item.Name = item.Short = T("NAME_VELDRAN");
    const std::string from = T("REG_FROM", Hm(VeldranFrom));
    // The slots last until midnight and are tinted, which makes Next pass over them when it looks
    // for the coming session.
    for (const int32_t day : VeldranDays)
        item.Week.push_back({day, VeldranFrom, DayMinutes - VeldranFrom, from, item.Name + "\n" + from, "", /*tint*/ true});
    item.Chips = {T("CHIP_VELDRAN_LV"), T("CHIP_VELDRAN_LEN")};
    const bool today = std::ranges::count(VeldranDays, MondayIndex(now));
    // On one of its days the start stays today's even after it has passed, since the event runs to
    // the end of the day; NextDay would already give a later date.
    item.Start = today ? now.Date().AddMinutes(VeldranFrom) : NextDay(now, VeldranDays, VeldranFrom);
    // Midnight after the day of the start.
    item.End = item.Start->Date().AddDays(1);
    item.Running = now >= *item.Start;
    item.Dim = !today;
    SetPill(item, item.Running ? PillWords{EvPill::Dyn, T("PILL_REG")}
                  : today      ? SoonPill(item.Start, now)
                               : PillWords{EvPill::Closed, DayTime(*item.Start, now)});
    SetButton(item, T("BTN_VELDRAN"), EvBtn::Line, EvAct::Veldran);
    return item;
}

EvItem Siege(DateTime now)
{
    EvItem item = Dressed("kusatma", SiegeLook);
    item.Name = item.Short = T("NAME_SIEGE");
    std::vector<int32_t> days;
    for (const auto& [day, _] : SiegeDays) {
        const std::string city = SiegeCity(day), war = Hm(SiegeWar);
        // The block covers the time from preparation to end, while its texts name the hour of the
        // war.
        item.Week.push_back({day, SiegePrep, SiegeEnd - SiegePrep, city + " " + war, city + "\n" + war, city + "\n" + war});
        days.push_back(day);
    }
    const int32_t minute = MinuteOf(now);
    // Once the war is over, today no longer counts and the item moves on to the next siege day.
    const bool today = std::ranges::count(days, MondayIndex(now)) && minute < SiegeEnd;
    item.Start = today ? now.Date().AddMinutes(SiegePrep) : NextDay(now, days, SiegePrep);
    item.End = item.Start->Date().AddMinutes(SiegeEnd);
    // The city goes by the day of Start, so after today's siege the line already speaks of the
    // next one.
    for (const auto& [day, city] : SiegeDays)
        if (day == MondayIndex(*item.Start))
            item.Sub = T(Format("SUB_SIEGE_{0}", city));
    item.Chips = {T("CHIP_LV", SiegeLevel), T("CHIP_SIEGE_WAR", Hm(SiegeWar))};
    item.Running = today && minute >= SiegePrep;
    item.Dim = !today;
    // While it runs, the pill counts down to the war and then says that it is on. Before that it
    // gives the hour of preparation, or the next date if today has no siege left.
    if (item.Running)
        SetPill(item, {EvPill::Live,
                       minute < SiegeWar ? T("PILL_PREP_LEFT", Until(now.Date().AddMinutes(SiegeWar), now)) : T("PILL_WAR")});
    else
        SetPill(item, today ? PillWords{EvPill::Soon, T("PILL_PREP", Hm(SiegePrep))}
                            : PillWords{EvPill::Closed, DayTime(*item.Start, now)});
    SetButton(item, T("BTN_DETAIL"), EvBtn::Line, EvAct::Siege);
    return item;
}

std::vector<EvItem> Originals(const Input& input, DateTime now)
{
    if (!input.Table)
        return {};
    // Rows of one group become one item. The map goes through the groups by ascending number,
    // which gives the plain colours a fixed order. The pointers lead into input.Table, which must
    // stay unchanged meanwhile.
    std::map<int32_t, Rows> groups;
    for (const ActivityRow& row : input.Table->Rows)
        groups[input.Table->GroupOf(row.Id)].push_back(&row);
    std::vector<EvItem> items;
    size_t plain = 0;
    for (const auto& [group, rows] : groups) {
        const std::vector<Run> runs = RunsNow(rows, now);
        // Left out are groups with no run today or left over from yesterday, and those in Covered.
        if (runs.empty() || std::ranges::count(Covered, group))
            continue;
        // The first row speaks for the whole group in name, level and days.
        const ActivityRow& head = *rows.front();
        // The counter goes up only for plain activities, so neither the boss group nor a skipped
        // one uses up a colour.
        EvItem& item = items.emplace_back(group == BossGroup ? Dressed(Format("o{0}", group), BossLook)
                                                             : PlainActivity(head, group, plain++));
        item.Row = head;
        item.Group = group;
        const std::string name = TxtRes(head.NameTextId);
        // Without a name the group's number is shown, such as "#12".
        item.Name = item.Short = name.empty() ? Format("#{0}", group) : name;
        AddWeek(item, rows);
        const Run& run = AddState(item, rows, runs, input, now);
        // A level below 1 means that it is not known, and then nothing is locked.
        item.Locked = input.Level >= 1 && input.Level < head.MinLevel;
        // Must come after AddState, whose pill and button it replaces.
        if (item.Locked) {
            item.Dim = true;
            SetPill(item, {EvPill::Closed, T("PILL_LOCKED")});
            SetButton(item, T("BTN_LOCKED", head.MinLevel));
        }
        item.Chips = {LevelChip(head.MinLevel, 0), LengthChip(run.Span.Len(), rows)};
        if (const auto count = input.Counts.find(uint16_t(group)); input.CountsOn && count != input.Counts.end())
            item.CountChip = CountChip(count->second.Today, count->second.Max, input.DungeonLeft);
    }
    return items;
}

EvItem FromExtra(const TalvorExtraInfo& x, const Input& input, DateTime now)
{
    const auto& words = TalvorTaskTexts::T;
    EvItem item{
        .Key = Format("x{0}", x.Id), .Kind = EvKind::Extra, .ExtraId = x.Id, .X = x, .Col = H("#f2d58a"), .Dark = H("#5c4416")};
    item.Name = item.Short = TalvorTaskTexts::ExtraName(x);
    item.Sub = TalvorTaskTexts::ExtraDesc(x);
    item.Start = WallIfTold(x.StartUnix);
    item.End = WallIfTold(x.EndUnix);
    item.Running = x.Active;
    // Extras have no queue; an active one borrows the Queue pill for its look.
    SetPill(item, {x.Active ? EvPill::Queue : EvPill::Soon, words("X_CHIP") + " · " + words(x.Active ? "X_ON" : "X_NEXT")});
    if (item.Start) {
        const std::string from = TalvorTexts::When(*item.Start, now);
        // The end is worded as seen from the start, so its weekday appears only if it falls on
        // another day: Monday 20:00 to Monday 22:00 ends with just "22:00".
        item.Chips.push_back(item.End ? TalvorTexts::T("TIME", from, TalvorTexts::When(*item.End, *item.Start))
                                      : words("X_STARTED", from));
    }
    // An active event without a told end gets a fixed text instead of the time left. One not yet
    // active shows the time to its start while that lies ahead.
    if (x.Active)
        item.Chips.push_back(item.End ? words("X_ENDS", TalvorTaskTexts::Left(SecondsTo(x.EndUnix, input.ServerNow)))
                                      : words("X_GM"));
    else if (input.ServerNow < x.StartUnix)
        item.Chips.push_back(words("X_STARTS", TalvorTaskTexts::Left(x.StartUnix - input.ServerNow)));
    return item;
}

int32_t Rank(const EvItem& item)
{
    constexpr int32_t last = 5;
    // The own activity comes first, then the pills from Queue to Soon in the order of their enum
    // values, so reordering EvPill changes the list. Locked items and other pills share the last
    // rank.
    return item.Mine ? 0 : !item.Locked && item.Pill >= EvPill::Queue && item.Pill <= EvPill::Soon ? int32_t(item.Pill) : last;
}

std::vector<EvItem> Build(const Input& input)
{
    if (!input.Info)
        return {};
    const DateTime now = WallOf(input.ServerNow);
    std::vector<EvItem> items, others;
    for (const TalvorActivityInfo& a : input.Info->Activities)
        items.push_back(FromTalvor(a, input, now));
    items.push_back(Veldran(now));
    items.push_back(Siege(now));
    // Only items dressed with a Look carry a headline number, so here the boss hunt joins the
    // headline events and the plain activities wait in others.
    for (EvItem& item : Originals(input, now))
        (item.Headline >= 0 ? items : others).push_back(std::move(item));
    std::ranges::stable_sort(items, {}, [](const EvItem& item) {
        // Only items starting soon are ordered by their start. For the rest the middle value is 0,
        // which leaves the order to Headline.
        return std::tuple(Rank(item), Rank(item) == int32_t(EvPill::Soon) && item.Start ? item.Start->Ticks() : 0, item.Headline);
    });

    std::vector<TalvorExtraInfo> extras = input.Info->Extras;
    // Active extras come first, as false sorts before true, and then the earlier start. They are
    // added after the sort above and so stay below the headline events.
    std::ranges::stable_sort(extras, {}, [](const TalvorExtraInfo& x) { return std::pair(!x.Active, x.StartUnix); });
    for (const TalvorExtraInfo& x : extras)
        if (TalvorTaskTexts::Shows(x))
            items.push_back(FromExtra(x, input, now));

    std::ranges::stable_sort(others, {}, [](const EvItem& item) {
        // Within a rank, items without a start go last, and the group number settles equal starts.
        return std::tuple(Rank(item), item.Start ? item.Start->Ticks() : INT64_MAX, item.Group);
    });
    std::ranges::move(others, std::back_inserter(items));
    return items;
}

std::string EmblemOf(int32_t group)
{
    // Read at the first call and kept from then on. If the file cannot be loaded the map stays
    // empty, and no group has an emblem.
    static const std::map<int32_t, std::string> emblems = [] {
        std::map<int32_t, std::string> read;
        const auto file = Engine::Assets::Load<Engine::Assets::TextFile>("Zelk/W5/Modern/Etkinlik/amblem_esleme");
        // A line counts if it has at least three fields split by tabs and a number in the first;
        // the third is the emblem. For a group named twice the later line wins.
        for (const std::string_view line : Base::SplitLines(file ? std::string_view(file->Text) : ""))
            if (const auto fields = Base::Split(line, '\t'); fields.size() >= 3 && Base::ParseInt(fields[0]))
                read[*Base::ParseInt(fields[0])] = Base::Trim(fields[2]);
        return read;
    }();
    return emblems.contains(group) ? emblems.at(group) : "";
}

// The start is part of the key, so a reminder holds for one run and not for the next one of the
// same event.
std::string RemindKey(const EvItem& item) { return Format("{0}@{1}", item.Key, item.Start ? item.Start->Ticks() : 0); }

}
