/*
 * Declares the panel and splits its work in two: one source builds and places the parts, the other
 * fills them from the task model. Its window makes it through Build and then calls Refresh, while
 * Select lets other code switch between day and week. The reading methods answer from the drawn
 * labels and parts, so tests see what the panel shows and not what the model holds.
 */
#pragma once

#include "UI/Season/TalvorPieces.h"
#include "UI/Season/ZelkW5TaskRow.h"
#include "UI/Season/ZelkW5WeeklyChestCell.h"
#include "UI/W5Kit/ZelkW5Signature.h"

namespace Zelk::Talvor {
class ZelkTalvorTasks;
}

namespace Zelk::UI {

class ZelkW5TalvorUi;

/// The tasks tab of the events centre: the day's tasks, or the week's below its chests.
class ZelkW5TasksPanel : public Engine::Component {
public:
    // The band's rule text ends at 120 + 36 = 156, just inside this height.
    static constexpr float BandH = 158, ChestGap = 12;

    static Ref<ZelkW5TasksPanel> Build(const Ref<Box>& parent, const Ref<ZelkW5TalvorUi>& host, float width);

    void Refresh();    // as often as its window likes
    // Needs a built panel. A value other than Weekly selects the daily tab.
    void Select(uint8_t period);
    uint8_t Period() const;

    Ref<Box> Rect;
    Ref<ZelkW5TabBar> Sub;
    Ref<ZelkW5NotifyDot> DailyDot, WeeklyDot;
    std::array<Ref<ZelkW5WeeklyChestCell>, 3> Chests;

    // For tests.
    std::vector<Ref<ZelkW5TaskRow>> Rows() const;    // that are shown
    Ref<ZelkW5TaskRow> Row(uint16_t task) const;
    bool BandShown() const { return TalvorPieces::IsOn(_band); }
    std::string WeeklyPointsText() const { return BandShown() ? TalvorPieces::TextOf(_wPoints) : ""; }
    // -1 tells a hidden band from a bar that stands at 0.
    float WeeklyBarValue() const { return BandShown() ? _wBar->Value : -1; }
    float MarkX(int32_t index) const;    // -1: there is none
    std::vector<std::string> MarkLabels() const;
    std::string StateText() const { return TalvorPieces::IsOn(_state) ? TalvorPieces::TextOf(_stateText) : ""; }
    std::string ResetText() const { return TalvorPieces::TextOf(_reset); }
    std::string ResultText() const { return TalvorPieces::TextOf(_result); }
    std::string SummaryText() const { return TalvorPieces::TextOf(_summary); }
    bool RetryShown() const { return _retry->MyNode().Active(); }

private:
    using Module = Talvor::ZelkTalvorTasks;
    static constexpr float BarX = 16;

    // ZelkW5TasksPanel.Layout.cpp
    void BuildHead();
    void MakeRows(size_t count);    // hidden, as many as are missing
    void PrepareRows();
    void BuildBand();
    void BuildState();
    void BuildFoot();
    void MakeRoomForBand(bool band);

    // Null without a host or while the host has no model, so callers check it before use.
    Module* Tasks() const;
    void OnClaim(uint16_t task);
    void OnChest(uint8_t index);
    void OnRetry();
    void Redraw();
    void Rebuild(const Module& m);
    void FillRows(const Module& m, std::vector<Protocol::Game::TalvorTaskInfo> tasks);
    void FillBand(const Module& m);
    void FillResult(const Module& m, bool listed);

    Ref<ZelkW5TalvorUi> _u;
    Ref<Box> _content, _listR, _state, _band;
    Ref<Engine::Ui::ScrollView> _scroll;
    Ref<Label> _stateText, _reset, _summary, _rule, _result, _wPoints;
    Ref<ZelkW5Button> _retry;
    Ref<ZelkW5Bar> _wBar;
    // FillBand uses one index for the marks and the chests, so both arrays must have the same
    // length.
    std::array<TalvorPieces::BarMark, 3> _wMarks;
    // Shown rows come first in list order, followed by any hidden spares.
    std::vector<Ref<ZelkW5TaskRow>> _rows;
    // Both are set while building. FillBand places the marks along _barW, so a later change of
    // width would need the layout redone.
    float _w = 0, _barW = 0;
    // In order: the model's address, its change counter, the period, the turning of day and week,
    // and whether a re-roll is possible. The address makes a new model redraw even if its counter
    // is the same.
    ZelkW5Signature<const void*, int32_t, uint8_t, bool, bool, bool> _sig;
    ZelkW5Signature<int64_t, uint8_t> _resetSig;
};

}
