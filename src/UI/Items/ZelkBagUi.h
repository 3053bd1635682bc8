/*
 * Keeps the state shared by two windows: their cells, the money labels, one tooltip box and one
 * _dirty flag. The public calls change which window is open or whose tip is shown, while cell
 * contents are redrawn from Update once _dirty is set. Either window may be null, so the open
 * checks test the pointer first.
 */
#pragma once

#include "Features/Items/ZelkItem.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::Items {
class ZelkInventory;
}

namespace Zelk::UI {

class ZelkItemCell;

/// The legacy windows of the bag and of the equipment, and the tooltip that other windows borrow. Whether the two are open is
/// decided here, also when windows of the second generation draw them.
class ZelkBagUi : public Engine::Component {
public:
    static constexpr const char* W = "ZelkUI/Win/";
    static constexpr float Cell = 45;
    static const std::array<std::pair<const char*, int32_t>, 20> EquipSlots;    // controls and their positions

    // ---- ZelkBagUi.Layout.cpp
    static Ref<ZelkBagUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client);
    static Ref<ZelkUiWindow> Place(const Ref<Box>& parent, std::string_view layout, float anchorX, float anchorY, float x,
                                   float y);
    static Ref<Label> Money(const Ref<ZelkUiWindow>& window, std::string_view control);

    Ref<ZelkUiWindow> Bag, Equip;
    Ref<Box> CanvasRoot;
    std::function<std::vector<Ref<Box>>()> SkinHitPanels;    // of the windows that draw them instead

    // The node's active state is the only record of being open, so there is no flag to keep in
    // step; a window that was not built counts as closed.
    bool BagOpen() const { return Bag && Bag->MyNode().Active(); }
    bool EquipOpen() const { return Equip && Equip->MyNode().Active(); }
    void ToggleBag() { BagOpen() ? HideBag() : OpenBag(); }
    void ToggleEquip();
    void OpenBag();    // one that is open stays as it is
    void HideBag();
    void CloseAll();
    std::vector<Ref<Box>> HitPanels() const;
    void PressSort();
    void WarehouseButton();

    int32_t BagCellCount() const { return int32_t(_bagCells.size()); }
    int32_t EquipCellCount() const { return int32_t(_equipCells.size()); }
    int32_t LockedCellCount() const;
    Ref<ZelkItemCell> FindCell(int32_t panel, int32_t x, int32_t y) const;
    void Redraw();
    void FillCharacterRows();
    std::string EquipNameText() const;
    static std::string ProfessionText(int32_t profession);

    static std::array<int64_t, 3> Split(int64_t copper);    // gold, silver, copper
    static std::array<std::string, 3> MoneyTexts(int64_t gold, int64_t silver, int64_t copper);
    static void SetMoney(const Ref<Label>& gold, const Ref<Label>& silver, const Ref<Label>& copper, int64_t g, int64_t s,
                         int64_t c);
    std::string MoneyText(bool free) const;

    // A cell's tip is redrawn when the inventory changes and ends with HideTip for that same cell.
    // One from ShowItemTip isn't redrawn and ends with HideItemTip for the same owner.
    void ShowTip(const Ref<ZelkItemCell>& cell);
    void ShowSlotTip(const Ref<ZelkItemCell>& cell);
    void HideTip(const Ref<ZelkItemCell>& cell);
    void ShowItemTip(const Items::ItemPtr& item, const Ref<Box>& anchor, const Ref<Engine::Component>& owner, bool extraLines,
                     const Markup& tail);
    void HideItemTip(const Ref<Engine::Component>& owner);
    static std::vector<Markup> WhipLines(const Items::ItemPtr& item);

    void Update() override;

private:
    void BuildBag();
    void BuildEquip();
    void BuildTip();
    void Hook();
    void ReadKeys();
    void Row(std::string_view control, const std::string& text, float size, Align align);
    void Tip(const Items::ItemPtr& item, const Ref<Box>& anchor, bool extraLines, const Markup& tail);
    void ShowTipBox(const Markup& text, const Box& anchor);
    void HideTips();

    Ref<ZelkGameClient> _client;
    std::vector<Ref<ZelkItemCell>> _bagCells, _equipCells;
    std::array<Ref<Label>, 3> _free, _bound;    // gold, silver, copper
    Ref<Box> _tip;
    Ref<Label> _tipText;
    // The cell whose item or slot name is shown; empty while the tip belongs to another window.
    Ref<ZelkItemCell> _tipFor;
    // May outlast its tip when a cell's tip takes over, so it counts only while _tipFor is empty.
    Ref<Engine::Component> _tipOwner;
    Ref<Items::ZelkInventory> _inv;
    // Its callback captures this, so it is held here and must not outlive the component.
    Base::Subscription _changes;
    // Starts true, so that the first window opened is drawn without waiting for an inventory
    // change.
    bool _dirty = true;
};

}
