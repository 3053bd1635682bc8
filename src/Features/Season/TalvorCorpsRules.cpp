/*
 * Judges the guild's season goals from the server's last answer: which tiers can be claimed, which
 * board tasks can be taken or delivered, and how full the bars are. The checks return the same
 * result codes as the server's messages, and nothing is changed here.
 */
#include "Features/Season/TalvorCorpsRules.h"

namespace Zelk::Talvor::TalvorCorpsRules {

using namespace Protocol::Game;
using TalvorCorpsSlotState::Delivered;
using TalvorCorpsSlotState::Done;

TalvorTierState TierState(const TalvorCorpsInfo* info, int32_t tier)
{
    if (!info || !Bit(info->Reached, tier))
        return TalvorTierState::Locked;
    // Claimed comes before the contribution, so a claimed tier stays claimed even when the
    // contribution is below the minimum.
    if (Bit(info->MyClaimed, tier))
        return TalvorTierState::Claimed;
    return info->MyContribution < info->MinContribution ? TalvorTierState::TooLittle : TalvorTierState::Claimable;
}

uint16_t CanTake(const TalvorCorpsInfo* info, const TalvorCorpsSlotInfo* slot, uint32_t)
{
    if (!slot)
        return TalvorCorpsResult::BadSlot;
    if (!IsFree(*slot))
        return TalvorCorpsResult::SlotTaken;
    return AtLimit(info) ? TalvorCorpsResult::DailyLimit : TalvorCorpsResult::Ok;
}

uint16_t CanDeliver(const TalvorCorpsSlotInfo* slot, uint32_t me)
{
    if (!slot)
        return TalvorCorpsResult::BadSlot;
    // Ownership comes first: another member's task is NotYours even when it is already delivered.
    if (!IsMine(*slot, me))
        return TalvorCorpsResult::NotYours;
    if (slot->State == Delivered)
        return TalvorCorpsResult::AlreadyDelivered;
    return slot->State == Done ? TalvorCorpsResult::Ok : TalvorCorpsResult::NotDone;
}

Standing Tiers(const TalvorCorpsInfo* info)
{
    Standing standing;
    if (!info)
        return standing;
    // The tiers may come in any order. With 100, 250 and 500 points and only tier 1 reached,
    // Reached is 1 and Next 250. Next stays 0 when all are reached.
    for (const auto& [tier, points] : info->Tiers)
        if (Bit(info->Reached, tier))
            standing.Reached = std::max<int32_t>(standing.Reached, tier);
        else if (standing.Next == 0 || points < standing.Next)
            standing.Next = points;
    return standing;
}

uint32_t Max(const TalvorCorpsInfo* info)
{
    const bool any = info && !info->Tiers.empty();
    // At least 1, because Fill divides by it.
    return std::max(1u, any ? std::ranges::max(info->Tiers, {}, &TalvorCorpsTier::Points).Points : 0);
}

float Fill(const TalvorCorpsInfo* info) { return info ? std::min(float(info->Points) / float(Max(info)), 1.0f) : 0; }

float Fill(const TalvorCorpsSlotInfo& slot)
{
    // Without a target the bar stays empty, whatever the state.
    if (slot.Target == 0)
        return 0;
    // From Done on the bar is full regardless of Progress; before that, 45 of 60 gives 0.75.
    return slot.State >= Done ? 1 : std::min(float(slot.Progress) / float(slot.Target), 1.0f);
}

TalvorTaskInfo AsTask(const TalvorCorpsSlotInfo& slot)
{
    // Every state other than Done and Delivered is shown as in progress, a free slot included.
    const uint8_t state = slot.State == Done        ? TalvorTaskState::Claimable
                          : slot.State == Delivered ? TalvorTaskState::Claimed
                                                    : TalvorTaskState::InProgress;
    return {slot.Task, TalvorTaskPeriod::Daily, slot.Event, slot.Arg, slot.Target, slot.Progress, state};
}

}
