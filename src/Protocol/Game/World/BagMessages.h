#pragma once

#include "Protocol/Game/Core/HPackChain.h"
#include "Protocol/Game/Core/SPackMessage.h"

#include <array>
#include <optional>

namespace Zelk::Protocol::Game {

/// The bags of a character and what makes them larger.
namespace BagLimits {

constexpr std::array<int32_t, 4> Panels = {1, 23, 24, 25};
constexpr std::array<int32_t, 4> Totals = {80, 0, 0, 80};    // slots, by bag
constexpr int32_t Width = 8;
constexpr int32_t FirstEnterSlots = 24;
constexpr uint32_t FuncBag2 = 440010, FuncBag3 = 440013, FuncBag4 = 440015, FuncBag5 = 440017, FuncMiningTicket = 440012;
constexpr std::array<uint32_t, 2> ExpandItems = {610827, 610287};
constexpr float SortTokenSpeedMs = 45, SortTokenMax = 150;

int32_t Index(int32_t panel);    // -1 for no bag
bool IsPackage(int32_t panel);

}

struct SortTrimPanelRequest {
    int32_t Panel = 0;

    static std::optional<SortTrimPanelRequest> Parse(const HPackMessage& m);
};

namespace BagMessages {

SPackMessage ChangeBackNum(uint8_t b1, uint8_t b2, uint8_t b3, uint8_t b4);    // the open slots of each bag
SPackMessage FunctionalItem(int32_t excelId, uint32_t count, int64_t begin, int64_t end);

}

}
