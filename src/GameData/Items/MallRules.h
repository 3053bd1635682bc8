#pragma once

#include <cstdint>

namespace Zelk::GameData::Items {

struct MallRow;
class MallTable;

struct MallBuyRequest {
    int32_t Tab = 0;           // from which it is bought
    int32_t Count = 0;
    int32_t Coin = 0;          // MallCoin
    int32_t Money = 0;         // the price of a piece that the buyer expects
    int32_t GoodsId = 0;       // the item
    int32_t GoodsIndex = 0;    // its row in the table
};

struct MallCheck {
    int32_t Code = 0;              // 0: passed
    const MallRow* Row = nullptr;
    int32_t UnitPrice = 0;

    bool Ok() const { return Code == 0; }
};

/// What is checked before a purchase is sent.
namespace MallRules {

constexpr int32_t MaxCount = 100;    // in one purchase

constexpr int32_t CodeInvalid = 2;
constexpr int32_t CodeNoPrice = 6548;
constexpr int32_t CodeCoinMismatch = 9001;    // not sold for that currency
constexpr int32_t CodeBadCoin = 9002;

MallCheck Check(const MallTable& table, const MallBuyRequest& request, bool strictCoin);
int32_t AffordableCount(int32_t unitPrice, int32_t count, int64_t balance);

}

}
