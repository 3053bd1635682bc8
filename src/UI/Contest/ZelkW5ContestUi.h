/*
 * Declares one window class whose methods are spread over several source files by subject: the
 * boxes, the shop and the report. They share the followers for the two modules, the boxes, which
 * stay unset where building failed, and the dirty flags, which module events set and the redraw
 * methods clear. Build must run before there is anything to show; after that Update drives
 * everything. The public text getters read what the labels show, so they follow a module's change
 * only after the next redraw.
 */
#pragma once

#include "Base/DateTime.h"
#include "Base/TextTable.h"
#include "UI/Contest/ExchangeShop.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::Contest {
// Forward declarations are enough, since the header uses the modules only as pointers and template
// arguments.
class ZelkArena;
class ZelkBattlefield;
}

namespace Zelk::Protocol::Game {
struct ZcRealTimeInfo;
}

namespace Zelk::UI {

class ZelkW5WindowDragAny;
/// The arena's boxes, the honour shop, and the battlefield's report with its button. It shows what the two modules say, and is
/// built by the legacy window that it stands in for.
class ZelkW5ContestUi : public ZelkW5Feature<ZelkW5ContestUi> {
public:
    using Lines = std::array<Ref<Label>, 3>;

    // WaitTop is the distance from the top edge at which ClearOfRankButton starts a box; the
    // mobile layout uses 3 instead.
    static constexpr float WaitW = 200, WaitH = 86, TipW = 176, TipH = 80, WaitTop = 10, ExW = 330, RepW = 680, RepH = 622;
    static constexpr int32_t Cols = ExchangeGrid::Columns, Rows = ExchangeGrid::Cells / Cols;
    // MaxScore is the camp score at which a bar is full, not a limit on the score that is written
    // beside it.
    static constexpr float CellPitch = ExchangeGrid::Pitch, MaxScore = 300000;
    static constexpr uint32_t MouseItemText = 1173;
    static inline const Color RowCol = Color::Of(203, 229, 252), RedCol{0.93f, 0.33f, 0.28f, 1}, BlueCol{0.36f, 0.64f, 1, 1};

    // Shared by the whole class and asked on each refresh of the time; while it is empty the
    // server's clock is used.
    static inline std::function<int64_t()> NowOverride;    // Unix seconds
    // When set, its scene id decides whether the report's button is offered, ahead of fixed
    // modules and the client.
    static inline std::function<int32_t()> SceneHook;

    static bool Active();
    static Ref<ZelkW5ContestUi> Build(const Ref<ZelkGameUi>& ui);
    static Ref<ZelkW5ContestUi> BuildOn(const Ref<Box>& root, const Ref<ZelkGameUi>& ui);
    ZelkW5ContestUi();

    void Build() override;
    void Update() override;
    void UseModules(Contest::ZelkArena* a, Contest::ZelkBattlefield* b);    // instead of the player's, from now on
    // One full pass over all boxes. Unless the modules are fixed or SceneHook is set, Ui and its
    // client must exist, because the scene id is read from them.
    void RedrawAll();
    std::vector<Ref<Box>> HitPanels() const
    {
        return ZelkW5Pieces::ShownOf({WaitRect, TipRect, ExchangeRect, ReportRect, RankButtonRect});
    }

    // Each is unset when it could not be built.
    Ref<Box> WaitRect, TipRect, ExchangeRect, ReportRect, RankButtonRect;

    // What both generations do alike. Without an arena a box is hidden.
    static void ShowWaitLines(const Ref<Box>& box, const Lines& lines, const Contest::ZelkArena* arena);
    static void ShowTipLines(const Ref<Box>& box, const Lines& lines, const Contest::ZelkArena* arena);
    static std::string LinesText(const Ref<Box>& box, const Lines& lines);
    static bool OffersReport(const Contest::ZelkBattlefield* field, int32_t scene);
    static Markup PlaceText(uint32_t place);

    // ---- The arena's boxes and the report's button
    void WaitClicked();
    void RankClicked();
    void WaitBoxForTest(bool on);
    bool WaitOpen() const { return ZelkW5Pieces::IsShown(WaitRect); }
    bool TipOpen() const { return ZelkW5Pieces::IsShown(TipRect); }
    std::string WaitText() const { return LinesText(WaitRect, _waitLines); }
    std::string TipText() const { return LinesText(TipRect, _tipLines); }
    bool ConfirmShown() const { return bool(_confirm.Box()); }
    // The message outlives its question, so the test is needed to avoid returning the text of an
    // earlier one.
    std::string ConfirmText() const { return ConfirmShown() ? _confirmMessage.Shown() : ""; }
    bool RankButtonShown() const { return ZelkW5Pieces::IsShown(RankButtonRect); }
    bool WaitOverlapsRankButton() const;

    // ---- The honour shop: ZelkW5ContestUi.Shop.cpp
    static float ExH();
    void RedrawExchange();
    void ClickCell(int32_t k, bool right = false);
    void HoverCell(int32_t k, bool on);
    void ExchangeOk();
    void CloseExchange();
    bool ExchangeOpen() const { return ZelkW5Pieces::IsShown(ExchangeRect); }
    std::string ExchangeScore() const { return ZelkW5Pieces::TextOf(_exScore); }
    std::string ExchangePage() const { return ZelkW5Pieces::TextOf(_exPage); }
    // True only with a grid and an open question. ExchangeOk and ExchangeConfirmText rely on it
    // before they use the question.
    bool ExchangeConfirmShown() const { return _grid && _grid->Question(); }
    std::string ExchangeConfirmText() const;
    std::string ExchangeHead() const;
    std::string ExchangeRow(int32_t k) const;
    std::shared_ptr<Sprite> ExchangeIcon(int32_t k) const { return _grid ? _grid->Icon(k) : nullptr; }
    Ref<Box> ExchangeCell(int32_t k) const { return _grid ? _grid->CellRect(k) : nullptr; }
    // Gives -1 when the grid was not built, since 0 would be a valid cell.
    int32_t TipShown() const { return _grid ? _grid->TipShown : -1; }

    // ---- The report: ZelkW5ContestUi.Report.cpp
    /// On which days there is a battle, and for how many minutes. Bit 0 is Sunday.
    struct BattleParams {
        // By default 127, binary 1111111, sets all seven days for battle A with 20 minutes each,
        // and 0 gives battle B no day at all.
        int32_t AWeek = 127, ALong = 20, BWeek = 0, BLong = 90;

        static BattleParams Parse(const Base::ConfigText& config);
        static const BattleParams& Current();
        // The fields are in minutes but the result is in seconds, as LeftTimeText expects it: 90
        // becomes 5400.
        int64_t LengthSeconds(Base::DateTime date) const;
    };
    // Text keys of the personal figures. The index ties each key to its label in _role and to the
    // value that ShowReport puts there, so all three must be reordered together.
    static constexpr std::array<const char*, 6> RoleKeys = {"RP_TOTAL",    "RP_TEAM", "RP_RANK",
                                                            "RP_DEFEATED", "RP_MOB",  "RP_DAILY"};

    // Takes its times as arguments and reads no clock. Begin and now are Unix seconds, and a begin
    // of 0 means that no start is known.
    static Markup LeftTimeText(int64_t beginUnix, int64_t nowUnix, int64_t battleSeconds);
    void RedrawReport();
    void RefreshTime();
    void CloseReport();
    bool ReportOpen() const { return ZelkW5Pieces::IsShown(ReportRect); }
    std::string RedScoreText() const { return ZelkW5Pieces::TextOf(_red.Score); }
    std::string BlueScoreText() const { return ZelkW5Pieces::TextOf(_blue.Score); }
    // From 0 to 1, as CampTotal::Show caps it from above; 0 also when the bar was not built.
    float RedFill() const { return _red.Bar ? _red.Bar->Fill().Amount : 0; }
    float BlueFill() const { return _blue.Bar ? _blue.Bar->Fill().Amount : 0; }
    std::string TimeText() const { return ZelkW5Pieces::TextOf(_time); }
    std::string Role(int32_t i) const { return size_t(i) < _role.size() ? ZelkW5Pieces::TextOf(_role[size_t(i)]) : ""; }
    std::string Hero(int32_t row, int32_t col) const;
    std::string ReportHead() const;
    std::string ReportRow(int32_t i) const;

private:
    struct CampTotal {
        Ref<Label> Score;
        Ref<Image> Bar;
        // Without a score the label is emptied and the bar goes to 0. It is const because it
        // changes the widgets and not the references to them.
        void Show(std::optional<uint32_t> score) const;
    };

    // ZelkW5ContestUi.Layout.cpp
    void BuildWait();
    void BuildTip();
    void BuildExchange();
    void BuildReport();
    void BuildCamps(const Ref<Box>& window, float top);
    void BuildPersonal(const Ref<Box>& window, float top);
    void BuildHeroes(const Ref<Box>& window, float top);
    void BuildRankButton();

    void SyncConfirm();
    void PlaceRankButton();
    void ClearOfRankButton(const Ref<Box>& box);
    Ref<Box> Badge() const;    // while it is seen
    void Raise(const Ref<Box>& window);
    void Buy(int32_t rowId);
    void TurnPage(bool forward);
    void ShowReport(const Protocol::Game::ZcRealTimeInfo* report);

    // Unset means that the running modules are looked up; set, it overrides them even with null
    // pointers. It stands before the followers because their lookups read it and members are
    // initialised in this order.
    std::optional<std::pair<Contest::ZelkArena*, Contest::ZelkBattlefield*>> _fixed;
    ZelkW5Follower<Contest::ZelkArena> _arena;
    ZelkW5Follower<Contest::ZelkBattlefield> _battlefield;

    Lines _waitLines, _tipLines;
    // Its Moved flag tells RedrawAll to stop placing the tip box.
    Ref<ZelkW5WindowDragAny> _tipDrag;
    ZelkW5Ticket _confirm;
    Markup _confirmMessage;
    // Set when the question is shown and cleared by an answer. If it is still set with no question
    // open, SyncConfirm cancels at the arena.
    bool _confirmAsked = false;

    Ref<ExchangeGrid> _grid;
    Ref<Label> _exScore, _exPage;
    // Unscaled engine time of the last opening, handed on to the Escape handling; -1 before the
    // first.
    double _exAt = -1, _repAt = -1;
    // Both start as true, so the first pass draws without waiting for an event.
    bool _exDirty = true, _repDirty = true;

    CampTotal _red, _blue;
    Ref<Label> _time;
    std::array<Ref<Label>, 6> _role;
    // Ten rows of six cells. The column order is that of HeroColumn in the report's source, and
    // Hero uses the same indices.
    std::array<std::array<Ref<Label>, 6>, 10> _hero;
};

}
