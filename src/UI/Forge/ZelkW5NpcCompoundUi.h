/*
 * Puts a Compound module on screen and passes the player's input on to it. The two followers hold
 * the module and the inventory. The On... methods take what happens there, while the Click, Hover,
 * Press and Type methods take what the pointer and the controls do. The accessors read back from
 * the widgets what is drawn, so most of them need Build to have run. Closing has two ways, one
 * through the module and one that just hides the view.
 */
#pragma once

#include "Features/Forge/ZelkNpcCompound.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::Items {
class ZelkInventory;
}

namespace Zelk::UI {

class ZelkUiWindow;
class ZelkW5Slot;
class ZelkW5TabBar;
class ZelkW5UiHox;

/// An NPC's recipes: a tab for each page, the products, and what the chosen one takes. All state is the module's.
class ZelkW5NpcCompoundUi : public ZelkW5Feature<ZelkW5NpcCompoundUi> {
public:
    using Compound = Craft::ZelkNpcCompound;

    static constexpr float CenterGap = 20, TextPx = 15, FxScale = 0.7822222f;
    static inline const Color NotEnough = Color::Of(201, 6, 6, 64);

    // The argument isn't used: the answer is whether Module() gives a pointer, so a null module
    // means not ready.
    static bool Ready(const ZelkGameUi&) { return Module(); }
    static Compound* Module();
    static std::string Tx(uint32_t id);    // as the player reads it; empty when there is none
    ZelkW5NpcCompoundUi();

    void Build() override;
    void Update() override;
    void Destroyed() override;
    std::vector<Ref<Box>> HitPanels() const { return ZelkW5Pieces::ShownOf({WindowRect()}); }

    void OnOpened();
    // HideView and not Close, which would go through the module once more for a close that is
    // already being answered.
    void OnClosed() { HideView(); }
    void OnPage();
    void OnChoice() { RedrawChoice(); }
    void OnBag(int32_t panel);
    void Close();       // through the module
    void HideView();    // without telling it

    // As the pointer and the controls do.
    void ClickCell(int32_t i);
    void HoverCell(int32_t i, bool on);
    void HoverStuff(int32_t i, bool on);
    void PressTab(int32_t i);
    void TypeCount(std::string_view text);
    void PressStep(bool add);
    void PressCompose();
    void PressClose() { Close(); }
    void PressX() { Close(); }

    // What is shown.
    double OpenedAt = -1;
    int32_t Recounts = 0;    // that the pointer has asked for
    Ref<ZelkW5UiHox> Effect;
    Ref<Image> Coin;
    Ref<Button> SubButton;
    std::vector<Ref<Label>> TabLabels;
    bool Open() const { return ZelkW5Pieces::IsShown(WindowRect()); }
    Ref<Box> WindowRect() const;
    std::string Title() const;
    bool TabShown(int32_t i) const;
    // The cast turns a negative index into a huge one, so a single test refuses both ends: with 3
    // labels, -1 and 3 both give an empty string.
    std::string TabText(int32_t i) const { return size_t(i) < TabLabels.size() ? TabLabels[size_t(i)]->ShownText() : ""; }
    int32_t TabSelected() const;
    Ref<ZelkW5Slot> Cell(int32_t i) const { return size_t(i) < _cells.size() ? _cells[size_t(i)] : nullptr; }
    bool CellIcon(int32_t i) const { return HasIcon(Cell(i)); }
    // Unlike Cell(), the accessors of _stuff use at(), which throws std::out_of_range for a bad
    // index instead of giving something empty.
    bool StuffIcon(int32_t i) const { return HasIcon(_stuff.at(size_t(i)).Slot); }
    bool StuffTinted(int32_t i) const { return _stuff.at(size_t(i)).Tint->Enabled(); }
    std::string StuffNum(int32_t i) const { return _stuff.at(size_t(i)).Count->ShownText(); }
    std::string XText(int32_t i) const { return _stuff.at(size_t(i)).Times->ShownText(); }
    std::string NeedText() const { return _need->ShownText(); }
    std::string MoneyLabel() const { return _moneyTxt->ShownText(); }
    std::string MoneyText() const { return _money->ShownText(); }
    std::string CountLabel() const { return _countTxt->ShownText(); }
    std::string CountText() const;
    std::string ComposeText() const;
    std::string CloseText() const;
    // _fxIndex counts only while Effect is set. Without an effect the answer is -1, whatever the
    // index still holds.
    int32_t EffectCell() const { return Effect ? _fxIndex : -1; }

private:
    struct Material {
        Ref<ZelkW5Slot> Slot;
        Ref<Image> Tint;
        Ref<Label> Times, Count;
    };

    // ZelkW5NpcCompoundUi.Layout.cpp
    void BuildWindow();
    void BuildRecipes();
    void BuildMaterials();
    void BuildOrder();
    void FitTabs();
    void Place();

    static bool HasIcon(const Ref<ZelkW5Slot>& slot);
    static const Compound::Item* RecipeAt(int32_t i);    // on the current page
    void RedrawAll();
    void RedrawChoice();
    void MarkChoice();
    void FxClear();
    void OnTab(int32_t i);
    void OnCountEdited(const std::string& text);
    void SyncCount();

    ZelkW5Follower<Compound> _module;
    ZelkW5Follower<Items::ZelkInventory> _inventory;
    Ref<ZelkUiWindow> _w;
    Ref<Box> _strip, _body;
    Ref<ZelkW5TabBar> _tabs;
    Base::Subscription _tabChange;
    // One page of the grid in a flat array, with indices from 0 to GridHor * GridVer - 1. The
    // slots are reused from page to page, as RecipeAt() looks its index up on the current page.
    std::array<Ref<ZelkW5Slot>, Compound::GridHor * Compound::GridVer> _cells;
    std::array<Material, Compound::Stuffs> _stuff;
    Ref<Label> _need, _moneyTxt, _money, _countTxt;
    Ref<InputField> _count;
    Ref<ZelkW5Button> _compose, _closeBtn;
    bool _tabSync = false;    // the tabs are being set, not clicked
    // -1 stands for none and is no valid index, so test for it before either is used on an array.
    int32_t _fxIndex = -1, _stuffHover = -1;
    Vec2 _lastSize;
};

}
