#pragma once

#include "Protocol/Game/Core/FeatureWire.h"

namespace Zelk::Protocol::Game {

namespace XingHunUpdateResult {
enum : uint16_t { Success = 1, Closed, DataError, MaxLevel };
}

namespace AuguryShopResult {
enum : uint16_t { Short = 1, BagFull, Success, ScoreSet };
}

/// What the buttons of the augury window ask for.
namespace AuguryOp {
enum : uint16_t { SellAll = 1, AuguryAll, Compose, PickAll, PickOne, SellOne };
}

/// A cell of one of the star souls' panels.
struct XingHunPos {
    int32_t X = 0, Y = 0;

    bool operator==(const XingHunPos&) const = default;
};

namespace XingHunMessages {

constexpr uint16_t N = NoPara;
// A sale and the answer to an augury of the third sky have the same number and first parameter: only their sizes differ.
constexpr uint16_t SoldTag = 2;
constexpr size_t SoldSize = 12, AugurySize = 4;

std::optional<XingHunPos> ParsePos(std::string_view data);
std::string Pos(int32_t x, int32_t y);
constexpr uint32_t ShopId(uint16_t p2, uint16_t p3) { return FeatureWire::Join(p2, p3); }

SPackMessage AuguryReturn(int32_t level, int32_t score);
SPackMessage Sold(int32_t x, int32_t y, int32_t money);
SPackMessage AuguryNum(int32_t num);
SPackMessage UpdateLevelResult(uint16_t code);
SPackMessage ShopResult(uint16_t code, uint32_t a = 0, uint32_t b = 0);    // a purchase: cost and score; ScoreSet: the score

}

}
