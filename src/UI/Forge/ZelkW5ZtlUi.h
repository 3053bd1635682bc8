/*
 * Declares the forge window and its cells. The window draws what ZelkZtlUi and the four modules
 * hold: requests go out through Run and its guarded forms, and results come back through the
 * followers' handlers, which play effects and mark _refresh. A cell knows its window, tab and slot
 * and passes clicks and drops to the window. Three numberings meet here: places in the tab bar,
 * page numbers, and indexes into _pages, which IndexOf derives from page numbers. Build must have
 * made the widgets before the window is shown or updated.
 */
#pragma once

#include "Engine/Ui/Handlers.h"
#include "UI/Forge/ZelkW5ZtlConfirm.h"
#include "UI/Forge/ZelkZtlUi.h"
#include "UI/W5Kit/ZelkW5Feature.h"

#include <map>

namespace Zelk::Ztl {
// Only declared, since they are taken by reference here; a source file that reads their members
// needs the full types.
struct ZelkZtlResult;
struct ZelkRefinePreview;
struct ZelkCardResult;
struct ZelkCrystalResult;
struct ZelkCrystalPreview;
}
namespace Zelk::Repair {
struct ZelkIdentifyResult;
}

namespace Zelk::UI {

class ZelkW5UiHox;
class ZelkW5ZtlUi;

/// A cell of the forge window. Whatever is dropped on one goes where the page puts it.
class ZtlCell : public Engine::Component,
                public Engine::Ui::ClickHandler,
                public Engine::Ui::DropHandler,
                public Engine::Ui::EnterHandler,
                public Engine::Ui::ExitHandler {
public:
    // tab is a page number and not a place in the bar; slot is the key under which the page keeps
    // the cell.
    static Ref<ZtlCell> Create(const Ref<Box>& parent, std::string_view name, float x, float y, float size,
                               const Ref<ZelkW5ZtlUi>& owner, int32_t tab, int32_t slot);

    Ref<Image> frame, icon;
    Ref<Label> count;
    Ref<ZelkW5ZtlUi> owner;
    // DropOn refuses a drop when tab differs from the window's current page.
    int32_t tab = 0, slot = 0;
    // Null for an empty cell and for one filled by SetIcon.
    ZelkZtlUi::ItemPtr Item;

    Ref<Box> Rect() const;
    void Set(const ZelkZtlUi::ItemPtr& item);
    void SetIcon(std::shared_ptr<Sprite> picture);    // of what is no item of its own

    void PointerClicked(PointerEvent& e) override;
    void Dropped(PointerEvent& e) override;
    void PointerEntered(PointerEvent& e) override;
    void PointerLeft(PointerEvent&) override { Disable(); }
    void Disable() override;
};

/// The forge window. It draws ZelkZtlUi, which keeps the page and the rules, and asks the modules from its buttons.
class ZelkW5ZtlUi : public ZelkW5Feature<ZelkW5ZtlUi> {
public:
    using ItemPtr = ZelkZtlUi::ItemPtr;
    using Op = ZelkZtlUi::Op;
    using Content = ZelkW5ZtlConfirm::Content;

    // FlagBit is the bit of the module's SpecialFlags that enables the tab.
    struct TabRow {
        int32_t Page, FlagBit;
        const char* LegacyButton;
        uint32_t TextId;
    };
    // In bar order. A row's index is also the index into _tabs, so both arrays must keep the same
    // length and order.
    static const std::array<TabRow, 6> Tabs;
    static const std::array<Vec2, 15> DecAt;

    struct FxPair {
        Ref<ZelkW5UiHox> text, box;    // over the page, and on a cell
    };

    // Any set value wins over the module, 0 included: that disables all tabs, whereas an unset one
    // leaves the choice to the module.
    static inline std::optional<uint64_t> FlagsOverride;    // for tests
    static inline float TextStretch = 0;                    // for tests: lengthens the game's texts by this share
    static inline Base::Event<const std::string&, int32_t> CardConfirmed;    // the box's kind, and the hole

    ZelkW5ZtlUi();
    static bool Ready(const ZelkGameUi& ui);

    // Negative until the window is first shown, then the unscaled time of the latest opening.
    double OpenedAt = -1;
    // This and the next two describe the latest placement. AvoidChat writes them on opening, and
    // the Replaced event whenever it names this window's rect.
    float FitScale = 1;
    bool PushedUp = false, PushLimited = false;
    // ModuleCalls counts requests through Card and Cry, not those through Chk or RunForge. Drops
    // counts the drops that got past the checks in DropOn.
    int32_t ModuleCalls = 0, Drops = 0;
    // Pages in the order they were left, added by SwitchTo while the window is open.
    std::vector<int32_t> LeftPages;

    // The shell (ZelkW5ZtlUi.cpp). Tabs count by their place in the bar, pages as ZelkZtlPages has them.
    static Ztl::ZelkZtl* Z() { return ZelkZtlUi::RefMod(); }
    // The four getters can give null, so test the result each time and don't keep it.
    static Repair::ZelkRepair* Rep() { return ZelkZtlUi::RepairMod(); }
    static Ztl::ZelkZtlCard* CardMod() { return ZelkZtlUi::CardMod(); }
    static Ztl::ZelkZtlCrystal* CryMod() { return ZelkZtlUi::CryMod(); }
    static Markup Tx(uint32_t id);
    static std::string Raw(uint32_t id);

    void Skin();
    void Show(bool on);
    bool Open() const;
    void Toggle();
    bool PressEsc();
    std::vector<Ref<Box>> HitPanels() const;
    int32_t Tab() const;
    void ServerTab(int32_t page);
    void SelectTab(int32_t i);
    // Unlike SelectTab, does nothing on a tab that isn't enabled.
    void ClickTab(int32_t i);
    bool TabEnabled(int32_t i) const;
    bool TabSelected(int32_t i) const;
    // An unknown number gives the introduction's rect, not null.
    Ref<Box> PageOf(int32_t tab) const { return At(tab).Rect; }
    Ref<Box> GuideControl(int32_t tab, std::string_view name) const;
    void DropOn(ZtlCell& cell);
    void RightClick(ZtlCell& cell);
    void NoteCrystalDrop(const ItemPtr& item);
    void AvoidChat();
    void Redraw();
    void Update() override;
    // The forge module may still hold an Asker with a bare pointer to this window, so it must be
    // unbound before the window is gone.
    void Destroyed() override { BindConfirm(false); }

    // Where things stand (ZelkW5ZtlUi.Layout.cpp).
    void Build() override;
    static std::shared_ptr<Sprite> TabArt(const std::shared_ptr<Sprite>& picture, bool gray);
    static float NeedW(const Ref<ZelkW5Button>& button);
    void FixLayout();    // once: the window grows around its texts

    // What the pages show (ZelkW5ZtlUi.Pages.cpp).
    static float ClientOdds(const Ztl::ZelkRefinePreview& preview);
    static uint32_t UpWord(int32_t rate);
    static int32_t Shown(const Ztl::ZelkCrystalPreview& preview);
    static Markup Fee(int64_t cost);

    // Questions (ZelkW5ZtlUi.Questions.cpp).
    void CardHole(int32_t hole);
    void AskCardUp(int32_t hole);
    void AskCrystal(bool zhuling);
    // Show passes its own argument on, so questions reach this window only while it is open.
    void BindConfirm(bool on);
    // Reached through Asker when the forge module has a question; onOk is what a yes carries out.
    bool Confirm(uint32_t textId, const std::vector<std::string>& lines, std::function<void()> onOk);
    static std::pair<int32_t, int32_t> GoldSilver(float money);

    // Results (ZelkW5ZtlUi.Results.cpp).
    void FxRefined(const Ztl::ZelkZtlResult& result);
    void FxCompounded(const Ztl::ZelkZtlResult& result);
    void FxDecomposed(int32_t code);
    void FxIdentify(const Repair::ZelkIdentifyResult& result);
    void FxCard(const Ztl::ZelkCardResult& result);
    void FxCry(const Ztl::ZelkCrystalResult& result);
    void OnCardDone(const Ztl::ZelkCardResult& result);
    void OnCryDone(const Ztl::ZelkCrystalResult& result);

    // For checks (ZelkW5ZtlUi.Inspection.cpp). What isn't there is unset, false or empty.
    std::string TitleText() const;
    Ref<Box> WindowRect() const;
    static Engine::Rect ScreenRect(const Ref<Box>& rect);
    Ref<Box> PagePlate() const { return _plate; }
    std::string TabLabel(int32_t i) const;
    Ref<Label> TabLabelText(int32_t i) const { return TabAt(i).Text; }
    std::shared_ptr<Sprite> TabIcon(int32_t i) const;
    Ref<Image> SelectedRule(int32_t i) const { return TabAt(i).Rule; }
    Ref<Box> PageRect(std::string_view name) const;    // "intro", "chk", "seal", "ref", "dec", "card", "cry"
    Ref<Button> PageButton(std::string_view name) const;
    std::string IntroText() const;
    Ref<Label> IntroLabel() const { return _pages.front().About; }
    Ref<ZelkW5ZtlConfirm> ConfirmBox() const { return _confirm; }
    bool LayoutFixed() const { return _fixed; }
    bool ConfirmBound() const;
    static bool AskConfirmSignatureOk();
    std::string CheckupView() const { return View(Ztl::ZelkZtlPages::Checkup); }
    std::string SealView() const { return View(Ztl::ZelkZtlPages::Compound); }
    std::string RefineView() const { return View(Ztl::ZelkZtlPages::Refine); }
    std::string DecomposeView() const { return View(Ztl::ZelkZtlPages::Decompose); }
    std::string CardView() const { return View(Ztl::ZelkZtlPages::Card); }
    std::string CrystalView() const { return View(Ztl::ZelkZtlPages::Crystal); }
    Ref<ZtlCell> CheckupCell() const { return CellAt(Ztl::ZelkZtlPages::Checkup, 0); }
    Ref<ZtlCell> SealMainCell() const { return CellAt(Ztl::ZelkZtlPages::Compound, 0); }
    // Slot 0 is the main cell, so stone 0 sits in slot 1 and stone 2 in slot 3. Without the test,
    // -1 would return the main cell.
    Ref<ZtlCell> SealStoneCell(int32_t i) const { return i < 0 ? nullptr : CellAt(Ztl::ZelkZtlPages::Compound, i + 1); }
    Ref<ZtlCell> RefCell(int32_t i) const { return CellAt(Ztl::ZelkZtlPages::Refine, i); }
    Ref<ZtlCell> DecCell(int32_t i) const { return CellAt(Ztl::ZelkZtlPages::Decompose, i); }
    Ref<ZtlCell> CardCell(int32_t i) const { return CellAt(Ztl::ZelkZtlPages::Card, i); }
    Ref<ZtlCell> CryCell(int32_t i) const { return CellAt(Ztl::ZelkZtlPages::Crystal, i); }
    std::string HoleCaption(int32_t hole) const;
    std::string HoleState(int32_t hole) const;
    bool BlessBoxTicked() const;
    std::string BlessBoxSprite() const { return BlessBoxTicked() ? "W5_checked" : "W5_unchecked"; }
    bool CrystalRatePlain() const { return _ratePlain; }
    static uint32_t RateWord(int32_t rate) { return UpWord(rate); }
    FxPair FxOf(std::string_view name) const;
    std::string PicWordCheck(std::string_view name) const;
    void ClickHole(int32_t hole) { CardHole(hole); }
    void ClickHoleUp(int32_t hole) { AskCardUp(hole); }
    void ClickCrystal(bool zhuling) { AskCrystal(zhuling); }
    void AvoidChatForTest() { AvoidChat(); }
    void RelayoutForTest();
    void TestCrystalDrop(const ItemPtr& item) { NoteCrystalDrop(item); }
    void TestCryResult(uint16_t code);
    void TestCardUpResult(int32_t left);

private:
    // Starting value of _crystalDropAt, far enough below zero that no drop seems recent: with the
    // clock at 3, the last one appears 103 ago, where a start of 0 would give 3.
    static constexpr float Never = -100;

    struct Asker {    // as the forge module holds it, until the window closes or goes
        // Doesn't keep the window alive, hence the unbinding in Show(false) and Destroyed.
        ZelkW5ZtlUi* Window;
        bool operator()(uint32_t textId, const std::vector<std::string>& lines, std::function<void()> onOk) const
        {
            return Window->Confirm(textId, lines, std::move(onOk));
        }
    };
    // A default one has empty refs. TabAt returns that for a place outside the bar, so its users
    // test the refs.
    struct TabView {
        Ref<Button> Press;
        Ref<Image> Picture, Rule;
        Ref<Label> Text;
    };
    using Line = std::pair<Ref<Label>, Ref<Label>>;    // a name and its value; either may be missing
    struct ButtonRow {
        float Y;
        std::vector<Ref<ZelkW5Button>> Buttons;
    };
    // One entry of _pages. Parts that a page doesn't have stay empty.
    struct Page {
        int32_t Number = 0;
        Ref<Box> Rect;
        Ref<Label> Title, Word, Heading, About;
        std::vector<Line> Lines;
        std::map<int32_t, Ref<ZtlCell>> Cells;    // by slot
        std::vector<ButtonRow> Rows;
        FxPair Fx;
    };
    struct Hole {
        Ref<ZelkW5Button> Action, Upgrade;
        Ref<Image> Lock;
        // A view, not a copy: the text it points to must outlive the hole, as a string literal
        // does.
        std::string_view Key;    // of the action's caption
    };

    // Page numbers start at 0 and the introduction takes index 0, so page 0 gives 1, page 3 gives
    // 4, and -1 or anything above Decompose gives 0. This counts on Decompose being the highest
    // page number and on _pages having room for Decompose + 1.
    static size_t IndexOf(int32_t tab) { return tab >= 0 && tab <= Ztl::ZelkZtlPages::Decompose ? size_t(tab + 1) : 0; }
    // Always gives a page, the introduction for unknown numbers, so callers can't tell a wrong
    // number from the result.
    Page& At(int32_t tab) { return _pages[IndexOf(tab)]; }
    const Page& At(int32_t tab) const { return _pages[IndexOf(tab)]; }
    const Page* Named(std::string_view name) const;
    // Returns a copy, so assigning to its fields doesn't change the tab; the refs in it still lead
    // to the real widgets.
    TabView TabAt(int32_t i) const { return size_t(i) < _tabs.size() ? _tabs[size_t(i)] : TabView(); }
    Ref<ZtlCell> CellAt(int32_t tab, int32_t slot) const;
    std::string View(int32_t tab) const;
    // False as long as there is no _lg.
    bool Bless() const { return _lg && _lg->Bless; }

    void SwitchTo(int32_t page);
    void DrawTabs();
    void Run(const Op& op);
    // Chk, RunForge, Card and Cry each drop the request silently when their module is missing.
    void Chk(const Op& op);
    void RunForge(const Op& op);
    void Card(const Op& op);
    void Cry(const Op& op);

    void BuildTabs(const Ref<Box>& content);
    Page& NewPage(int32_t tab, std::string_view name);
    void AddCell(Page& page, std::string_view name, float x, float y, int32_t slot);
    void BuildIntro();
    void BuildCheckup();
    void BuildSeal();
    void BuildRefine();
    void BuildDecompose();
    void BuildCard();
    void BuildCrystal();
    float PlaceTabs();    // gives the window's width
    void LayOut(const Page& page);
    static void FitHole(const Ref<ZelkW5Button>& button);

    void Draw(Page& page);
    void DrawCheckup(Page& page);
    void DrawSeal(Page& page);
    void DrawRefine(Page& page);
    void DrawCard(Page& page);
    void DrawCrystal(Page& page);
    void CryCell4Placed(bool filled);
    static void DrawCells(const Page& page, int32_t panel);

    void ShowCardBox(const std::string& kind, int32_t hole, const Op& ok);
    Content HoleContent(std::string_view kind, int32_t hole) const;
    Content UpgradeContent(int32_t hole) const;
    Content CrystalContent(bool zhuling) const;

    // With onCell 0 only the page effect plays and slot has no influence.
    void PlayFx(int32_t tab, int32_t overPage, int32_t onCell = 0, int32_t slot = 0);

    // Null until Skin finds the Ztl of the game's Ui. Tab, Toggle, SwitchTo and DropOn allow for
    // that.
    Ref<ZelkZtlUi> _lg;
    Ref<ZelkW5Window> _win;
    Ref<Box> _pageArea, _plate;
    Ref<ZelkW5ZtlConfirm> _confirm;
    std::array<TabView, 6> _tabs;
    // Indexed by IndexOf, never by page number directly: page 0 is _pages[1].
    std::array<Page, 7> _pages;    // the introduction first
    std::array<Hole, 4> _holes;
    Ref<Image> _blessTick;

    // Handlers call Mark and Update redraws once Due says so, which lets several changes share one
    // redraw.
    ZelkW5Refresh _refresh{0.25f};
    bool _fixed = false;
    // Unset and set-but-empty are different: a finished composing sets _rateTip to an empty
    // Markup. Cry and SwitchTo unset both.
    std::optional<Markup> _rateTip, _feeTip;    // what the last composing said
    // Written by NoteCrystalDrop with the unscaled time.
    double _crystalDropAt = Never;
    bool _productWasThere = false, _ratePlain = false;

    // The followers and _replaced stand last because members are destroyed in reverse order: they
    // go before _refresh, the tips, _confirm and _lg, which their handlers use. Keep new fields
    // that a handler touches above them.
    ZelkW5Follower<Ztl::ZelkZtl> _forge;
    ZelkW5Follower<Ztl::ZelkZtlCard> _cards;
    ZelkW5Follower<Ztl::ZelkZtlCrystal> _crystals;
    ZelkW5Follower<Repair::ZelkRepair> _repair;
    Base::Subscription _replaced;
};

}
