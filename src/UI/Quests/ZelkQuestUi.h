#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"
#include "Engine/Ui/Handlers.h"
#include "Features/Quests/ZelkQuestText.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <array>
#include <set>
#include <span>
#include <vector>

namespace Zelk::Engine::Ui {
class Toggle;
}

namespace Zelk::Quests {
class ZelkQuestCue;
class ZelkQuests;
}

namespace Zelk::World {
struct AutoPathTarget;
}

namespace Zelk::UI {

class ZelkQuestTrace;

/// The quest log: the player's quests and those that could be taken, in groups on the left, and the chosen one with its rewards on
/// the right. ZelkW5QuestWin gives it another face; all state and all requests stay here.
class ZelkQuestUi : public Engine::Component {
public:
    using Quest = Quests::ZelkQuest;
    using Link = Quests::ZelkQuestText::Link;

    static Ref<ZelkQuestUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client,
                                  const Ref<ZelkMainHud>& hud);    // unset without its layout
    ZelkQuestUi();

    // ---- The window and its list: ZelkQuestUi.cpp
    Ref<ZelkUiWindow> Win;
    int32_t Selected = -1, SelectedAvailable = -1;
    bool AvailableTab = false;

    bool Open() const;
    void Toggle();
    void KeyToggle();    // the dead can't open it
    void ShowAvailable(bool available);
    void Select(int32_t id);    // and redraws at once
    void SelectLeaf(int32_t id);
    void ClickRoot(int32_t sceneType);    // likewise
    void ToggleRoot(int32_t sceneType);
    void Dirty() { _dirty = true; }
    void CueDirty(int32_t) { _dirty |= AvailableTab; }
    void Redraw();
    void ScrollList(float position);    // 1 is the top
    void AbandonSelected();             // without asking
    std::vector<Ref<Box>> HitPanels() const;

    Quests::ZelkQuestCue* Cue() const;

    static inline bool TraceSectionOn = true;
    static inline Base::Event<bool> TraceSectionChanged;
    void ClickTrace();
    void SetTraceSection(bool on);

    // For a skin.
    float RootH = 22, LeafH = 20, LabelLeft = 24, LabelRight = 10;
    float LeafPad = 0;    // for a label of several lines
    std::function<void(const Ref<Box>& row, const Ref<Label>& label, bool leaf)> RowCreated;
    std::function<Ref<Box>()> SkinRect;

    // What is seen.
    Ref<Box> RowRect(int32_t id) const;    // -1: the first group
    int32_t RowCount() const { return int32_t(_leaves.Used); }
    size_t PooledRows() const { return _roots.Rows.size() + _leaves.Rows.size(); }
    std::string RowsText() const;
    std::string RowOverlaps() const;
    std::string CutRows() const;
    std::string EmptyText() const;
    bool TraceChecked() const;
    bool TraceTickShown() const;
    bool AbandonVisible() const;

    // ---- The chosen quest: ZelkQuestUi.Detail.cpp
    static constexpr std::array RewardPictures{"item_pic", "item_pic2", "item_pic3", "item_pic4", "item_pic5"};
    static constexpr std::array RewardCounts{"awardItemNameTxt", "awardItemNameTxt2", "awardItemNameTxt3", "awardItemNameTxt4",
                                             "awardItemNameTxt5"};
    static constexpr uint32_t NameCaption = 1860, StepsCaption = 3563, StoryCaption = 3575, TraceCaption = 66473;
    static inline std::optional<Vec2> PointerOverride;
    Ref<Label> DetailLabel;
    Ref<Box> TipBox;
    int32_t CurrentLink = -1;    // that of the present goal
    int32_t HoverLinkIndex = -1;

    void Show(const Quest* quest);
    void ShowAvailableDetail(int32_t taskId);
    void FillRewards(const Quest* quest);
    void Put(size_t slot, std::string_view sprite, std::string_view tip);
    void PutItem(size_t slot, int32_t item, int32_t count);
    void ShowTip(const Markup& text);    // at the pointer; an empty one hides it
    void ItemTip(size_t slot);
    void HoverLink();
    void OnDetailClick(const PointerEvent& e);

    static Markup AvailableLeafText(int32_t taskId);
    static Markup AvailableDetailText(int32_t taskId, std::vector<Link>& links,
                                      const Quests::ZelkQuestText::SceneNames& sceneName,
                                      const std::function<bool(int32_t)>& sceneKnown);
    static Markup WindowText(std::string_view raw, const Quest* quest, std::vector<Link>& links);
    static Markup PlaceTip(int32_t scene, float x, float z);
    static std::string Printf(std::string_view format, const std::vector<std::string>& arguments);    // "%s" and "%d" in turn

    std::string DetailText() const;
    int32_t LinkCount() const { return int32_t(_links.size()); }
    std::optional<Vec2> LinkPoint(int32_t link) const;
    int32_t RewardItem(size_t slot) const { return slot < _rewards.size() ? _rewards[slot].Item : 0; }
    std::string RewardIcons() const;
    std::string TipShown() const;

    // ---- Going to a goal: ZelkQuestUi.Go.cpp
    static constexpr uint32_t MainTransAskText = 90695, MainTransRefusedText = 90719, MainTransDeadText = 7810;
    static constexpr int32_t MainTransItem = 590500;
    std::string LastGo;

    /// Tells the player why not; true also when he was asked first.
    static bool GoToQuest(const Quest* quest, std::string& message);
    bool GoLink(int32_t link);
    void GoToSelected();
    static int32_t LinkScene(int32_t linkScene, int32_t current);
    static bool SceneTransType(int32_t scene);
    static bool MainTaskTransOffered(int32_t taskId);
    static bool AskMainTaskTrans(int32_t taskId, const World::AutoPathTarget& target, const std::function<void()>& walk,
                                 int32_t linkScene);
    static void MainTaskTransOk(int32_t taskId, const World::AutoPathTarget& target, const std::function<void()>& walk,
                                int32_t linkScene);

    void Update() override;

private:
    struct PoolRow {
        Ref<Box> Rect = {};
        Ref<Label> Text = {};
        Ref<Box> Selection = {}, Main = {}, Side = {};    // of a quest
        Ref<Box> Closed = {}, Opened = {};                // of a group
        int32_t Id = -1, Scene = 0;
        float MeasuredAt = -1, TextHeight = 0;    // the width at which its text was measured
    };
    struct Pool {
        std::shared_ptr<Engine::Template> Pattern;    // null: rows are built in code
        std::vector<PoolRow> Rows;
        size_t Used = 0;
    };
    struct DrawnRow {
        Ref<Box> Rect;
        int32_t Id;    // -1: a group
        std::string Text;
    };
    struct RewardSlot {
        Ref<Image> Icon;
        Ref<Label> Count;
        Markup Tip;
        int32_t Item = 0;
    };

    void Hide();
    void RedrawActive();
    void RedrawAvailable();
    bool AddRoot(int32_t sceneType);    // whether the group is open
    PoolRow& AddLeaf(std::string name, int32_t id, const Markup& text, bool selected);
    void AddRow(const PoolRow& row, std::string text, float height);
    PoolRow& Take(Pool& pool);
    void EndRows();
    void AskAbandon();
    void Abandon(int32_t id);

    void BeginDetail(int32_t id);
    void PutRewards(int32_t exp, int32_t money, std::span<const int32_t> groups, std::span<const int32_t> counts);
    void SlotTip(size_t slot);

    // ZelkQuestUi.Layout.cpp
    void Adapt();
    void AdaptList();
    void AdaptDetail();
    void AdaptRewards();
    void AdaptTraceBox();
    void BuildTip();
    PoolRow NewRoot();
    PoolRow NewLeaf();
    void FinishRow(const PoolRow& row, bool leaf, std::function<void()> click);

    Ref<ZelkGameClient> _client;
    Ref<ZelkQuestTrace> _trace;
    ZelkW5Follower<Quests::ZelkQuests> _quests;
    ZelkW5Follower<Quests::ZelkQuestCue> _cue;
    bool _dirty = true;
    int32_t _appliedChange = -2;    // the change that has moved the selection last
    int64_t _question = -1;         // whether to give a quest up

    Ref<Engine::Ui::ScrollView> _list;
    Ref<Label> _award, _empty, _traceLabel, _tipText;
    Ref<Engine::Ui::Toggle> _traceBox;
    Pool _roots, _leaves;
    std::vector<DrawnRow> _rows;
    float _listEnd = 0;
    std::array<std::set<int32_t>, 2> _closed;    // groups, by AvailableTab

    std::vector<Link> _links;
    int32_t _linkQuestId = -1;
    std::array<RewardSlot, RewardPictures.size()> _rewards;
    bool _hoverTip = false, _itemTip = false;
};

/// Passes the clicks on the log's text to the log.
class ZelkQuestLinkClick : public Engine::Component, public Engine::Ui::ClickHandler {
public:
    Ref<ZelkQuestUi> owner;
    void PointerClicked(PointerEvent& e) override;
};

/// On the cells of the quest bag: its things can't be used or moved.
class ZelkW5QuestBagClick : public Engine::Component, public Engine::Ui::ClickHandler {
public:
    void PointerClicked(PointerEvent& e) override;
};

}
