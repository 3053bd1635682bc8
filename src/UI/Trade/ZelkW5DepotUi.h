#pragma once

#include "Features/Trade/ZelkDepot.h"
#include "UI/Trade/AmountFields.h"
#include "UI/Trade/ZelkDepotPasswordUi.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Refresh.h"
#include "UI/W5Kit/ZelkW5Stack.h"

namespace Zelk::UI {

class ZelkItemCell;
class ZelkW5MoneyRow;

/// Draws the depot and its dialogs in place of the two legacy windows, which go on deciding when they are open. The password
/// entry serves the player's lock too.
class ZelkW5DepotUi final : public ZelkW5Feature<ZelkW5DepotUi> {
public:
    enum class Dlg { None, Money, Set, Change, Entry };
    /// By tab: the item that opens it, and its price in points.
    static constexpr std::array<std::pair<int32_t, int32_t>, 6> WarehousePage = {
        {{0, 0}, {610836, 30000}, {610837, 60000}, {610838, 90000}, {610839, 120000}, {610840, 150000}}};
    static constexpr int32_t ModalSorting = 28000;
    static inline float TextStretch = 0;    // tests of the layout lengthen the game's texts by this share

    ZelkW5DepotUi();
    static bool Ready(const ZelkGameUi& ui);
    static int32_t RowsFor(int32_t slots) { return slots < 1 ? 5 : std::min((slots + 7) / 8, 10); }
    static float HeightFor(int32_t rows);
    void Build() override;
    void Update() override;

    Ref<ZelkW5Window> Win;
    Ref<Box> WindowRect, MoneyZone, TipBox;
    std::vector<Ref<ZelkItemCell>> Cells;
    std::vector<Ref<ZelkW5Button>> RowButtons;    // deposit, withdraw, sort, expand, lock
    int32_t Rows = -1, ModuleCalls = 0, GuideReshows = 0;
    std::string LastCall;
    double OpenedAt = -1;

    // What is seen.
    bool Open() const;
    std::string TitleText() const;
    int32_t Tab() const;
    std::string TabCaption(int32_t tab) const;
    bool TabSelected(int32_t tab) const;
    Ref<ZelkW5Slot> SlotOf(const ZelkItemCell& cell) const;
    Ref<Button> ButtonNamed(std::string_view name) const;
    bool MenuShown() const;
    std::string MenuView() const;
    bool GuideTipShown() const;
    std::string MoneyView() const;
    std::string TipShown() const;
    std::vector<Ref<Box>> HitPanels() const;

    void Show(bool on);
    void Redraw();
    void FirstOpenTip();
    bool PressEsc();
    void OnTab(int32_t tab);
    void TryOpenWarehouse(int32_t tab);
    void OnExpand();
    void OnLock();
    void OnMenu(bool set);
    void OnSort();
    void ClickTab(int32_t tab) { OnTab(tab); }
    void ClickExpand() { OnExpand(); }
    void ClickLock() { OnLock(); }
    Ref<Button> LockButton() const { return RowButtons.empty() ? nullptr : RowButtons.back()->button; }
    void ClickMenu(bool set) { OnMenu(set); }

    // ---- The dialogs: ZelkW5DepotUi.Dialogs.cpp
    Ref<Box> Catcher;
    Dlg Dialog = Dlg::None;
    int32_t LockPinType = 0;    // 1: sets the player's lock, 2: removes it, 3: unlocks

    bool ModalShown() const { return Dialog != Dlg::None; }
    std::string_view DialogKind() const { return std::array{"", "money", "set", "change", "entry"}[size_t(Dialog)]; }
    Ref<Box> DialogRect() const { return _dialogs[size_t(Dialog)].Rect; }
    const std::vector<Ref<InputField>>& DialogFields() const { return _dialogs[size_t(Dialog)].Fields; }
    std::string DialogView() const;
    std::string MoneyBoxView() const;
    void ShowMoney(bool deposit);
    void TypeMoney(size_t field, std::string_view text) { _amount.at(field)->SetText(text); }
    void ShowPwd(ZelkDepotPasswordUi::Mode mode);
    void HidePwd();
    void ShowSet() { ShowBox(Dlg::Set); }
    void ShowChange() { ShowBox(Dlg::Change); }
    void ShowEntry() { ShowBox(Dlg::Entry); }
    void ShowLockPin(int32_t type);
    void CloseOnUnlock();
    void OnBagHidden();
    void HideAllBoxes() { ShowBox(Dlg::None); }
    void ClickDialogOk();
    void ClickMoneyOk();
    void EnterDialog(size_t next);
    void ClickDialogCancel();
    void ClickClear();
    bool PressEscModal();

private:
    struct DialogLine {
        const char* Name;
        uint32_t Text = 0;
        const char* PasswordKey = nullptr;    // the caption of a field for one; empty: the field stands alone
    };
    struct DialogBox : ZelkW5Stack {
        std::vector<std::pair<Ref<Label>, uint32_t>> Texts;    // each with its id
    };

    void BuildLower();
    void BuildMenu();
    void BuildDialogs();
    DialogBox& AddDialog(Dlg kind, const char* name, const std::vector<DialogLine>& lines);
    void BuildMoneyBox();
    void Layout(int32_t rows);

    static Markup Tx(uint32_t id);
    Economy::ZelkDepot* Call(std::string name);    // the module, for a request of that name
    void OnDepotGuide();
    void OnDepotItemUsed();
    void ShowBox(Dlg kind, int32_t lockType = 0);
    void Clamp();
    void PasswordOk();
    void LockPinOk();

    ZelkW5Follower<Economy::ZelkDepot> _depot;
    ZelkW5Refresh _refresh{0.25f};
    Base::Subscription _tabChosen, _itemUsed;
    Ref<ZelkW5SlotGrid> _grid;
    Ref<ZelkW5TabBar> _tabs;
    Ref<ZelkW5MoneyRow> _money;
    Ref<Box> _lower, _menu;
    Ref<Label> _points, _menuSet, _menuModify, _moneyTitle, _moneyCaption, _pointCaption;
    AmountFields _amount;
    std::array<DialogBox, 5> _dialogs;    // by Dlg
    bool _deposit = false;
};

}
