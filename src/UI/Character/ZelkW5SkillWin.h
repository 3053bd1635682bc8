/*
 * Declares a skill window that draws what an older UI decides: _legacy says whether it is open and
 * receives selections and learn requests. Tick is the driver; it gathers slot indices into
 * _listed, then fills the rows and stage cards from them. Selected is shared by the list, the
 * cards and the learn question, and holds a slot index, not a row number. The rectangles are
 * static functions of W and H, so they can be asked for without a window.
 */
#pragma once

#include "Engine/Ui/Handlers.h"
#include "Engine/Ui/ScrollBar.h"
#include "UI/Character/SkillTexts.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Refresh.h"
#include "UI/W5Kit/ZelkW5Windows.h"

namespace Zelk::UI {

class ZelkSkillDrag;
class ZelkSkillRow;
class ZelkSkillUi;
class ZelkW5MoneyRow;
class ZelkW5SkillWin;
class ZelkW5Slot;
class ZelkW5TabBar;

/// Tells the skill window of clicks on the icon of a stage.
class ZelkW5StageClick : public Engine::Component, public Engine::Ui::ClickHandler {
public:
    // Until this has run, _window is null and clicks are ignored.
    void Init(ZelkW5SkillWin* window, int32_t stage) { _window = window, _stage = stage; }
    void PointerClicked(PointerEvent& e) override;

private:
    ZelkW5SkillWin* _window = nullptr;    // lasts as long as the host, below which this stands
    int32_t _stage = 0;
};

/// The skill window: a list of skills, and for the selected one its three stages of ten levels. ZelkSkillUi says when it is open.
class ZelkW5SkillWin : public ZelkW5HostedWin {
public:
    using Slot = Skills::ZelkSkillSlot;

    // The columns add up: RightX is the left margin 18 + ListW 300 + ColGap 16 = 334.
    static constexpr float TabY = 62, Top = 112, ListW = 300, ColGap = 16, RowH = 64, RowSlot = 48, StripH = 34;
    // CardY leaves 14 below the strip: 112 + 34 + 14 = 160. A change to Top or StripH has to be
    // carried over by hand.
    static constexpr float CardH = 176, CardGap = 12, StageSlot = 56, StudyW = 56, RightX = 334, CardY = 160;
    // Negative, so it cannot be mistaken for a slot's index. FillRow counts on SlotAt giving null
    // for it.
    static constexpr int32_t SuicideRow = -14;    // in place of a slot's index
    static constexpr Color NameCol{1, 1, 0.6f}, DimName{0.8f, 0.8f, 0.8f};
    // Slot indices in the order of the rows on the second tab. They all start from 48, where
    // Collect ends the class slots, so no skill is listed on both tabs.
    static constexpr int32_t OtherOrder[] = {64, 65, 66, 48, 49, 50, 51, 52, 53, 54, 55, 56, 57, 58, 59, 60};

    // Returns null when the host has no UI yet.
    static std::unique_ptr<ZelkW5SkillWin> Build(ZelkW5Windows& host);
    static std::unique_ptr<ZelkW5SkillWin> Create(const Ref<Box>& parent, const Ref<ZelkSkillUi>& legacy,
                                                  const Ref<ZelkW5Windows>& host);
    ZelkW5SkillWin();

    Ref<ZelkW5Window> Win;
    Ref<ZelkW5TabBar> Tabs;
    Ref<ZelkW5MoneyRow> Money;
    Ref<Box> ListPanel, DetailPanel, StripPanel;
    // A slot's index, or -1 for none. Tick replaces -1 and indices no longer listed by the first
    // listed slot.
    int32_t Selected = -1;

    // ---- The list: ZelkW5SkillWin.cpp
    void Tick() override;
    Ref<Box> HitRect() const override;
    void Select(int32_t slot);
    const Slot* Sel() const;    // null: none
    void Collect();
    void FillList();
    void FillDetail();
    Markup SkillTip(const Slot* slot, bool withNext) const;
    // This and the three getters below take fresh means on each call; FillList takes them once and
    // passes them on.
    static bool Learnable(const Slot* slot) { return slot && SkillTexts::Learnable(*slot, SkillTexts::Means::Now()); }
    static int32_t CharLevel() { return SkillTexts::Means::Now().Level; }
    static int64_t MoneyAll() { return SkillTexts::Means::Now().Money; }
    static int64_t ExpInLevel() { return SkillTexts::Means::Now().Exp; }

    // ---- The stages: ZelkW5SkillWin.Stages.cpp
    Markup StageTip(int32_t stage) const;
    void StageClick(int32_t stage, int32_t button);    // 0: left, 1: right
    void AskLearn();
    static SkillTexts::Confirmation ConfirmText(const Slot* slot);
    static int32_t StageIconLevel(int32_t stage, bool reached, int32_t levelCount);    // -1: it has no such level

    // ---- Where things stand, and the skin: ZelkW5SkillWin.Layout.cpp
    static float W();
    static float H();
    // 352 is RightX 334 plus a right margin of 18.
    static float RightW() { return W() - 352; }
    // Three cards share the width left by two gaps: for a RightW of 624 that is (624 - 24) / 3 =
    // 200.
    static float CardW() { return (RightW() - 2 * CardGap) / 3; }
    // 130 is Top 112 plus a bottom margin of 18.
    static Engine::Rect ListRect() { return {18, Top, ListW, H() - 130}; }    // from the upper left corner, all four
    static Engine::Rect StripRect() { return {RightX, Top, RightW(), StripH}; }
    static Engine::Rect CardRect(int32_t stage) { return {RightX + float(stage) * (CardW() + CardGap), CardY, CardW(), CardH}; }
    // 350 is 14 below the cards (160 + 176 + 14), and 368 adds the bottom margin of 18.
    static Engine::Rect DetailRect() { return {RightX, 350, RightW(), H() - 368}; }
    void Dress();
    static void DressMoney(const Ref<ZelkW5MoneyRow>& row);    // as this window's, for other windows too
    static void DressTip(const Ref<Box>& scaled);

    // ---- What is shown, for tests.
    struct RowView {
        Ref<Box> rect;
        Ref<Image> bg, mark, hover, accent;
        Ref<ZelkW5Slot> slot;
        Ref<ZelkSkillDrag> drag;
        Ref<Label> name, lvl;
        // A slot's index or SuicideRow; -1 until FillRow's caller sets it. A hidden row keeps its
        // last value.
        int32_t index = -1;
    };
    struct Stage {
        Ref<Box> card;
        Ref<Image> plate, done;
        Ref<ZelkW5Slot> slot;
        Ref<Label> name, rank, lvl;
        Ref<ZelkW5Button> study;
        Ref<ZelkSkillRow> drag;
    };
    // Throws when there is no such row. Rows beyond ListedNow() may exist but are switched off.
    const RowView& Row(size_t i) const { return _rows.at(i); }
    const Stage& StageAt(size_t k) const { return _stages.at(k); }
    const std::vector<int32_t>& ListedNow() const { return _listed; }
    bool ListsSuicide() const { return std::ranges::count(_listed, SuicideRow) > 0; }
    std::string ExpShown() const;
    std::string DetailShown() const;
    void TestClickSuicide();

private:
    bool OnClassTab() const;
    static bool IsPassive(const Slot& slot);
    void OnOpened();
    void ClickRow(size_t i);
    Markup RowTip(size_t i) const;
    void FillRow(RowView& row, bool isOdd, const SkillTexts::Means& means) const;
    // Const because it changes just the controls that the stage points to, not the window's own
    // fields.
    void FillStage(int32_t k, const Slot& slot) const;
    bool Reached(const Slot& slot, int32_t stage) const;

    void BuildList();
    void BuildStrip();
    void BuildDetail();
    Stage BuildStage(int32_t k);
    RowView BuildRow(size_t i);
    static void PlaceStudy(const Stage& stage);
    static void DressRow(const RowView& row);
    static void DressStage(const Stage& stage);

    Ref<ZelkW5Windows> _host;
    Ref<ZelkSkillUi> _legacy;
    Ref<ZelkW5Tooltip> _tip;
    ZelkW5Follower<Skills::ZelkSkills> _sk;
    // Marked by skill events and on opening. Tick asks whether it is due while the window is open,
    // so marks made before that wait.
    ZelkW5Refresh _refresh{0.5f};
    Base::Subscription _tabChanged;
    // The open state at the last Tick, kept to notice the moment of opening.
    bool _wasOpen = false;
    std::vector<int32_t> _listed;
    // Row i shows _listed[i]. This can be longer than _listed, as rows are kept for reuse.
    std::vector<RowView> _rows;
    std::array<Stage, SkillTexts::Stages> _stages;
    Ref<Box> _content;
    Ref<Label> _exp, _expCap, _name, _desc;
    Ref<Image> _listPlate, _detailPlate, _expPlate, _divider;
    Ref<ScrollBar> _listBar;
};

}
