/*
 * Declares the records and codes for the season card, its rank lists and the pass, with the
 * functions that pack and unpack them. A request leaves through an Add function and its argument
 * comes back as a ClaimRequest or RankingRequest. The answer is a TalvorSeasonInfo, TalvorRankPage
 * or TalvorPlatInfo, sent by the builders and read by the Parse functions. The enum values are
 * part of the protocol, so existing numbers have to stay put.
 */
#pragma once

#include "Protocol/Game/Core/FeatureWire.h"

namespace Zelk::Protocol::Game {

namespace TalvorSeasonOp {
// The namespaces keep equal names apart: Plat is 3 here but 2 in TalvorCardPath. As plain enums
// the values still convert to the uint16_t parameters without a cast.
enum : uint16_t { Info = 1, Claim, Plat, Ranking };
}
namespace TalvorSeasonResult {
// Counted from Ok = 0, so a new result belongs at the end; one put in the middle would renumber
// those after it.
enum : uint16_t { Ok, Unavailable, NoSeason, ClaimOver, NotReached, NoReward, AlreadyClaimed, NoPlat, Busy, BadList };
}
namespace TalvorSeasonState {
// Waiting is 0, the same value a fresh TalvorSeasonInfo has in State.
enum : uint8_t { Waiting, Open, Closing, Ended };
}
namespace TalvorCardPath {
enum : uint8_t { Free = 1, Plat };
}
namespace TalvorSeasonList {
enum : uint8_t { Battlefield = 1, Arena, Corps, Profession };
}
namespace TalvorSeasonProgressKind {
enum : uint16_t { Xp = 1, State, EndReward };
}

/// A place on the season card where there is something to claim.
struct TalvorCardEntry {
    uint8_t Tier = 0, Path = 0;
    bool Showcase = false;

    void Fields(ArchiveFields& f);
    bool operator==(const TalvorCardEntry&) const = default;
};

struct TalvorSeasonInfo : FeatureRecord<TalvorSeasonInfo> {
    uint16_t SeasonId = 0;    // 0: the server has no season
    uint8_t State = 0;
    bool Test = false;
    int64_t StartUnix = 0, EndUnix = 0, ClaimUntilUnix = 0;
    uint8_t Tiers = 0;
    uint32_t XpPerTier = 0, Xp = 0, TodayXp = 0, DailyCap = 0;
    uint8_t Tier = 0;                             // reached
    // Tier t is bit t - 1: tier 5 claimed is 0x10. Each mask has room for 64 tiers.
    uint64_t FreeClaimed = 0, PlatClaimed = 0;    // bit 0 is tier 1
    bool Plat = false;
    // Sent last behind a one-byte count, so at most 255 entries can be counted.
    std::vector<TalvorCardEntry> Rewards;

    void Fields(ArchiveFields& f);
};

// Sent in the order declared here, with the texts in between the numbers.
struct TalvorRankRow {
    uint16_t Rank = 0;
    uint32_t Id = 0;
    std::string Name;
    uint32_t Score = 0;
    uint8_t Profession = 0;
    std::string Guild;

    void Fields(ArchiveFields& f);
};

struct TalvorRankPage : FeatureRecord<TalvorRankPage> {
    // Fields skips it, so ToArray alone loses it; Ranking and ParseRanking carry it across.
    uint8_t List = 0;    // travels in the message's third parameter
    uint8_t Page = 0;
    uint16_t Total = 0, MyRank = 0;
    uint32_t MyScore = 0;
    int64_t UpdatedUnix = 0;
    std::vector<TalvorRankRow> Rows = {};

    void Fields(ArchiveFields& f);
};

// Has a fixed size, as it holds neither text nor list.
struct TalvorPlatInfo : FeatureRecord<TalvorPlatInfo> {
    bool Has = false, Trial = false;
    uint16_t SeasonId = 0;
    int64_t FromUnix = 0, UntilUnix = 0;
    uint8_t ExpPercent = 0, MoneyPercent = 0, DungeonExtra = 0, DepotTab = 0, TeleportDiscount = 0, RerollsLeft = 0;
    uint16_t Frame = 0, Badge = 0;
    bool CardPlat = false;    // it opens the card's second path

    void Fields(ArchiveFields& f);
};

/// The season card, its rank lists and the pass.
namespace TalvorSeasonMessages {

HPackMessage AddInfo(HPackChainWriter& chain, uint16_t req);
HPackMessage AddClaim(HPackChainWriter& chain, uint16_t req, uint8_t path, uint8_t tier);
HPackMessage AddPlat(HPackChainWriter& chain, uint16_t req);
HPackMessage AddRanking(HPackChainWriter& chain, uint16_t req, uint8_t list, uint8_t page, uint8_t profession);

// Members stand in the order of the request's bytes, since ClaimArg fills them by position;
// RankingRequest does the same.
struct ClaimRequest {
    uint8_t Path = 0, Tier = 0;
    bool operator==(const ClaimRequest&) const = default;
};
struct RankingRequest {
    uint8_t List = 0, Page = 0, Profession = 0;
    bool operator==(const RankingRequest&) const = default;
};
std::optional<ClaimRequest> ClaimArg(const HPackMessage& request);
std::optional<RankingRequest> RankingArg(const HPackMessage& request);

SPackMessage Info(uint16_t result, uint16_t req, uint16_t arg, const TalvorSeasonInfo& info);
SPackMessage Progress(uint16_t kind, uint16_t a, uint16_t b, uint32_t value);
SPackMessage Ranking(uint16_t result, uint16_t req, const TalvorRankPage& page);
SPackMessage Plat(uint16_t result, uint16_t req, const TalvorPlatInfo& plat);
// An answer without a record, for example a refusal; number is the command it answers under.
SPackMessage Bare(uint16_t number, uint16_t result, uint16_t req, uint16_t arg = 0);

// None for another message or one that is too short; a list that ends early throws ArchiveUnderflowException.
std::optional<TalvorSeasonInfo> ParseInfo(const SPackMessage& message);
std::optional<TalvorRankPage> ParseRanking(const SPackMessage& message);
std::optional<TalvorPlatInfo> ParsePlat(const SPackMessage& message);

}

}
