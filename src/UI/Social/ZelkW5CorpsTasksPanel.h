/*
 * Declares a panel that shows a corps' weekly goal, its task board and a ranking, drawn from a
 * module reached through stored functions instead of a kept pointer. Update hands straight over to
 * Refresh, and two signatures hold the values last seen, the clock apart from the rest. The
 * accessors for tests read the widgets themselves, so they report what is displayed and need a
 * panel that has been built.
 */
#pragma once

#include "UI/Season/TalvorPieces.h"
#include "UI/Social/ZelkW5CorpsSlotRow.h"
#include "UI/Social/ZelkW5CorpsTierCell.h"
#include "UI/W5Kit/ZelkW5Signature.h"

namespace Zelk::Social {
class ZelkGuild;
}
namespace Zelk::Talvor {
class ZelkTalvorCorps;
}

namespace Zelk::UI {

/// The tasks tab of the guild window: the week's goal with its tiers, the day's board, and who has done most.
class ZelkW5CorpsTasksPanel : public Engine::Component {
public:
    using Module = Talvor::ZelkTalvorCorps;
    using Info = Talvor::TalvorCorpsInfo;

    static Ref<ZelkW5CorpsTasksPanel> Build(const Ref<Box>& parent, std::function<Module*()> module,
                                            std::function<Social::ZelkGuild*()> guild);

    void Update() override { Refresh(); }
    void Refresh();
    // The info may be null here and in FillRows, while FillGoal and FillSide take a reference, so
    // those two can run only when there is an info.
    void Rebuild(const Module& m, const Info* info);
    std::string NameOf(uint32_t role, const Info* info) const;
    void OnSlot(uint8_t slot);
    // Has the shape of the tier cells' claim callback, which passes a Tier counted from 1, not an
    // index into Tiers.
    void OnTier(uint8_t tier);
    void OnRefresh();

    Ref<Box> Rect;
    std::array<Ref<ZelkW5CorpsTierCell>, 3> Tiers;

    // For tests.
    std::vector<Ref<ZelkW5CorpsSlotRow>> Rows() const;    // that are shown
    Ref<ZelkW5CorpsSlotRow> Row(uint8_t slot) const;
    std::vector<std::string> TopRows() const;
    bool GoalShown() const { return TalvorPieces::IsOn(_goal); }
    float BarValue() const { return _bar->Value; }
    // Empty while the _state box is off, whatever text its label still holds.
    std::string StateText() const { return TalvorPieces::IsOn(_state) ? TalvorPieces::TextOf(_stateText) : ""; }
    std::string ResultText() const { return TalvorPieces::TextOf(_result); }
    std::string PointsText() const { return TalvorPieces::TextOf(_points); }
    std::string MyText() const { return TalvorPieces::TextOf(_my); }
    std::string WeekLeftText() const { return TalvorPieces::TextOf(_weekLeft); }
    std::string DayLeftText() const { return TalvorPieces::TextOf(_dayLeft); }
    std::string BoardSubText() const { return TalvorPieces::TextOf(_boardSub); }
    std::string RefreshNote() const { return TalvorPieces::TextOf(_refreshNote); }
    bool RetryShown() const { return _retry->MyNode().Active(); }
    bool RefreshShown() const { return _refresh->MyNode().Active(); }
    // Being usable says nothing about being visible, so both are asked.
    bool RefreshOn() const { return RefreshShown() && TalvorPieces::IsUsable(_refresh); }
    void ClickRefresh() const { TalvorPieces::PressButton(_refresh); }
    void ClickRetry() const { TalvorPieces::PressButton(_retry); }
    void ScrollBoard(float position) const;    // 1: the top

private:
    static constexpr float BarX = 16, RefreshY = 142, ResultY = 194;
    struct TopRow {
        Ref<Label> Name, Value;
    };

    // ZelkW5CorpsTasksPanel.Layout.cpp
    void Widen(float more);    // on phones the window has more room
    void BuildGoal();
    void BuildBoard();
    void BuildState();
    void BuildSide();

    // The request receives a reference, so Act has to have a module before it calls one, and the
    // request needs no null check.
    void Act(const std::function<void(Module&)>& request);
    void FillGoal(const Module& m, const Info& info);
    void FillSide(const Module& m, const Info& info);
    void FillRows(const Module& m, const Info* info, bool listed);

    std::function<Module*()> _module;
    std::function<Social::ZelkGuild*()> _guild;
    float _barW = 540, _tierStep = 96, _listW = 604, _sideW = 236;
    Ref<Box> _goal, _boardHead, _side, _state, _content;
    Ref<Engine::Ui::ScrollView> _scroll;
    Ref<ZelkW5Bar> _bar;
    Ref<Label> _weekLeft, _points, _my, _boardSub, _dayLeft, _result, _stateText, _refreshNote, _topEmpty;
    std::array<TalvorPieces::BarMark, 3> _marks;
    std::array<TopRow, 5> _top;
    std::vector<Ref<ZelkW5CorpsSlotRow>> _rows;
    Ref<ZelkW5Button> _retry, _refresh;
    // The bare address tells which object was seen, not whether its contents changed; the other
    // values must show that.
    ZelkW5Signature<const void*, int32_t, bool, bool, bool, int32_t, size_t> _sig;
    ZelkW5Signature<int64_t, int64_t> _clockSig;
};

}
