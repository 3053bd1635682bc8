/*
 * Declares the repair request with its three modes, and the wear update and result that answer
 * from the server's side. A value of -1 in a parsed request means that the field doesn't apply.
 */
#pragma once

#include "Protocol/Game/Core/FeatureWire.h"

namespace Zelk::Protocol::Game {

// All must stay last: Parse rejects whatever lies above it.
enum class RepairMode : uint16_t { One, Body, All };

struct RepairItemRequest {
    int32_t Panel = -1;
    RepairMode Mode = RepairMode::One;
    // Set by Parse in mode One, otherwise -1.
    int32_t Erid = -1;

    static HPackMessage Add(HPackChainWriter& w, RepairMode mode, int32_t panel, uint32_t erid);
    static std::optional<RepairItemRequest> Parse(const HPackMessage& m);
};

namespace RepairMessages {

constexpr uint16_t N = NoPara;
// Five values of four bytes each.
constexpr size_t ItemWearSize = 20;

struct ItemWear {
    int32_t Panel = 0, X = 0, Y = 0;
    uint32_t PlayerCrid = 0, ExcelOrErid = 0;
    // UpdateItemWear puts 3 in Fourth.
    int32_t Wear = 0, Fourth = 0;
    float RepairIntensity = 0;
};
SPackMessage UpdateItemWear(int32_t panel, int32_t x, int32_t y, uint32_t playerCrid, uint32_t excelOrErid, int32_t wear,
                            float repairIntensity);
std::optional<ItemWear> ReadItemWear(const SPackMessage& m);
SPackMessage RepairItemReturn(int32_t result);
bool IsReported(int32_t result);    // a server keeps the others to itself

}

}
