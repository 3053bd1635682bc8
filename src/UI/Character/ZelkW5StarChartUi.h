/*
 * Holds a window's state as fixed arrays of cells and tabs, which handlers and readers address by
 * grid place or page number. The handlers for cell clicks, drags and tips take a whole Cell, whose
 * kind and place tell them where they act; PanelOf and ItemOf take the same Cell. One set of nine
 * page cells serves all seven pages, so Page is needed as well to say which soul place is meant. X
 * may give null, while DrawTab and DrawSouls take the module by reference and so need one that
 * exists.
 */
#pragma once

#include "UI/Forge/SoulCell.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Refresh.h"

namespace Zelk::XingHun {
class ZelkXingHun;
}

namespace Zelk::UI {

class ZelkW5UiHox;

/// The star chart: one of its seven pages, the store of souls and the single slot into which the store is merged. Souls move
/// with the cursor. It is the legacy dialog in the new look.
class ZelkW5StarChartUi : public ZelkW5Feature<ZelkW5StarChartUi> {
public:
    using Module = XingHun::ZelkXingHun;
    enum class Kind : int32_t { Page, Store, Single };

    // A default Cell claims to be page cell 0, 0, so cells of the store and the single slot must
    // be given their kind when they are made.
    struct Cell : SoulCell {
        Kind kind = Kind::Page;
        int32_t x = 0, y = 0;
    };

    static constexpr const char* Pf = "StarPlateDlg";
    static constexpr Vec2 Size{728, 542};
    static constexpr size_t Pages = 7, Rows = 5;
    // One entry for each page. A shorter list would still compile and leave zeros at the end.
    static constexpr std::array<int32_t, Pages> LevelEffect = {26000, 26004, 26008, 26010, 26014, 26017, 26024};

    static bool Ready(const ZelkGameUi& ui);
    static Module* X();    // null while there is none
    static void Roll(uint32_t id, std::string_view rule);
    ZelkW5StarChartUi();

    int32_t Page = 1;
    double OpenedAt = -1;
    Ref<Box> WindowRect;
    std::vector<Ref<ZelkW5UiHox>> Effects;

    void Show();
    void Hide();
    void Toggle();
    void SelectPage(int32_t page);
    void Redraw();
    void LeftClick(const Cell& cell);
    void RightClick(const Cell& cell);
    void DragDrop(const Cell& from, const Cell& to);
    void DragDropFull(const Cell& from, const Cell& to) { DragDrop(from, to); }
    void ShowTip(const Cell& cell);
    void ClickCompose();
    void ClickAugury();

    // What is seen. Pages count from 1, rows from 0.
    Cell SingleCell;
    bool Open() const;
    std::vector<Ref<Box>> HitPanels() const;
    // Row by row, three across: x 2, y 1 is entry 5. Only the sum is checked, so x 3, y 0 quietly
    // gives the cell at 0, 1.
    const Cell& PageCell(int32_t x, int32_t y) const { return _page.at(size_t(x + 3 * y)); }
    // Four across and six down: x 3, y 5 is the last entry, 23.
    const Cell& StoreCell(int32_t x, int32_t y) const { return _store.at(size_t(x + 4 * y)); }
    bool LockShown(int32_t x, int32_t y) const;
    Ref<Button> TabButton(int32_t page) const { return TabOf(page).button; }
    std::string TabName(int32_t page) const;
    std::string XingXiuLv(int32_t page) const;
    std::string RowName(size_t row) const;
    std::string RowPro(size_t row) const;
    std::string ScoreText() const;
    static Markup LightTip(int32_t page);
    static std::string LightTipText(int32_t page);
    Ref<Button> ButtonNamed(std::string_view name) const;
    std::string ButtonText(std::string_view name) const { return SoulDialog::ButtonText(_dialog, name); }
    bool LevelFits(std::string_view text) const;

    void Build() override;    // ZelkW5StarChartUi.Layout.cpp
    void Update() override;

private:
    static constexpr uint32_t ClosedText = 90644;

    struct Tab {
        Ref<Button> button;
        Ref<Image> icon;
        Ref<Label> name, level;
    };

    Cell MakeCell(std::string_view control, Kind kind, int32_t x, int32_t y, Vec2 at);
    Ref<Label> MakeText(std::string_view control, const Color& color, const Engine::Rect& at);
    void BuildSky();
    void BuildTab(int32_t page);
    void BuildCells();
    void BuildTexts();
    void DeadBlock(bool on);

    // Page 1 is entry 0 and page 7 entry 6. Page 0 wraps to a huge index, on which at() throws.
    const Tab& TabOf(int32_t page) const { return _tabs.at(size_t(page - 1)); }
    int32_t PanelOf(const Cell& cell) const;
    Items::ItemPtr ItemOf(const Cell& cell) const;
    bool Reached(int32_t page) const;
    void DrawTab(const Module& module, int32_t page) const;
    void DrawSouls(const Module& module) const;
    void Drop(const Items::ItemPtr& held, const Cell& cell);
    void AskCompose(const Items::ItemPtr& held, const Items::ItemPtr& target);
    void FxClear();

    ZelkW5Follower<Module> _module;
    ZelkW5Refresh _refresh{0.5f};
    Ref<ZelkUiWindow> _dialog;
    CellTip _tip;
    std::array<Cell, 9> _page;
    std::array<Cell, 24> _store;
    // As many as there are page cells; both arrays must keep the same size.
    std::array<Ref<Box>, 9> _locks;
    std::array<Tab, Pages> _tabs;
    std::array<Ref<Label>, Rows> _names, _properties;
    Ref<Label> _score, _scoreValue;
    Ref<Box> _deadBlock;
};

}
