#pragma once

#include "Features/Trade/ZelkDepot.h"
#include "UI/Kit/ZelkLegacyWindow.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::UI {

class ZelkItemCell;

/// The legacy depot window. It has the current tab and the right clicks also while the second generation draws the depot.
class ZelkDepotUi : public ZelkLegacyWindow {
public:
    static inline Ref<ZelkDepotUi> Instance;
    static inline Base::Event<const Items::ItemPtr&> DepotItemUsed;    // taken out by a right click

    ZelkDepotUi();
    static Ref<ZelkDepotUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client, const Ref<ZelkBagUi>& bag);
    static Economy::ZelkDepot* Depot();

    int32_t TabIndex = 0, ShownItems = 0;
    std::function<void()> SkinBagHidden;

    void SetTab(int32_t tab);
    void Rebind();
    void CloseWindow() override;
    void ShowWin(bool on) override;
    void TakeOffSkin() override;
    void BagHidden();
    std::string MoneyText() const;
    void AskAmount(bool deposit);
    void SubmitAmount();
    bool MoveMoney(bool deposit, int32_t amount);
    bool Takes(const ZelkItemCell& cell) const;
    bool HandleUse(const ZelkItemCell& cell);
    void SortCurrentTab();
    void Redraw();
    void Update() override;

private:
    void BuildWin();
    void AskForRow();
    void BuildGrid();
    void OnOpened(int32_t tabs);

    Ref<ZelkBagUi> _bag;
    ZelkW5Follower<Economy::ZelkDepot> _depot;
    std::vector<std::pair<Ref<ZelkItemCell>, Ref<Image>>> _cells;    // each with what darkens it while locked
    std::array<Ref<Label>, 3> _money;
    Ref<Box> _amountBox;
    Ref<InputField> _amount;
    bool _amountDeposit = false;
};

}
