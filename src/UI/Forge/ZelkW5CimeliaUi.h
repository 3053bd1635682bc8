/*
 * Declares the furnace window, whose code is spread over several .cpp files by page, as the
 * section comments say. The module holds the game state; the window keeps references to its
 * widgets, a record of what was last drawn, and flags for what has to be redrawn. Build creates
 * the widgets, Update binds and refreshes, Destroyed releases the Esc handlers and the binding.
 * The public std::function members replace game values in tests, and the small text getters let a
 * caller read what is on screen.
 */
#pragma once

#include "UI/Forge/SoulCell.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Refresh.h"
#include "UI/W5Kit/ZelkW5Signature.h"

#include <span>

namespace Zelk::JiLian {
// The name alone is enough here, as the module is handled through pointers and references. A
// source file that calls its methods has to include its header.
class ZelkJiLian;
}

namespace Zelk::UI {

class ZelkW5UiHox;

/// The furnace of cimelia: a page of slots in which they wake, and one on which a main piece is refined with a side piece. It
/// draws the module every frame.
class ZelkW5CimeliaUi : public ZelkW5Feature<ZelkW5CimeliaUi> {
public:
    using ItemPtr = Items::ItemPtr;
    using Module = Zelk::JiLian::ZelkJiLian;
    // The values are not indexes into _tabs: Wake is 1 but uses tab 0, and Compose is 2 but uses
    // tab 1. None stands for a hidden window.
    enum class Page : int32_t { None, Wake, Compose };

    // SlotCount also fixes the length of SlotAt and _slots and is handed to the module when it
    // looks for a free slot. ComposePanel is the item panel whose changes make the compose page
    // stale.
    static constexpr int32_t SlotCount = 6, ComposePanel = 31;
    // Effect rows on the compose page and in both comparison windows. ShownEffects cuts its list
    // to this number, so every row index derived from it fits the label arrays.
    static constexpr size_t RowCount = 5;
    static constexpr Vec2 Size{480, 486};
    // Four slots stand in the upper row, 70 apart, and two below the middle pair: both rows use x
    // = 96 and x = 166.
    static constexpr std::array<Vec2, SlotCount> SlotAt = {{{26, 16}, {96, 16}, {166, 16}, {236, 16}, {96, 96}, {166, 96}}};
    // The page begins 10 to the right of the tabs: 10 + 144 + 10 = 164. It ends at 164 + 304 =
    // 468, which leaves 12 of the window's 480.
    static constexpr float PageX = 164, PageY = 55, PageW = 304, PageH = 420, TabX = 10, TabW = 144, TabH = 40;
    static constexpr std::array<const char*, 9> PictureWordKeys = {
        "W5.FABAO.COMPOSE_OK", "W5.FABAO.PREVIEW",   "W5.FABAO.PREVIEW_TITLE", "W5.FABAO.STAR_TITLE", "W5.FABAO.STAR_NAME",
        "W5.FABAO.STAR_LEVEL", "W5.FABAO.STAR_HEAD", "W5.FABAO.SLOT_MAIN",     "W5.FABAO.SLOT_ASS"};

    // What tests put in the place of the game's own values.
    std::function<bool()> Dead, EquipLocked;
    // When set, Show calls this in place of opening the bag through Ui.
    std::function<void()> OpenBag;
    std::function<int32_t()> LevelNow;
    std::function<int64_t()> HunQiExpNow, ExpInLevel, Points;
    std::function<std::optional<uint32_t>()> SelfGid;
    // The pointer is not owned and has to stay valid while it is set. Null goes back to the
    // running module.
    void SetJiLian(Module* module) { _module = module; }

    ZelkW5CimeliaUi();
    Module* JiLian() const;    // null while there is none
    bool IsDead() const;
    static void Warn(uint32_t id, std::string_view row);
    static void Ball(uint32_t id, std::string_view row);

    // ---- The window and the page of awakening: ZelkW5CimeliaUi.cpp
    static constexpr uint32_t NoFlagText = 81113, NotCimeliaText = 10834, AwakenedText = 10826, LevelText = 10831,
                              SlotLockedText = 11142, CancelConfirmText = 40263, DoneText = 9346, CancelFailText = 9354,
                              NoneAwakeText = 1244, NotOpenText = 91859, NewObjectText = 79421, BagWakeText = 25082,
                              BagNoFlagText = 25361, PutLevelText = 11141, DescText = 76505;

    Page Tab = Page::None;
    // Counts changes from hidden to shown; calling Show on an open window does not raise it.
    int32_t Opens = 0;
    Ref<Box> WindowRect, CloseRect;
    Ref<ZelkW5Button> PutBackButton, FuKeButton;

    bool Show();    // whether it is shown; the bag opens with it
    void Hide();
    void Toggle();
    bool OpenPage(Page page);
    // The one place that changes Tab, so that the parts of each page and the tip follow it. Show
    // must have run first if the page is to be visible.
    void SetTab(Page page);
    void ClickCompose() { SetTab(Page::Compose); }
    void Refresh();
    void ClickSlot(int32_t x, bool right);
    // The player's answer to the question of ClickSlot. It takes an id, as the item may have
    // changed or gone in the meantime.
    void CancelConfirmed(uint32_t erid, bool right);
    void ClickPutBack();
    void Hover(int32_t x, bool on);
    // Static because the bag's claim has no window at hand; it works through Instance and gives
    // false while there is none.
    static bool BagClick(const ItemPtr& item);
    // Meant to be called again and again: Update does so each time, and _bound decides whether
    // there is a module to join.
    void Bind() { _bound.Now(); }
    void Unbind();

    bool Shown() const;
    // Lists those of the three windows that are on screen at the moment.
    std::vector<Ref<Box>> HitPanels() const;
    bool TabWakeActive() const { return TabActive(0); }
    bool TabComposeActive() const { return TabActive(1); }
    bool TabStudyActive() const { return TabActive(2); }
    // This getter and the three after it use checked access, so an index of 6 or more throws.
    bool SlotLocked(size_t i) const { return _slots.at(i).Locked(); }
    bool SlotHasIcon(size_t i) const { return _slots.at(i).HasIcon(); }
    float SlotClock(size_t i) const { return _slots.at(i).Clock(); }
    Ref<Box> SlotRect(size_t i) const { return _slots.at(i).frame; }

    // ---- The page of refining: ZelkW5CimeliaUi.Compose.cpp
    static constexpr uint32_t OpenText = 53247, BothEmptyText = 8575, MainOnlyText = 10825, AssOnlyText = 10840,
                              WuxingText = 10824, MatchBestText = 8561, MatchGoodText = 8569, MatchSomeText = 8562,
                              MatchNoneText = 8574, ProgressText = 10832, FullText = 10830, NoItemsText = 1243, NoMainText = 3324,
                              NoAssText = 3310, AssLockedText = 53246, WuxingLimitText = 7050, TypeText = 76532,
                              ControlText = 9338, ShapeText = 53244, MasterLvText = 9352, AssStarText = 9337,
                              CountFullText = 43625, NoPointsText = 43624, NoExpText = 76533, AskUseExpText = 78527,
                              AskExpText = 78528, AskPointsText = 43623, AskSureText = 78529, AskBindText = 78530,
                              PutNoFlag13Text = 11460, ImprintText = 25560, PutControlText = 11138, PutNotAwakeText = 11134,
                              GodMainText = 47032, PetNoHireText = 10582, NoHireText = 24961, OtherOwnerText = 91854,
                              EquipLockText = 86262, CountCaption = 76506, StarCaption = 91817, NeedExpCaption = 76507,
                              AllExpCaption = 76508, RowsCaption = 76509, RateCaption = 76510;
    static inline const Color MatchGreen = Color::Of(85, 192, 110), MatchRed = Color::Of(255, 68, 69);
    // Static like the colours above, so a change applies to the class as a whole and not to one
    // window.
    static inline bool ShowWuxingText = false;    // differing elements get an explanation of their own

    /// Which effects of the main piece the side piece has too.
    struct Match {
        // One flag for each effect position, all false until a match is found.
        std::array<bool, 8> At = {};
        int32_t Same = 0, Total = 0;
    };
    static Match Matching(const ItemPtr& main, const ItemPtr& side);
    static int32_t BaseNum();        // refinings of a day that cost no points
    static int32_t OverstepNum();    // those beyond them
    static int32_t OverstepMoney(int32_t n);
    static int32_t ShapeLv(int32_t id);    // -1: none

    uint32_t ExplainTextId = 0;
    std::string ExplainText;
    int32_t MatchCount = 0, MatchTotal = 0, RowsShown = 0, Composes = 0;
    std::vector<std::string> LastAskLines;
    Ref<Box> ComposeRect;
    Ref<ZelkW5Button> ComposeOkButton, ComposePutBackButton, PreviewButton;

    void ComposeShow(bool show);
    void RefreshCompose();
    void ClickComposeSlot(int32_t x, bool right);
    void ComposeHover(int32_t x, bool on);
    bool CanPutCompose(const ItemPtr& item, int32_t x, std::string_view row) const;    // tells the player why not
    bool BagToCompose(const ItemPtr& item);
    void ClickComposePutBack();
    void ClickOk();
    void OnComposeDone(const ItemPtr& item);
    // Or-ing keeps a mark that is already set: a later change in another panel must not erase it
    // before the page has been redrawn.
    void OnItemsPanel(int32_t panel) { _compDirty |= panel == ComposePanel; }

    int64_t HunQiExpValue() const;
    int64_t ExpInLevelValue() const;
    int64_t PointsValue() const;    // -1: not known
    // An empty result means there is no id to compare with; the test's function comes before the
    // game's.
    std::optional<uint32_t> SelfGidValue() const { return SelfGid ? SelfGid() : SoulOwner::Gid(); }
    bool EquipLockedValue() const;

    bool ComposeShown() const;
    bool ComposeSlotHasIcon(size_t x) const { return _pair.at(x).HasIcon(); }
    Ref<Box> ComposeSlotRect(size_t x) const { return _pair.at(x).frame; }
    bool OkActive() const;
    std::string RowText(size_t i) const;
    bool RowMatched(size_t i) const { return _rows.at(i).matched; }
    int32_t RowPercent(size_t i) const { return _rows.at(i).percent; }
    int32_t PiPeiBadges() const;
    std::string CountText() const { return ValueText(0); }
    std::string StarText() const { return ValueText(1); }
    std::string NeedExpText() const { return ValueText(2); }
    std::string AllExpText() const { return ValueText(3); }
    bool StarFxPlaying() const;

    // ---- The preview of the next star, and the report of a new one: ZelkW5CimeliaUi.Stars.cpp
    static constexpr uint32_t StarUpText = 10827;
    using RowTexts = std::array<std::string, 4>;    // name and value before, name and value after

    // Names with their current values, at most RowCount of them, and an empty list for an item
    // without a pet if the module gives no effects for null.
    static std::vector<std::pair<Markup, Markup>> EffectPairs(const ItemPtr& item);
    // In the same order as EffectPairs, so that equal indexes mean the same effect. With fullMatch
    // each effect counts as matched in all refinings; otherwise its recorded share is used.
    static std::vector<Markup> NextStarValues(const ItemPtr& item, bool fullMatch);
    // ini is the value the effect began with and old the present one. b must hold three
    // coefficients and newLvTotal must not exceed honorMax, or old is returned unchanged. matchPer
    // scales the growth, from 0 for none to 1 for all of it.
    static float LevelupPropValue(float ini, float old, int32_t newLvTotal, bool multi, std::span<const float> b, float matchPer,
                                  int32_t funcType, int32_t honorMax);

    void BuildSubWindows();
    void ClickPreview();
    // Fills the left side of the star window with the present values, but does not show it.
    void StarUpdateData(const ItemPtr& item);
    // Handler of the module's StarUp. It writes the right side and raises the window; the second
    // argument is not used.
    void OnStarUp(const ItemPtr& item, bool pastLimit);
    void ClosePreview();
    void CloseStar();    // not while the player is dead
    // Closes both windows even if the player is dead; Update calls it when the player is no longer
    // in the world.
    void CloseSubWindows();
    // Takes the Esc handlers back. They hold a plain this, so it has to happen before the window
    // is gone.
    void ReleaseSubWindows();

    bool PreviewShown() const;
    bool StarShown() const;
    Ref<Box> PreviewRect() const { return _preview.Rect; }
    Ref<Box> StarRect() const { return _star.Rect; }
    std::string StarName() const;
    std::string StarNumber() const;
    RowTexts PreviewRow(size_t i) const { return _preview.Row(i); }
    RowTexts StarRow(size_t i) const { return _star.Row(i); }

    void Build() override;    // ZelkW5CimeliaUi.Layout.cpp
    void Update() override;
    void Destroyed() override;

private:
    struct CompRow {
        Ref<Label> label;
        Ref<ZelkW5Bar> bar;
        Ref<Box> badge;    // unset when the game lacks its picture
        bool matched = false;
        int32_t percent = 0;
    };
    // The labels of one comparison window, all unset until BuildSubWindows has run. The methods
    // are const because they change the widgets behind the references, not the references.
    struct Compare {
        Ref<Box> Rect;
        Ref<Label> Name, Star;
        std::array<Ref<Label>, RowCount> LeftName, LeftValue, RightName, RightValue;

        void FillLeft(const ItemPtr& item) const;    // the right side gets only the names
        void Raise() const;
        RowTexts Row(size_t i) const;
    };

    void BuildWake(const Ref<Box>& page);
    void BuildCompose(const Ref<Box>& page);
    void BuildRows();
    // Returns the finished set of labels. The callback close is what the window's own closing
    // runs, so each window can have its own rule.
    Compare BuildCompare(std::string_view name, std::string_view titleKey, bool nameLine, std::function<void()> close);

    std::vector<Base::Subscription> Join(Module& module);
    bool TabActive(size_t i) const;
    void StyleTabs();
    void DropOnSlot(const ItemPtr& held, int32_t x);
    void Take(const ItemPtr& item, bool toBag);
    void OnReturned(int32_t op, int32_t success, int32_t error, std::optional<uint32_t> erid);

    ItemPtr Piece(int32_t x) const;    // of the pair; null too when it holds no pet
    std::string ValueText(size_t line) const;
    void SetExplain(uint32_t id, const std::string& gameText);
    void UpdateExplain(bool afterCompose);
    void RebuildRows(const ItemPtr& main, const ItemPtr& side);
    void ToBag(const ItemPtr& item) const;
    // A text id, or 0, by which the caller can test and tell the reason in one step.
    uint32_t Refusal(const ItemPtr& main, const ItemPtr& side) const;    // 0: none
    void Confirm(const ItemPtr& main);
    void Ask(uint32_t keyId, std::vector<std::string> lines);
    void Optimize();

    Module* _module = nullptr;
    // Its callbacks use this, and Join writes _deathTest, which is declared later and so not yet
    // constructed when _bound is. They must therefore not run from the constructor; Bind starts
    // them.
    ZelkW5Follower<Module> _bound;
    // The value inside is not read. What counts is whether the pointer still exists, which the
    // module's Dead callback tests through a weak pointer.
    std::shared_ptr<bool> _deathTest;    // the module asks this window only as long as it exists
    std::array<Ref<ZelkW5Button>, 3> _tabs;
    std::vector<Ref<Node>> _wakeParts;
    // The position in the array is the slot number asked of the module, so the order must be kept.
    std::array<SoulCell, SlotCount> _slots;
    ZelkW5Refresh _refresh{0.1f};
    CellTip _tip;

    std::array<SoulCell, 2> _pair;
    std::array<uint32_t, 2> _drawnPair = {};    // their items
    std::array<CompRow, RowCount> _rows;
    std::array<Ref<Label>, 4> _values;
    ZelkW5Signature<int32_t, bool, int64_t, int32_t, int64_t> _drawnValues;
    Ref<Label> _explain;
    Ref<ZelkW5UiHox> _starFx;
    double _warnAt = -100;
    int64_t _question = -1;
    // True from the start, so that the first drawing of the compose page is not taken for an
    // unchanged one.
    bool _compDirty = true;

    Compare _preview, _star;
};

}
