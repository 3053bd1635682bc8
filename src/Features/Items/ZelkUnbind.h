/*
 * Declares the module that frees bound items: its row of cells, the price tables and the events
 * for its window. The window should call Opening when it appears and Closed when it goes, since
 * these ask the server to give back items left in the cells.
 */
#pragma once

#include "Features/Items/ZelkWorkPanel.h"

namespace Zelk::Items {

/// An NPC frees bound items for mall points, so that they can be traded again.
class ZelkUnbind : public Systems::ZelkModule {
public:
    explicit ZelkUnbind(Systems::ZelkLink& link);

    // QLevels covers upgrade levels 0 to 20 and JLevels seal levels 0 to 5.
    static constexpr int32_t Panel = 107, Slots = 6, QLevels = 21, JLevels = 6, NoP2PTradeFlag = 8;
    static constexpr uint16_t CloseDlgId = 36;
    static constexpr int32_t ResultSuccess = 0, ResultUnknown = 1, ResultHasStone = 2, ResultCannot = 3, ResultNoMoney = 4;
    static constexpr uint32_t IntroText = 93507, SuccessText = 93508, HasStoneText = 93506, NoMoneyText = 93509,
                              AlreadyFreeText = 93510, CannotText = 93512, OtherText = 94074, BagFullText = 2904;
    using Prices = std::vector<int32_t>;

    Economy::ZelkEcoItems& Items;
    // Can be replaced by another source of the balance. If empty, Unbind treats the balance as
    // unknown.
    std::function<int64_t()> Points = &ZelkWorkPanel::MallPoints;
    Base::Event<> WindowRequested, ParamsChanged;
    Base::Event<int32_t> Result;

    static bool CanBeUnbound(int32_t excelId);
    // Tests a single bit: a DealType of 12 (8 + 4) is bound, 4 is not.
    static bool IsBound(const ItemPtr& item) { return item && (item->DealType & NoP2PTradeFlag); }
    static int32_t SealLevel(const ItemPtr& item);
    static int32_t Pick(const Prices& table, int32_t level);    // the last price for a level that it lacks
    static uint32_t ResultTextId(int32_t code);

    ItemPtr At(int32_t cell) const { return _cells.At(cell); }
    const Prices& Q() const;    // by upgrade level
    const Prices& J() const;    // by seal level
    int64_t Cost() const;

    bool CheckPut(const ItemPtr& item);
    bool Put(const ItemPtr& item, int32_t cell);    // -1: the first empty cell
    bool Unbind();
    void Opening();
    void ToBag();
    void Closed(bool closeButton);
    void Ball(uint32_t textId) const;

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override { _serverPrices.reset(); }

private:
    struct PriceTables {
        Prices ByUpgrade, BySeal;
    };
    const PriceTables& PricesInUse() const;
    void OnPrices(std::string_view data);

    // Built from Items in the constructor, so it must stay declared after it.
    const ZelkWorkPanel _cells;
    // Empty until OnPrices has accepted a message; PricesInUse then prefers it to the
    // configuration.
    std::optional<PriceTables> _serverPrices;
    bool _firstOpen = true;
};

}
