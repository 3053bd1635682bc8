/*
 * Checks a purchase request against the mall table and works out how many pieces a balance can pay
 * for.
 */
#include "GameData/Items/MallRules.h"

#include "GameData/Items/MallTable.h"

namespace Zelk::GameData::Items::MallRules {

namespace {

constexpr int32_t NoIndex = -2;    // a request that names no row; it gets as far as the check of its price

}

MallCheck Check(const MallTable& table, const MallBuyRequest& request, bool strictCoin)
{
    // The order of the checks decides which code a request with several errors gets, so moving one
    // changes the answers.
    if (request.Coin < int32_t(MallCoin::TongBao) || request.Coin > int32_t(MallCoin::FreeMoney))
        return {CodeBadCoin};

    const MallRow* row = table.GetRow(request.GoodsIndex);
    const bool countFits = request.Count >= 1 && request.Count <= MaxCount;
    // A request with index -2 passes here without a row: with no price it gets CodeNoPrice below,
    // otherwise CodeInvalid.
    if (request.GoodsId >= 1 && (!countFits || (!row && request.GoodsIndex != NoIndex)))
        return {CodeInvalid};
    if (request.Money <= 0)
        return {CodeNoPrice};
    if (request.GoodsId < 1 || !row)
        return {CodeInvalid};

    const auto coin = MallCoin(request.Coin);
    // Money is positive by now, so a row whose price is still -1 can't match.
    if (row->ItemId != request.GoodsId || request.Money != row->PriceFor(coin))
        return {CodeInvalid, row};
    if (strictCoin && !row->Allows(coin))
        return {CodeCoinMismatch, row};
    return {0, row, request.Money};
}

int32_t AffordableCount(int32_t unitPrice, int32_t count, int64_t balance)
{
    if (unitPrice < 1 || count < 1 || balance < unitPrice)
        return 0;
    // A balance of 100 at 30 apiece pays for 3 of 5. The result never exceeds count, so it fits 32
    // bits.
    return int32_t(std::min<int64_t>(count, balance / unitPrice));
}

}
