/*
 * Declares the Augury window: a 2-row grid of star souls, a single slot beside it, five sky
 * buttons, and links to collect or sell. Build() makes the controls, and Update() is the other
 * overridden entry point of the feature. Clicks on the grid and on the single slot both end in
 * LeftClick, which is handed the Cell it concerns. The grid is one flat array of Result, found
 * through ResultAt. Texts that fly over the window are kept in _flying together with their time of
 * birth. The query methods report what is seen without changing the window.
 */
#pragma once

#include "UI/Forge/SoulCell.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Refresh.h"

namespace Zelk::XingHun {
// The name is enough here, because Module is used in this header as a pointer and as a template
// argument.
class ZelkXingHun;
}

namespace Zelk::UI {

class ZelkW5UiHox;

/// Augury: each cast in one of five skies brings a star soul, to be collected, sold or fed to the one in the single slot. It is
/// the legacy dialog in the new look.
class ZelkW5AuguryUi : public ZelkW5Feature<ZelkW5AuguryUi> {
public:
    using Module = XingHun::ZelkXingHun;

    // A soul cell that knows its place. The defaults describe grid cell (0, 0), so the cell of the
    // single slot has to be marked with single.
    struct Cell : SoulCell {
        bool single = false;
        int32_t x = 0, y = 0;
    };

    static constexpr const char* Pf = "LookStarDlg";
    static constexpr int32_t W8 = 8, H2 = 2;
    static constexpr std::array<const char*, 5> Sky = {"BTNYanTian", "BTNJinTian", "BTNCangTian", "BTNXuanTian", "BTNDiaoTian"};
    static inline const Color LinkCol = Color::Of(251, 223, 94), FlyCol = Color::Of(252, 219, 86);

    static bool Ready(const ZelkGameUi& ui);
    static Module* X();    // null while there is none
    static constexpr uint32_t FuseQuestion = 92185;
    // Static, so it works without an Augury window: the caller names both panels and hands over
    // the action to run.
    static void FuseAll(int32_t eaterPanel, int32_t foodPanel, std::function<void()> fuse);
    ZelkW5AuguryUi();

    int32_t Colour = 0;    // "sell all" goes up to the colour after this one
    double OpenedAt = -1;
    float CellPitch = 92, SellW = 44, PickW = 44;
    Ref<Box> WindowRect;
    Ref<ZelkW5UiHox> FxHeCheng, FxSky;

    void Show();
    void Hide();
    void Toggle();
    void Redraw();
    void SelectColour(int32_t option);
    void ShowDrop(bool on);

    void LeftClick(const Cell& cell);
    void DragDrop(const Cell& from, const Cell& to);
    // Grid and single slot share one click path, so a change in LeftClick affects both.
    void ClickResult(const Cell& cell) { LeftClick(cell); }
    void ClickSlot() { LeftClick(SingleCell); }
    void ShowTip(const Cell& cell);
    void ClickSky(int32_t sky);
    void ClickPick(int32_t x, int32_t y);
    void ClickSell(int32_t x, int32_t y);
    void ClickCompose();
    void ClickSellAll();
    void ClickAuguryAll();
    void ClickPickAll();
    void ClickShop();
    void ClickStarPlate();
    void OnSold(int32_t x, int32_t y, int32_t money);
    void OnState();

    // What is seen.
    Cell SingleCell;
    bool Open() const;
    Vec2 Size() const;
    std::vector<Ref<Box>> HitPanels() const;
    static int32_t Level();    // the sky that was reached; -1: unknown
    // The first sky is open whatever Level() says; of the others, just the one reached. With
    // Level() at 3, skies 0 and 3 are enabled while 1, 2 and 4 are not; with -1, sky 0 alone
    // remains.
    static bool SkyEnabled(int32_t sky) { return sky == 0 || sky == Level(); }
    static Markup SkyTip(int32_t sky);
    static std::string SkyTipText(int32_t sky);
    static std::string SoulNameText(int32_t id);
    static int64_t Money();
    static int32_t GridCount();
    static bool StoreFull();
    static Items::ItemPtr ItemOf(const Cell& cell);
    // The reference points into _results, so it must not outlive the window.
    const Cell& GridCell(int32_t x, int32_t y) const { return ResultAt(x, y).cell; }
    Ref<Button> ButtonNamed(std::string_view name) const;
    std::string ButtonText(std::string_view name) const { return SoulDialog::ButtonText(_dialog, name); }
    std::string NameText(int32_t x, int32_t y) const;
    std::string PickText(int32_t x, int32_t y) const;
    std::string SellText(int32_t x, int32_t y) const;
    bool LinksShown(int32_t x, int32_t y) const;
    std::string RateText() const;
    std::string MoneyText() const;
    std::string DropText() const;
    bool DropOpen() const;
    int32_t FlyingCount() const { return int32_t(_flying.size()); }
    std::string FlyingText() const;    // the newest

    void Build() override;    // ZelkW5AuguryUi.Layout.cpp
    void Update() override;

private:
    static constexpr uint32_t SellLink = 92159, PickLink = 92160, FirstColour = 92161;

    // One grid place: its cell and the three labels that belong to it, kept together so that one
    // index finds them all.
    struct Result {
        Cell cell;
        Ref<Label> name, pick, sell;
    };
    struct Flying {
        Ref<Label> text;
        double born;
    };

    Cell MakeCell(std::string_view control, bool single, int32_t x, int32_t y);
    void WireResults();
    float FitWidth();
    void BuildGround(float width, float shift);
    void LayResults(float middle);
    void BuildBar(float width);
    void BuildDrop(float x);
    // Being const, it cannot add to _flying; the caller has to store the returned label with its
    // time of birth.
    Ref<Label> MakeFlying(const Vec2& at, const Markup& text) const;

    // Row by row: (3, 1) is index 3 + 8 * 1 = 11. Keep x within 0 to 7 and y within 0 to 1, since
    // at() checks just the final index of 0 to 15.
    const Result& ResultAt(int32_t x, int32_t y) const { return _results.at(size_t(x + W8 * y)); }
    void SetRate();
    void FxPlaceSky();
    void FxClear();
    void MoveFlying();

    ZelkW5Follower<Module> _module;
    ZelkW5Refresh _refresh{0.5f};
    Ref<ZelkUiWindow> _dialog;
    CellTip _tip;
    std::array<Result, W8 * H2> _results;
    Ref<Label> _money, _rate, _dropValue;
    Ref<Box> _drop;
    Ref<ZelkW5Popup> _list;
    std::vector<Flying> _flying;
    // Optional, so that "no amount yet" can be told from an amount of 0.
    std::optional<int64_t> _shownMoney;
    std::optional<int32_t> _fxLevel;
};

}
