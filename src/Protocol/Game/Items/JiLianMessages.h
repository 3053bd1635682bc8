#pragma once

#include "Protocol/Game/Core/FeatureWire.h"

namespace Zelk::Protocol::Game {

/// Awakening and refining of cimelia. They travel as operations of hired pets.
namespace JiLianOp {
enum : uint16_t { Compose = 9, RandEffect = 15, BeginSuck = 20, GetMatchingInfo = 21 };
}

namespace JiLianError {
enum : uint16_t { None = 0, DisInPlayerDeath = 9 };
}

struct JiLianRequest {
    static constexpr uint16_t N = NoPara;

    uint16_t Op = 0, Para2 = 0, Para3 = 0;
    std::string Data = {};

    static HPackMessage AddBeginSuck(HPackChainWriter& w, int32_t x);
    static HPackMessage AddRandEffect(HPackChainWriter& w, uint32_t erid, bool super);
    static HPackMessage AddCompose(HPackChainWriter& w, uint32_t main, uint32_t ass);
    static std::string U32(uint32_t v);
    static std::optional<JiLianRequest> Parse(const HPackMessage& m);

    // False, and zeros, unless the payload has exactly that size.
    bool TryD0(uint32_t& v) const;
    bool TryCompose(uint32_t& main, uint32_t& ass) const;
};

namespace JiLianMessages {

struct Reply {
    uint16_t Op = 0, Success = 0, Error = 0;
    std::optional<uint32_t> Erid = {};

    bool Ok() const { return Success == 1 && Error == JiLianError::None; }
    bool operator==(const Reply&) const = default;
};

/// How far the main piece has come after a refining.
struct Refined : FeatureRecord<Refined> {
    static constexpr size_t Size = 32;

    uint32_t Erid = 0;
    int32_t Successes = 0, Total = 0, Matches = 0;
    std::array<uint16_t, 8> EffectMatches = {};

    void Fields(ArchiveFields& f);
};

SPackMessage Return(uint16_t op, uint16_t success, uint16_t error, std::string data = {});
SPackMessage RandEffectDone(uint32_t erid);
Reply Read(const SPackMessage& m);

}

}
