/*
 * Works out how an entry is paid, what keeps a player from joining, and how times are shown.
 * TicketPlan comes first, since JoinBlock takes its result. No state is kept.
 */
#include "Features/Season/TalvorRules.h"

namespace Zelk::Talvor::TalvorRules {

using namespace Protocol::Game;

Ticket TicketPlan(const TalvorActivityInfo* activity, int32_t ticketsInBag, int64_t money)
{
    if (!activity || activity->TicketItem == 0)
        return Ticket::None;
    // A ticket in the bag is used before money, however much there is.
    if (ticketsInBag > 0)
        return Ticket::Item;
    // Unknown money counts as enough.
    return money < 0 || money >= activity->TicketPrice ? Ticket::Money : Ticket::NoMoney;
}

// The first block that applies is reported: a player below MinLevel who also has a cooldown gets
// Locked. An unknown level does not give Locked, and a MaxLevel of 0 sets no upper limit.
Block JoinBlock(const TalvorActivityInfo* activity, int32_t level, const TalvorQueueInfo* queue, int64_t cooldownLeft,
                Ticket ticket, bool pending)
{
    if (!activity)
        return Block::Closed;
    if (pending)
        return Block::Pending;
    if (level > 0 && level < activity->MinLevel)
        return Block::Locked;
    if (activity->MaxLevel != 0 && level > activity->MaxLevel)
        return Block::LevelHigh;
    if (cooldownLeft > 0)
        return Block::Cooldown;
    if (queue && queue->Waits() && queue->Activity != activity->Id)
        return Block::OtherQueue;
    if (activity->State == TalvorActivityState::Closed)
        return Block::Closed;
    if (activity->State == TalvorActivityState::Later)
        return Block::Later;
    return ticket == Ticket::NoMoney ? Block::NoMoney : Block::None;
}

std::string Clock(int64_t seconds)
{
    seconds = std::max<int64_t>(0, seconds);
    // 307 gives 05:07 and 3723 gives 1:02:03.
    return seconds < 3600 ? Base::Format("{0:00}:{1:00}", seconds / 60, seconds % 60)
                          : Base::Format("{0}:{1:00}:{2:00}", seconds / 3600, seconds / 60 % 60, seconds % 60);
}

std::optional<Base::DateTime> NextSlot(const TalvorCalendarSlot& slot, Base::DateTime wallNow)
{
    // Day 7 is today's weekday again, needed once today's slot has passed: a Monday slot at 10:00,
    // asked for on Monday at 10:00 or later, gives next Monday.
    for (int32_t ahead = 0; ahead <= 7; ahead++) {
        const Base::DateTime day = wallNow.Date().AddDays(ahead);
        if (int32_t(day.DayOfWeek()) == slot.Weekday && day.AddMinutes(slot.Minute) > wallNow)
            return day.AddMinutes(slot.Minute);
    }
    return std::nullopt;
}

}
