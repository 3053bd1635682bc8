#pragma once

#include "Base/DateTime.h"
#include "Protocol/Game/Season/TalvorMessages.h"

/// What the windows of the event queue agree on. The server has the last word.
namespace Zelk::Talvor::TalvorRules {

enum class Ticket : int32_t { None, Item, Money, NoMoney };    // how the entry is paid
enum class Block : int32_t { None, Locked, LevelHigh, Closed, Later, Cooldown, OtherQueue, NoMoney, Pending };

constexpr int32_t DeclineWindowMinutes = 30, DeclinePenaltyMinutes = 5;

Ticket TicketPlan(const Protocol::Game::TalvorActivityInfo* activity, int32_t ticketsInBag,
                  int64_t money);    // money < 0: unknown
constexpr bool DeclineWouldPenalise(int32_t recentDeclines) { return recentDeclines > 0; }
Block JoinBlock(const Protocol::Game::TalvorActivityInfo* activity, int32_t level, const Protocol::Game::TalvorQueueInfo* queue,
                int64_t cooldownLeft, Ticket ticket, bool pending);    // level < 1: unknown

std::string Clock(int64_t seconds);    // "05:07", "1:02:03"
std::optional<Base::DateTime> NextSlot(const Protocol::Game::TalvorCalendarSlot& slot, Base::DateTime wallNow);

}
