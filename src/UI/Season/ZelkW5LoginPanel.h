/*
 * One page of the calendar is shown through widgets that Build makes once and Refresh fills again
 * and again. The panel keeps no calendar data of its own; it asks its window for the tasks each
 * time and remembers only what it drew last.
 */
#pragma once

#include "UI/Season/TalvorPieces.h"
#include "UI/Season/ZelkW5DayCell.h"
#include "UI/W5Kit/ZelkW5Signature.h"

namespace Zelk::Talvor {
class ZelkTalvorTasks;
}

namespace Zelk::UI {

class ZelkW5TalvorUi;

/// The login calendar as a tab of the events centre: a page of days, and today's reward to claim.
class ZelkW5LoginPanel : public Engine::Component {
public:
    // CellCount is also the length of a page. It should stay a multiple of Cols, because the
    // grid's height comes from a whole-number division: 32 cells would still count as 3 rows.
    static constexpr int32_t Cols = 10, CellCount = 30;
    static constexpr float CellW = 80, CellH = 92, Gap = 8;

    // Index counts from 0, but First is a day and counts from 1. Days may be fewer than the cells
    // on the last page.
    struct Page {
        int32_t Index = 0, Pages = 1, First = 1, Days = 1;
        bool operator==(const Page&) const = default;
    };
    static Page LoginPage(int32_t length, int32_t today, int32_t cells);    // the one that has today

    static Ref<ZelkW5LoginPanel> Build(const Ref<Box>& parent, const Ref<ZelkW5TalvorUi>& u, float width, float height);

    void Refresh();    // as often as its window likes
    // Redraws in any case, but sends a claim only for a day above 0.
    void Claim(int32_t day);

    Ref<Box> Rect;
    std::array<Ref<ZelkW5DayCell>, CellCount> Cells;

    // For tests.
    Ref<ZelkW5DayCell> Cell(int32_t day) const;
    std::string StateText() const { return TalvorPieces::IsOn(_state) ? TalvorPieces::TextOf(_stateText) : ""; }
    std::string SubText() const { return TalvorPieces::TextOf(_sub); }
    std::string NextText() const { return TalvorPieces::TextOf(_next); }
    std::string ResultText() const { return TalvorPieces::TextOf(_result); }
    std::string TodayCaption() const { return TalvorPieces::TextOf(_caption); }
    std::string DoneText() const { return TalvorPieces::TextOf(_done); }
    bool ClaimOn() const { return TalvorPieces::IsUsable(_claim); }
    bool ClaimShown() const { return TalvorPieces::IsOn(_claim); }
    void ClickClaim() const { TalvorPieces::PressButton(_claim); }

private:
    // ZelkW5LoginPanel.Layout.cpp
    void BuildHead();
    void BuildGrid(float width);
    void BuildToday(float width);
    void BuildState(float width);

    Talvor::ZelkTalvorTasks* Tasks() const;
    void OnClaimToday();
    void OnRetry();
    void FillDays(const Talvor::ZelkTalvorTasks& m);
    void FillToday(const Talvor::ZelkTalvorTasks& m, bool trial);

    Ref<ZelkW5TalvorUi> _u;
    Ref<Box> _grid, _state;
    Ref<Label> _sub, _next, _caption, _done, _result, _stateText;
    Ref<ZelkW5Button> _claim, _retry;
    ZelkW5RewardCell::Three _rewards;
    ZelkW5Signature<const void*, int32_t, bool, bool> _sig;
    // Kept apart from _sig so that the running countdown does not refill the cells each time it
    // changes.
    ZelkW5Signature<int64_t> _nextSig;
};

}
