/*
 * Works out which run of each event and bonus is under way or comes next, and tells the players
 * when one opens or ends. SpanOf finds it from a fixed weekly timetable and the game master's
 * changes, which are kept with the world; the current run itself is not stored but computed from
 * the clock on each call. CalendarNow makes the client's list from it, and WithBonus and the
 * announcements read that list. Begin starts AnnounceWhatIsDue once for a world, and from then on
 * it keeps itself going.
 */
#include "Server/Season/EventTimes.h"

#include "Features/Season/TalvorModule.h"
#include "Server/Contest/Soldiers.h"

// When the season's events and bonuses take place. A new world opens the battlefield for an hour, so that nobody has to wait.
namespace Server::Season {

using namespace Zelk::Protocol::Game;

namespace {

// 62 is 2+4+8+16+32, Monday to Friday; 65 is 1+64, Sunday and Saturday.
constexpr uint8_t EveryDay = 127, Weekdays = 62, Weekend = 65, Wednesday = 8;    // a bit a day, Sunday first
constexpr uint32_t Ticket = 590411;
constexpr int64_t QueueOpensSeconds = 15 * 60, SoonMinutes = 5;
constexpr float LookSeconds = 5;

// Minute counts from the start of the day. A run must end within its day, because SpanOf does not
// look at yesterday, and the rows of one id must stand in order of time, because the first that
// fits is taken.
struct Hours {
    uint16_t Of;    // an event, or a bonus
    uint8_t Days;
    uint16_t Minute, Length;
};
// The battlefield must stay first, since the queue's code reaches it with front().
constexpr TalvorActivityInfo Activities[] = {
    {.Id = Events::Battlefield,
     .Kind = TalvorActivityKind::Battlefield,
     .MinLevel = 10,
     .TicketItem = Ticket,
     .TicketPrice = 500},
    {.Id = Events::Arena, .Kind = TalvorActivityKind::Arena, .MinLevel = 10},
    {.Id = Events::Hell, .Kind = TalvorActivityKind::HellArena, .MinLevel = 30, .State = TalvorActivityState::Running}};
constexpr Hours Sessions[] = {{Events::Battlefield, EveryDay, 12 * 60 + 30, 20},
                              {Events::Battlefield, EveryDay, 17 * 60, 20},
                              {Events::Battlefield, EveryDay, 20 * 60 + 30, 20},
                              {Events::Arena, Weekdays, 20 * 60, 60},
                              {Events::Arena, Weekend, 14 * 60, 60}};
constexpr TalvorExtraInfo Extras[] = {{.Id = 1, .Kind = TalvorExtraKind::KillExp, .Percent = 200},
                                      {.Id = 2, .Kind = TalvorExtraKind::BattleScore, .Percent = 150}};
constexpr Hours Bonuses[] = {{1, Weekend, 18 * 60, 240}, {2, Wednesday, 19 * 60, 240}};

struct Span {
    int64_t Start = 0, End = 0;
};

/// What a game master has changed of a timetable.
struct Changes {
    // An entry stays after its run has ended, so readers compare End with the present time.
    std::map<uint16_t, Span> Added;
    // Regular runs that end by this moment are passed over.
    std::map<uint16_t, int64_t> ClosedUntil;
};

struct Times {
    Changes Events, Bonuses;
    std::set<std::tuple<uint16_t, uint16_t, int64_t>> Announced;
};

/// The run that is under way, else the next one.
Span SpanOf(GameWorld& world, std::span<const Hours> timetable, const Changes& changes, uint16_t id)
{
    const int64_t now = Now(world);
    // An added run goes before the timetable until it ends, even while it has not begun yet.
    if (const auto added = changes.Added.find(id); added != changes.Added.end() && added->second.End > now)
        return added->second;
    const auto closed = changes.ClosedUntil.find(id);
    const int64_t after = closed == changes.ClosedUntil.end() ? now : std::max(now, closed->second);
    // Starts with today, as a run may be under way, and goes 7 days on to find one that comes once
    // a week. At 17:05 the battlefield's run of 12:30 to 12:50 is over, so the one from 17:00 to
    // 17:20 is taken; at 17:20 sharp it is the one of 20:30.
    for (int64_t day = DayEnd(world) - DaySeconds; day <= now + 7 * DaySeconds; day += DaySeconds)
        for (const Hours& hours : timetable) {
            const Span span{day + hours.Minute * 60, day + (hours.Minute + hours.Length) * 60};
            if (hours.Of == id && hours.Days >> int(Zelk::Talvor::TalvorModule::Wall(day).DayOfWeek()) & 1 && span.End > after)
                return span;
        }
    // An End of 0 tells the caller that there is no run, as for the hell arena, which has no
    // hours.
    return {};
}

void Close(GameWorld& world, std::span<const Hours> timetable, Changes& changes, uint16_t id)
{
    // The added run goes first, so that SpanOf sees the regular one behind it. If that is under
    // way it is skipped up to its end: closed at 17:05, ClosedUntil becomes 17:20 and the next run
    // is 20:30. One that has not begun is left alone.
    changes.Added.erase(id);
    if (const Span regular = SpanOf(world, timetable, changes, id); regular.Start <= Now(world))
        changes.ClosedUntil[id] = regular.End;
}

void Announce(GameWorld& world, uint16_t kind, uint16_t id, int64_t minutes)
{
    if (IsOn(world))
        for (const Player* const player : world.Players())
            player->Send(TalvorMessages::Announce(kind, id, uint16_t(minutes)));
}

/// Hours count only where there is company: a test must not depend on the one at which it runs.
void AnnounceWhatIsDue(GameWorld& world)
{
    // Set before the test below, so that the looks go on in a world that has no soldiers yet. The
    // timer holds the world by reference, so the world must outlive it.
    world.After(LookSeconds, [&world] { AnnounceWhatIsDue(world); });
    if (!Soldiers::Exist(world))
        return;
    const TalvorEventsInfo info = CalendarNow(world);
    const auto at = [&](int64_t moment, uint16_t kind, uint16_t id, int64_t minutes) {
        // Looks come every 5 seconds and a moment stays due for 10, so a slightly late look does
        // not miss it. Announced keeps the second look from telling it again.
        const int64_t since = info.ServerNowUnix - moment;
        if (since >= 0 && since < 2 * LookSeconds && world.More.Get<Times>().Announced.insert({kind, id, moment}).second)
            Announce(world, kind, id, minutes);
    };
    for (const TalvorActivityInfo& event : info.Activities) {
        at(event.StartUnix - SoonMinutes * 60, TalvorAnnounceKind::Soon, event.Id, SoonMinutes);
        at(event.StartUnix, TalvorAnnounceKind::Opened, event.Id, 0);
    }
    for (const TalvorExtraInfo& extra : info.Extras) {
        at(extra.StartUnix, TalvorAnnounceKind::ExtraStarted, extra.Id, (extra.EndUnix - extra.StartUnix) / 60);
        // Told 5 seconds early: once the end is reached, SpanOf gives the next run and this moment
        // is out of sight.
        at(extra.EndUnix - int64_t(LookSeconds), TalvorAnnounceKind::ExtraEnded, extra.Id, 0);
    }
}

void Begin(GameWorld& world)
{
    // Rounded down to the minute, then a minute back: 1000 becomes 960, then 900, and the end is
    // 4500. The opening thus lies at least 60 seconds back and is not announced.
    const int64_t start = Now(world) / 60 * 60 - 60;
    world.More.Get<Times>().Events.Added[Events::Battlefield] = {start, start + 3600};
    AnnounceWhatIsDue(world);
}

void OnCalendar(Player& player, const GmWords& words)
{
    GameWorld& world = player.World;
    const uint16_t id = words.Text(1) == "arena" ? Events::Arena : Events::Battlefield;
    const int64_t start = Now(world) + words.Int(2) * 60;
    Changes& events = world.More.Get<Times>().Events;
    if (words.Text(0) == "ac") {
        // There is one entry for each event, so this replaces a run that was added before.
        events.Added[id] = {start, start + 20 * 60};
        Announce(world, words.Int(2) > 0 ? TalvorAnnounceKind::Soon : TalvorAnnounceKind::Opened, id, words.Int(2));
    } else if (words.Text(0) == "kapat") {
        Close(world, Sessions, events, id);
    } else {
        player.Tell("kullanım: .takvim ac|kapat alan|arena [kaç dakika sonra]");
    }
}

void OnBonus(Player& player, const GmWords& words)
{
    GameWorld& world = player.World;
    const auto id = uint16_t(words.Int(1, 1));
    const int64_t minutes = words.Int(2, 60);
    Changes& bonuses = world.More.Get<Times>().Bonuses;
    if (words.Text(0) == "ac") {
        bonuses.Added[id] = {Now(world), Now(world) + minutes * 60};
        Announce(world, TalvorAnnounceKind::ExtraStarted, id, minutes);
    } else if (words.Text(0) == "kapat") {
        // The end is announced by hand below, because after Close the moment of the regular end no
        // longer comes up.
        Close(world, Bonuses, bonuses, id);
        Announce(world, TalvorAnnounceKind::ExtraEnded, id, 0);
    } else {
        player.Tell("kullanım: .ekstra ac|kapat 1|2 [dakika]");
    }
}

const Area times("SeasonEventTimes", {.GmCommands = {{".takvim", OnCalendar}, {".ekstra", OnBonus}}, .Begin = Begin});

}

TalvorEventsInfo CalendarNow(GameWorld& world)
{
    const Times& changes = world.More.Get<Times>();
    const int64_t now = Now(world);
    TalvorEventsInfo info{.ServerNowUnix = now};
    for (TalvorActivityInfo event : Activities) {
        // Without a run the state from the table stands, which keeps the hell arena running.
        if (const Span span = SpanOf(world, Sessions, changes.Events, event.Id); span.End > 0) {
            const bool queues = event.Kind == TalvorActivityKind::Battlefield && now >= span.Start - QueueOpensSeconds;
            event.StartUnix = span.Start;
            event.EndUnix = span.End;
            // For a battle at 17:00 the queue opens at 16:45, and before that the state is Later.
            // After the last run of the day the next start lies past DayEnd, which gives Closed.
            event.State = now >= span.Start            ? TalvorActivityState::Running
                          : queues                     ? TalvorActivityState::QueueOpen
                          : span.Start < DayEnd(world) ? TalvorActivityState::Later
                                                       : TalvorActivityState::Closed;
        }
        info.Activities.push_back(event);
    }
    for (const Hours& hours : Sessions)
        for (uint8_t day = 0; day < 7; day++)
            if (hours.Days >> day & 1)
                info.Calendar.push_back({day, hours.Minute, hours.Of, hours.Length});
    for (const auto& [id, span] : changes.Events.Added)
        if (const Zelk::Base::DateTime start = Zelk::Talvor::TalvorModule::Wall(span.Start); span.End > now)
            info.Calendar.push_back({uint8_t(start.DayOfWeek()), uint16_t(start.Hour() * 60 + start.Minute()), id,
                                     uint16_t((span.End - span.Start) / 60)});
    for (TalvorExtraInfo extra : Extras) {
        const Span span = SpanOf(world, Bonuses, changes.Bonuses, extra.Id);
        extra.StartUnix = span.Start;
        extra.EndUnix = span.End;
        // SpanOf gives no run that is already over, so having started is enough.
        extra.Active = now >= span.Start;
        info.Extras.push_back(extra);
    }
    return info;
}

int64_t WithBonus(GameWorld& world, uint8_t kind, int64_t amount)
{
    if (!IsOn(world) || !Soldiers::Exist(world))
        return amount;
    // Multiplied before dividing, and rounded down: at 150 percent 5 becomes 7, at 200 percent 10.
    for (const TalvorExtraInfo& extra : CalendarNow(world).Extras)
        if (extra.Kind == kind && extra.Active)
            amount = amount * extra.Percent / 100;
    return amount;
}

}
