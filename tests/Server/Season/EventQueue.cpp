/*
 * Leads a player from asking for an event to standing in it, and answers the client's questions
 * about events. For the battlefield, Join queues him, AskReady opens the ready check, Answer leads
 * on to EnterBattle or Decline, and TakeOut empties the place again. Timers set through Next chain
 * these stages, and the step counter in Place makes outdated ones harmless. The ticket is looked
 * at when he joins but taken only in EnterBattle, and the battle's number is kept with it so that
 * he can return to the same battle free.
 */
#include "Features/Season/TalvorRules.h"
#include "Server/Activity/Festival.h"
#include "Server/Contest/Battlefield.h"
#include "Server/Contest/Contests.h"
#include "Server/Core/Spoken.h"
#include "Server/Items/Bag.h"
#include "Server/Season/EventTimes.h"
#include "Server/Season/LastStand.h"
#include "Server/Season/Matches.h"

// Joining the season's events. The battlefield has a queue with a ready check; the arena takes a name at once, and the hell arena
// asks for a camp.
namespace Server::Season {

using namespace Zelk::Protocol::Game;
namespace Rules = Zelk::Talvor::TalvorRules;

namespace {

constexpr uint16_t ReadySeconds = 30, CampPanel = 169, OthersQueued = 17;
constexpr float MatchingSeconds = 10, EnteringSeconds = 2;

struct Place {
    TalvorQueueInfo Queue;
    int32_t Step = 0;    // counts on with every change, so that an old timer knows that it is too late
    int64_t DeclinedAt = 0, CooldownUntil = 0;
};

/// It is good for one battle, also for who has lost the line meanwhile.
struct Ticket {
    int32_t Battle = 0;
};

// Place hangs on the Player and Ticket on the character behind it, which is how the ticket
// outlasts a lost line.
Place& PlaceOf(Player& player) { return player.More.Get<Place>(); }

bool HasPaid(Player& player)
{
    const int32_t running = LastStand::Number(player.World);
    // Number is 0 without a battle, and so is Battle for someone who never paid. Without the first
    // test the two would match and he would count as paid.
    return running != 0 && player.Who.More.Get<Ticket>().Battle == running;
}

TalvorEventsInfo EventsFor(Player& player)
{
    TalvorEventsInfo info = CalendarNow(player.World);
    // The battlefield is at the front because it stands first in the table that CalendarNow walks;
    // SendList counts on that too. A TicketItem of 0 makes EnterBattle skip the payment.
    if (HasPaid(player))
        info.Activities.front().TicketItem = 0;
    return info;
}

std::optional<TalvorActivityInfo> EventOf(Player& player, uint16_t id)
{
    for (const TalvorActivityInfo& event : EventsFor(player).Activities)
        if (event.Id == id)
            return event;
    return std::nullopt;
}

void Tell(Player& player, uint16_t result, uint16_t req = 0, int64_t extra = 0)
{
    // A copy, so that Extra goes out with this one message and does not stick to the place.
    TalvorQueueInfo queue = PlaceOf(player).Queue;
    queue.Extra = uint32_t(extra);
    player.Send(TalvorMessages::QueueState(result, req, queue));
}

// Each call takes a new step, and the stage runs only if that step still stands. If a join takes
// step 1 and leaving makes it 2, the timer finds 2 instead of 1 and does nothing.
void Next(Player& player, float seconds, void (*stage)(Player&))
{
    Contests::Later(player, seconds, [step = ++PlaceOf(player).Step, stage](Player& who) {
        if (PlaceOf(who).Step == step)
            stage(who);
    });
}

void TakeOut(Player& player, uint16_t result, uint16_t req = 0, int64_t extra = 0)
{
    Place& place = PlaceOf(player);
    // Must be looked at before the queue is wiped, or the ready window would stay open.
    if (place.Queue.State == TalvorQueueState::ReadyCheck)
        player.Send(TalvorMessages::Ready(place.Queue.Activity, 0, /*over*/ true, 0));
    place.Queue = {};
    // Voids a timer that is still pending. DeclinedAt and CooldownUntil are left alone, so leaving
    // the queue does not lift a penalty.
    place.Step++;
    Tell(player, result, req, extra);
}

void Entered(Player& player, uint16_t event, uint16_t req = 0)
{
    PlaceOf(player).Queue = {.Activity = event, .State = TalvorQueueState::Entered};
    Tell(player, TalvorQueueResult::Ok, req);
    // The entered state is sent once and cleared right away, which frees him for another queue. As
    // the state is no longer ReadyCheck, TakeOut does not close the ready window here; EnterBattle
    // does so itself.
    TakeOut(player, TalvorQueueResult::Ok);
}

void EnterBattle(Player& player)
{
    // The battlefield is a fixed entry of the calendar, so the optional holds a value.
    const TalvorActivityInfo event = *EventOf(player, Events::Battlefield);
    // A ticket item is used up before money is. The price is taken only now, after the waiting, so
    // whoever left or declined earlier has paid nothing, and whoever spent his money meanwhile is
    // turned away here.
    if (event.TicketItem != 0 && Bag::Take(player, event.TicketItem, 1) == 0 && !Bag::Spend(player, event.TicketPrice))
        return TakeOut(player, TalvorQueueResult::NoTicket, 0, event.TicketPrice);
    player.Send(TalvorMessages::Ready(event.Id, 0, /*over*/ true, 0));
    Entered(player, event.Id);
    Battlefield::Admit(player);
    player.Who.More.Get<Ticket>().Battle = LastStand::Number(player.World);
}

void TellOfBattle(Player& player)
{
    constexpr float windowsStandAfter = 4;
    // The conditions are tested when the timer fires: by then the battle may be over or he may be
    // back inside.
    Contests::Later(player, windowsStandAfter, [](Player& who) {
        if (HasPaid(who) && !Battlefield::IsInside(who))
            who.Tell(Spoken("Savaş sensiz sürüyor. Bitene kadar yeni bilet almadan geri dönebilirsin.",
                            "The battle goes on without you. Until it ends you can join it again without another ticket."));
    });
}

void Decline(Player& player, uint16_t result, uint16_t req)
{
    Place& place = PlaceOf(player);
    const int64_t now = Now(player.World);
    // A first decline costs nothing; another one within the window brings the penalty, and letting
    // the ready check run out counts like saying no. DeclinedAt starts at 0, so long ago that the
    // first one passes.
    const bool again = now - std::exchange(place.DeclinedAt, now) <= Rules::DeclineWindowMinutes * 60;
    const int64_t penalty = again ? Rules::DeclinePenaltyMinutes * 60 : 0;
    place.CooldownUntil = now + penalty;
    TakeOut(player, result, req, penalty);
}

void AskReady(Player& player)
{
    TalvorQueueInfo& queue = PlaceOf(player).Queue;
    // A timer that is outdated never gets here, but the game master's command calls this directly,
    // whatever the state.
    if (queue.State != TalvorQueueState::Queued)
        return;
    queue.State = TalvorQueueState::ReadyCheck;
    queue.ReadyDeadlineUnix = Now(player.World) + ReadySeconds;
    player.Send(TalvorMessages::Ready(queue.Activity, ReadySeconds, /*over*/ false, queue.ReadyDeadlineUnix));
    // The new step also voids the matching timer if the game master's command was faster.
    Next(player, ReadySeconds, [](Player& who) { Decline(who, TalvorQueueResult::Dropped, 0); });
}

/// The result, and the number that goes with it.
std::pair<uint16_t, int64_t> Check(Player& player, const std::optional<TalvorActivityInfo>& event)
{
    const Place& place = PlaceOf(player);
    const int64_t now = Now(player.World);
    // Has to come first, because the checks below read the event.
    if (!event)
        return {TalvorQueueResult::UnknownActivity, 0};
    if (Contests::IsInActivity(player) || (event->Id == Events::Arena && Contests::FightsInArena(player)))
        return {TalvorQueueResult::InActivity, 0};
    const auto ticket =
        Rules::TicketPlan(&*event, Bag::Count(player.Who, event->TicketItem), int64_t(player.Who.Money) + player.Who.FreeMoney);
    // The second number explains the refusal: the level needed, the seconds left to wait, the
    // activity he already queues for, or the price.
    switch (Rules::JoinBlock(&*event, player.Who.Level, &place.Queue, place.CooldownUntil - now, ticket, /*pending*/ false)) {
    case Rules::Block::None: return {TalvorQueueResult::Ok, 0};
    case Rules::Block::Locked: return {TalvorQueueResult::Level, event->MinLevel};
    case Rules::Block::Cooldown: return {TalvorQueueResult::Cooldown, place.CooldownUntil - now};
    case Rules::Block::OtherQueue: return {TalvorQueueResult::OtherQueue, place.Queue.Activity};
    case Rules::Block::NoMoney: return {TalvorQueueResult::NoTicket, event->TicketPrice};
    // Seconds until the start, or 0 when that has passed or there is none.
    default: return {TalvorQueueResult::Closed, std::max<int64_t>(0, event->StartUnix - now)};
    }
}

void Join(Player& player, uint16_t req, uint16_t id)
{
    if (id == Events::Hell && player.Scene == Contests::HellArenaScene) {    // asked again, it lets him out
        player.Send(FeatureWire::OpenPanel(CampPanel, 0));
        return Tell(player, TalvorQueueResult::Ok, req);
    }
    const auto event = EventOf(player, id);
    const int64_t now = Now(player.World);
    // Someone who already waits just gets his state again; queueing him anew would restart his
    // waiting time.
    if (const auto [result, extra] = Check(player, event); result != TalvorQueueResult::Ok || PlaceOf(player).Queue.Waits())
        return Tell(player, result, req, extra);
    if (id == Events::Arena) {
        Entered(player, id, req);
        return Contests::SignUpForArena(player);
    }
    if (id == Events::Hell) {
        player.Send(FeatureWire::OpenPanel(CampPanel, 0));
    } else {
        PlaceOf(player).Queue = {.Activity = id, .State = TalvorQueueState::Queued, .JoinedUnix = now};
        // A battle that starts in 600 seconds asks him after 600. For one that is already running
        // the difference is negative, so the 10 seconds count.
        Next(player, std::max(MatchingSeconds, float(event->StartUnix - now)), AskReady);
    }
    Tell(player, TalvorQueueResult::Ok, req);
}

void Answer(Player& player, uint16_t req, bool accept)
{
    // A yes leaves the state at ReadyCheck for the 2 seconds until EnterBattle, so TakeOut can
    // still close the window if the payment fails. Its new step stops the 30-second timer from
    // declining for him.
    if (PlaceOf(player).Queue.State != TalvorQueueState::ReadyCheck)
        Tell(player, TalvorQueueResult::NotReady, req);
    else if (accept)
        Next(player, EnteringSeconds, EnterBattle);
    else
        Decline(player, TalvorQueueResult::Declined, req);
}

void SendList(Player& player, uint16_t req)
{
    TalvorEventsInfo info = EventsFor(player);
    info.Queue = PlaceOf(player).Queue;
    // Waits adds 0 or 1, so the number shown is 17 or 18.
    info.Activities.front().Queued = OthersQueued + info.Queue.Waits();
    // For someone inside, the battle's own end replaces that of the timetable, if it has one.
    if (const auto end = Battlefield::IsInside(player) ? LastStand::EndUnix(player.World) : std::nullopt)
        info.Activities.front().EndUnix = *end;
    player.Send(TalvorMessages::Events(req, info));
}

void OnQueueRequest(Player& player, const HPackMessage& m)
{
    const uint16_t req = m.Para2, ok = TalvorResult::Ok;
    const int64_t dayEnd = DayEnd(player.World);
    // Unreadable data turns into activity 0, which no event has, or into a no to the ready check.
    switch (m.Para1) {
    case TalvorEventsOp::List: return SendList(player, req);
    case TalvorEventsOp::Join: return Join(player, req, TalvorMessages::ParseActivity(m.Data).value_or(0));
    // Waits is asked before TakeOut clears the queue, so the answer tells what he was in until
    // now.
    case TalvorEventsOp::Leave: return TakeOut(player, PlaceOf(player).Queue.Waits() ? ok : TalvorQueueResult::NotQueued, req);
    case TalvorEventsOp::Ready: return Answer(player, req, TalvorMessages::ParseReady(m.Data).value_or(false));
    case TalvorEventsOp::Counts:
        return player.Send(TalvorMessages::ActivityCounts(ok, req, dayEnd, Festival::CountsToday(player)));
    case TalvorEventsOp::Dungeons: return player.Send(TalvorMessages::Dungeons(ok, req, dayEnd, Festival::DungeonsToday(player)));
    case TalvorEventsOp::LastMatch: return player.Send(TalvorMessages::MatchSummary(ok, req, LastMatch(player)));
    }
}

void OnQueueCommand(Player& player, const GmWords& words)
{
    if (words.Text(0) == "eslestir") {
        AskReady(player);
    } else if (words.Text(0) == "temizle") {
        // With DeclinedAt back at 0 the next decline counts as a first one.
        PlaceOf(player).DeclinedAt = PlaceOf(player).CooldownUntil = 0;
        if (IsOn(player.World))
            TakeOut(player, TalvorQueueResult::Ok);
    } else {
        player.Tell("kullanım: .kuyruk temizle|eslestir <etkinlik>");
    }
}

const Area queue("SeasonEventQueue", {.Requests = {{TalvorCmd::ZELK_CTOS_EVENTS, OnQueueRequest}},
                                      .GmCommands = {{".kuyruk", OnQueueCommand}},
                                      .Entered = TellOfBattle});

}

void ShowEvents(Player& player)
{
    if (IsOn(player.World))
        SendList(player, /*unasked*/ 0);
}

}
