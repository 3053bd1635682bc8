#pragma once

#include "Features/Trade/ZelkDepot.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Refresh.h"

namespace Zelk::UI {

class ZelkItemCell;
class ZelkW5MoneyInput;
class ZelkW5MoneyRow;

/// Draws the depot and its dialogs in place of the two legacy windows, which go on deciding when they are open. The password
/// entry serves the player's lock too.
class ZelkW5DepotUi final : public ZelkW5Feature<ZelkW5DepotUi> {
public:
    enum class Dlg { None, Money, Set, Change, Entry };
    /// By tab: the item that opens it, and its price in points.
    static constexpr std::array<std::pair<int32_t, int32_t>, 6> WarehousePage = {
        {{0, 0}, {610836, 30000}, {610837, 60000}, {610838, 90000}, {610839, 120000}, {610840, 150000}}};

    ZelkW5DepotUi();
    static bool Ready(const ZelkGameUi& ui);
    static int32_t RowsFor(int32_t slots) { return slots < 1 ? 5 : std::min((slots + 7) / 8, 10); }
    static float HeightFor(int32_t rows);
    void Build() override;
    void Update() override;

    Ref<ZelkW5Window> Win;
    std::vector<Ref<ZelkItemCell>> Cells;
    std::vector<Ref<ZelkW5Button>> RowButtons;    // deposit, withdraw, sort, expand, lock
    int32_t Rows = -1, ModuleCalls = 0, GuideReshows = 0;
    std::string LastCall;
    float OpenedAt = -1;

    bool Open() const;
    int32_t Tab() const;
    bool MenuShown() const;
    bool GuideTipShown() const;
    std::string MoneyView() const;
    std::string MoneyTipText() const;
    std::vector<Ref<Box>> HitPanels() const;
    void Show(bool on);
    void Redraw();
    void OnTab(int32_t tab);
    void TryOpenWarehouse(int32_t tab);
    void OnExpand();
    void OnLock();
    void OnMenu(bool set);
    void OnSort();

    // ---- The dialogs: ZelkW5DepotUi.Dialogs.cpp
    Dlg Dialog = Dlg::None;
    int32_t LockPinType = 0;    // 1: sets the player's lock, 2: removes it, 3: unlocks

    bool ModalShown() const { return Dialog != Dlg::None; }
    const std::vector<Ref<InputField>>& DialogFields() const { return _dialogs[size_t(Dialog)].Fields; }
    void ShowMoney(bool deposit);
    void ShowSet() { ShowBox(Dlg::Set); }
    void ShowChange() { ShowBox(Dlg::Change); }
    void ShowEntry() { ShowPin(0); }
    void ShowLockPin(int32_t type);
    void CloseOnUnlock();
    void HideAllBoxes() { ShowBox(Dlg::None); }
    void ClickDialogOk();
    void ClickDialogCancel();
    void ClickClear();

private:
    struct DialogBox {
        Ref<Box> Rect;
        std::vector<Ref<Box>> Lines;    // of a password dialog, from the top
        std::vector<Ref<InputField>> Fields;
        std::vector<Ref<ZelkW5Button>> Buttons;
    };

    void BuildGrid();
    void BuildLower();
    void BuildDialogs();
    void BuildMoneyBox();
    DialogBox& AddDialog(Dlg kind, const char* name);
    Ref<Label> AddLine(DialogBox& box, const char* name, uint32_t text, bool red = false);
    void AddPasswordRow(DialogBox& box, const char* name, const char* key);
    void Layout(int32_t rows);
    static void Flow(const DialogBox& box);

    Economy::ZelkDepot* Call(std::string name);    // the module, for a request of that name
    void FirstOpenTip();
    void OnDepotGuide();
    void OnDepotItemUsed();
    void ShowBox(Dlg kind);
    void ShowPin(int32_t lockType);
    void ShowPassword(bool on);
    void Clamp();
    bool Submit(Economy::ZelkDepot& depot);

    ZelkW5Follower<Economy::ZelkDepot> _depot;
    ZelkW5Refresh _refresh{0.25f};
    Base::Subscription _tabChosen, _itemUsed, _typed;
    Ref<ZelkW5SlotGrid> _grid;
    Ref<ZelkW5TabBar> _tabs;
    Ref<ZelkW5MoneyRow> _money;
    Ref<Box> _content, _lower, _menu, _modal;
    Ref<Label> _points, _moneyTitle, _moneyCaption, _pointCaption, _lockLine;
    Ref<ZelkW5MoneyInput> _amount;
    Ref<ZelkW5Input> _pointAmount;
    std::array<DialogBox, 5> _dialogs;    // by Dlg
    bool _deposit = false;
};

}
