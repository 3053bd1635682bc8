/*
 * Defines the operation and error numbers of the soul pearl, the request that carries an
 * operation, and the reply with its error. Requests keep their payload raw until TryX is called.
 */
#pragma once

#include "Protocol/Game/Core/FeatureWire.h"

namespace Zelk::Protocol::Game {

/// The soul pearl rouses soul equipment over time, upgrades it and composes soul stones.
namespace SoulPearlOp {
// The numbers travel in messages and follow from the order, from StartRouse as 0 to
// EquipUpdateFail as 10. A name inserted in the middle shifts those after it.
enum : uint16_t {
    StartRouse,
    FinishRouse,
    StopRouse,
    RefreshRouseTime,
    GiveSoulEquip,
    EquipUpdate,
    EquipUpdateSucceed,
    StoneCompose,
    StoneComposeSucceed,
    StoneComposeFail,
    EquipUpdateFail
};
}

namespace SoulPearlError {
// 0 is PlayerDeath, so a zero error doesn't mean success.
enum : uint16_t {
    PlayerDeath,
    TimerErr,
    CreateItemErr,
    UpdateNoMain,
    UpdateNoPatch,
    UpdateMax,
    NoMoney,
    UpdateFail,
    ComposeItemErr,
    // A second name for 8, so the two can't be told apart in a reply.
    ComposeNotFound = ComposeItemErr
};
}

struct SoulPearlRequest {
    static constexpr uint16_t N = NoPara;

    uint16_t Op = 0, Para2 = 0, Para3 = 0;
    std::string Data = {};

    static HPackMessage AddRouse(HPackChainWriter& w, uint16_t op, int32_t x);
    static HPackMessage AddOp(HPackChainWriter& w, uint16_t op);
    static std::optional<SoulPearlRequest> Parse(const HPackMessage& m);
    bool TryX(int32_t& x) const;
};

namespace SoulPearlMessages {

struct Reply {
    uint16_t Op = 0, Para2 = 0, Error = 0;
};

SPackMessage Return(uint16_t op, uint16_t error);
SPackMessage SoulEquipNum(uint8_t n);
inline Reply Read(const SPackMessage& m) { return {m.Para1, m.Para2, m.Para3}; }

}

}
