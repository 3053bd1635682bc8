#pragma once

#include "Protocol/Game/Season/TalvorCorpsMessages.h"
#include "Protocol/Game/Season/TalvorTaskMessages.h"

namespace Zelk::Talvor {

using Protocol::Game::TalvorCorpsInfo;
using Protocol::Game::TalvorCorpsSlotInfo;

enum class TalvorTierState : int32_t { Locked, Claimable, TooLittle, Claimed };    // TooLittle: the member's contribution

/// What follows from the state of a guild's goal.
namespace TalvorCorpsRules {

TalvorTierState TierState(const TalvorCorpsInfo* info, int32_t tier);
constexpr bool Bit(uint32_t mask, int32_t k) { return k >= 1 && k <= 8 && (mask >> (k - 1) & 1); }

// The TalvorCorpsResult that the server would give.
uint16_t CanTake(const TalvorCorpsInfo* info, const TalvorCorpsSlotInfo* slot, uint32_t me);
uint16_t CanDeliver(const TalvorCorpsSlotInfo* slot, uint32_t me);
constexpr bool IsMine(const TalvorCorpsSlotInfo& slot, uint32_t me) { return slot.TakenBy != 0 && slot.TakenBy == me; }
constexpr bool IsFree(const TalvorCorpsSlotInfo& slot) { return slot.State == 0 && slot.TakenBy == 0; }
constexpr bool AtLimit(const TalvorCorpsInfo* info)
{
    return info && info->PerMember != 0 && info->MyTakenToday >= info->PerMember;
}

struct Standing {
    int32_t Reached = 0;    // the highest tier
    uint32_t Next = 0;      // points of the nearest one ahead; 0: there is none
    bool operator==(const Standing&) const = default;
};
Standing Tiers(const TalvorCorpsInfo* info);
uint32_t Max(const TalvorCorpsInfo* info);    // points of the last tier; at least 1
float Fill(const TalvorCorpsInfo* info);
float Fill(const TalvorCorpsSlotInfo& slot);

constexpr bool CanManageBoard(int32_t rank) { return rank == 0 || rank == 1; }

Protocol::Game::TalvorTaskInfo AsTask(const TalvorCorpsSlotInfo& slot);    // to be named and drawn as tasks are

}

}
