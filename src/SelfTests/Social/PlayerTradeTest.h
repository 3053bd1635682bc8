#pragma once

#include "SelfTests/Social/ZelkTradeAutoTest.h"

namespace Zelk::Economy {
class ZelkTrade;
}
namespace Zelk::UI {
class ZelkTradeUi;
}

namespace Zelk::SelfTests {

/// A trades with B in his window: potions against a sword, with every rule of a trade (-zelkTradeQa), or stacks of potions that
/// two lasting accounts want evened out (-zelkTradeFixPot 3:2+2).
class PlayerTradeTest final : public ZelkTradeAutoTest {
    Routine Play() override;
    Routine Basic();
    Routine OpenTrade(std::string what, std::string shot = {});
    void Offer(const ItemPtr& item);    // A's, by a click in the bag
    Routine Agree(std::string what);    // both lock, and both confirm
    static std::vector<ItemPtr> StacksOf(std::vector<ItemPtr> bag, int32_t excelId);

    // ---- PlayerTradeTest.Fix.cpp
    Routine FixPotions(std::string spec);

    // ---- PlayerTradeTest.Qa.cpp
    Routine TradeQa();
    Routine RefuseInShop();
    Routine ClipMoney();
    Routine CheckLocked();
    Routine UnlockAfterConfirm();
    Routine ConfirmAlone();
    Routine CloseByEscape();
    Routine TradeBack();

    Economy::ZelkTrade& A() const;
    Economy::ZelkTrade& B() const;
    UI::ZelkTradeUi& Window() const;

    ItemPtr _goods, _gift;    // A's and B's
    uint32_t _goodsErid = 0, _giftErid = 0;
    int64_t _freeA = 0, _freeB = 0;
    int32_t _gold = 0;    // that changes hands
};

}
