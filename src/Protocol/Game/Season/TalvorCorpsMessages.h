#pragma once

#include "Protocol/Game/Core/FeatureWire.h"

namespace Zelk::Protocol::Game {

namespace TalvorCorpsOp {
enum : uint16_t { Info = 1, Take, Deliver, ClaimTier, Refresh };
}
namespace TalvorCorpsResult {
enum : uint16_t {
    Ok,
    Unavailable,
    NoCorps,
    BadSlot,
    SlotTaken,
    DailyLimit,
    NotYours,
    NotDone,
    AlreadyDelivered,
    TierNotReached,
    TooLittle,
    AlreadyClaimed,
    NoRight,
    RefreshUsed,
    Busy,
};
}
namespace TalvorCorpsSlotState {
enum : uint8_t { Free, Taken, Done, Delivered };
}
namespace TalvorCorpsProgressKind {
enum : uint16_t { Slot = 1, Goal, TierReached };
}

/// A task on the guild's board, for one member to take.
struct TalvorCorpsSlotInfo {
    uint8_t Slot = 0;
    uint16_t Task = 0;
    uint8_t Event = 0;
    uint16_t Arg = 0;
    uint32_t Target = 0, Progress = 0;
    uint32_t TakenBy = 0;    // a role
    uint8_t State = 0;

    void Fields(ArchiveFields& f) { f(Slot, Task, Event, Arg, Target, Progress, TakenBy, State); }
    bool operator==(const TalvorCorpsSlotInfo&) const = default;
};

struct TalvorCorpsTier {
    uint8_t Tier = 0;
    uint32_t Points = 0;    // that reach it

    void Fields(ArchiveFields& f) { f(Tier, Points); }
    bool operator==(const TalvorCorpsTier&) const = default;
};

struct TalvorCorpsContributor {
    uint32_t Role = 0, Points = 0;
    std::string Name;

    void Fields(ArchiveFields& f);
    bool operator==(const TalvorCorpsContributor&) const = default;
};

struct TalvorCorpsInfo : FeatureRecord<TalvorCorpsInfo> {
    int64_t ServerNowUnix = 0;
    uint32_t CorpsId = 0, WeekKey = 0, DayKey = 0;
    int64_t WeekEndUnix = 0, DayEndUnix = 0;
    uint32_t Points = 0;    // of the guild, this week
    uint8_t Reached = 0;    // tiers: bit 0 is the first
    uint32_t MyContribution = 0;
    uint8_t MyClaimed = 0;           // the tiers whose reward was taken
    uint16_t MinContribution = 0;    // that lets a member claim
    uint8_t MyTakenToday = 0;
    uint8_t PerMember = 0;    // slots a day; 0: any number
    bool CanRefresh = false;
    std::vector<TalvorCorpsTier> Tiers;
    std::vector<TalvorCorpsSlotInfo> Board;
    std::vector<TalvorCorpsContributor> Top;

    void Fields(ArchiveFields& f);
};

/// The guild's goal of the week, and its board of the day.
namespace TalvorCorpsMessages {

HPackMessage AddInfo(HPackChainWriter& chain, uint16_t req);
HPackMessage Add(HPackChainWriter& chain, uint16_t op, uint16_t req, uint8_t arg);    // a slot or a tier
HPackMessage AddRefresh(HPackChainWriter& chain, uint16_t req);
std::optional<uint8_t> Arg(const HPackMessage& request);

SPackMessage Info(uint16_t result, uint16_t req, uint16_t arg, const TalvorCorpsInfo& info);
SPackMessage Bare(uint16_t result, uint16_t req, uint16_t arg);
SPackMessage Progress(uint16_t kind, uint16_t a, uint16_t b, uint32_t value);

/// None for another message or one that is much too short; one that ends early throws ArchiveUnderflowException.
std::optional<TalvorCorpsInfo> ParseInfo(const SPackMessage& message);

}

}
