#pragma once

#include "Protocol/Game/Season/TalvorSeasonMessages.h"

namespace Zelk::Talvor {

using Protocol::Game::TalvorPlatInfo;
using Protocol::Game::TalvorRankPage;
using Protocol::Game::TalvorSeasonInfo;
namespace TalvorCardPath = Protocol::Game::TalvorCardPath;

enum class TalvorSeasonPhase { Unknown, None, Waiting, Open, Closing, ClaimWindow, Over };
enum class TalvorCardTierState { None, Locked, Claimable, Claimed, Expired, PlatLocked };

/// What a season card says at a moment, given in Unix seconds. The card may be null.
namespace TalvorSeasonRules {

using Card = const TalvorSeasonInfo*;
using Place = Protocol::Game::TalvorSeasonMessages::ClaimRequest;

constexpr int32_t RowsPerPage = 20, MaxPages = 5;

inline bool Known(Card s) { return s && s->SeasonId != 0; }
TalvorSeasonPhase PhaseOf(Card s, int64_t now);
int64_t Boundary(Card s);    // when its state will end; 0: not known
int64_t SecondsLeft(Card s, int64_t now);
bool CanClaimNow(Card s, int64_t now);

/// `cardPlat`: whether the pass opens the second path; none: as the card says.
TalvorCardTierState TierState(Card s, int32_t tier, int64_t now, uint8_t path = TalvorCardPath::Free,
                              std::optional<bool> cardPlat = {});
std::vector<uint8_t> Claimable(Card s, int64_t now);                                              // on the free path
std::vector<Place> ClaimableAll(Card s, int64_t now, bool plat, std::optional<bool> cardPlat);    // by tier, then path
int32_t CountClaimable(Card s, int64_t now, uint8_t path, std::optional<bool> cardPlat = {});     // cheap enough for every frame

bool HasReward(Card s, int32_t tier, uint8_t path);
bool IsShowcase(Card s, int32_t tier, uint8_t path);
int32_t Reward(Card s);
int32_t RewardPlat(Card s);
int32_t ClaimedCount(Card s);
int32_t ClaimedPlat(Card s);
constexpr bool Bit(uint64_t mask, int32_t tier) { return tier >= 1 && tier <= 64 && (mask >> (tier - 1) & 1); }

struct TierXp {
    uint32_t Inside = 0, PerTier = 0;
    bool operator==(const TierXp&) const = default;
};
bool Full(Card s);
TierXp InTier(Card s);
float Fill(Card s);
float DayFill(Card s);
bool CapReached(Card s);

int32_t Pages(const TalvorRankPage* page);

}

}
