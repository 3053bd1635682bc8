/*
 * Declares a window that reports how one match went. A caller gets it from Build, sets the
 * callbacks and hands over a MatchView through Show or Refill. The callbacks supply the clocks,
 * the title progress and the season's state, so the window needs no pointer to those sources. The
 * private half splits building from filling: the Build functions take parent boxes, the Fill
 * functions take the view or a row of it, and public getters give the contents back as plain text
 * and numbers.
 */
#pragma once

#include "UI/Season/ZelkW5MatchModel.h"
#include "UI/W5Kit/ZelkW5ModernWin.h"

namespace Zelk::UI {

/// How the last battle or arena match went: the outcome, the player's figures and rewards, and the ranking.
class ZelkW5MatchResultWin : public ZelkW5ModernWin {
public:
    static constexpr float BandH = 200, LeftW = 470, GridH = 644, RowH = 35.5f, MedalRowH = 43, ThH = 28, TileH = 64, RewH = 47;
    using Columns = std::array<float, 6>;    // the first three begin there, the others end there
    // With TableW at 948, the first column begins at 10 and the last ends at 938, which leaves a
    // margin of 10 on both sides.
    static constexpr Columns ColBf = {10, 133, 329, 680, 800, 938}, ColDt = {10, 98, 290, 664, 803, 938};

    struct Share {
        int64_t Current, Target;
    };

    static Ref<ZelkW5MatchResultWin> Build(const Ref<Box>& scaled)
    {
        return BuildRoot<ZelkW5MatchResultWin>(scaled, "W5SavasSonucu_Modern");
    }
    ZelkW5MatchResultWin();

    std::optional<MatchView> View;
    std::string BandKey;
    // Calling a std::function that was left unset throws std::bad_function_call, so each callback
    // here must be set, or tested, before it is called.
    std::function<void()> LeftClicked;
    std::function<int64_t()> ServerNow;
    std::function<double()> ClientNow;
    std::function<std::optional<Share>()> Progress;    // towards the flag bearer's title
    std::function<bool()> SeasonOk;                    // the season's window can open

    void Show(MatchView view);
    void Refill(MatchView view);

    // What it shows.
    Ref<ZelkW5EvButton> LeftButton, CloseBtn;
    Ref<Box> TableRect;
    std::string WordText() const;
    std::string ScoreLine() const;
    std::vector<std::string> StatTexts() const;
    std::vector<std::string> RewardTexts() const;
    std::vector<std::string> RowTexts() const;
    int32_t MeRow() const;    // -1: there is none
    int32_t MedalCount() const;
    std::string NoteText() const;
    std::string ProgText() const;
    float ProgFill() const;

    void BuildBody(const Ref<Box>& body) override;
    void AfterBuild() override;
    void Tick() override;

private:
    // A height of 558 holds 15 whole rows of RowH (532.5) or 12 of MedalRowH (516).
    static constexpr float InnerW = 429, TableW = 948, RowsH = 558;

    struct Tile {
        Ref<Box> rect;
        Ref<Label> first, second;
        // The default lets a Tile be brace-initialized from its first three members, leaving icon
        // empty.
        Ref<Image> icon = {};
    };
    struct Row {
        Ref<Box> r;
        Ref<Image> bg, bar, line, medal, dot;
        std::array<Ref<Label>, 6> cells;
        bool me = false;
    };
    struct Camp {
        Ref<Image> emblem;
        Ref<Label> name, score;
    };

    void BuildBand(const Ref<Box>& body);
    void BuildLeft(const Ref<Box>& left);
    void BuildTable(const Ref<Box>& right);
    Row MakeRow(size_t index);

    void Fill();
    void FillBand(const MatchView& view);
    void LayoutScore(const MatchView& view);
    float FillRewards(const MatchView& view, float y);
    float FillProgress(const MatchView& view, float y);
    void FillRows(const MatchView& view);
    void FillRow(Row& row, const MatchRow& shown, const Columns& columns, bool medal);

    Ref<Image> _band, _scorePlate, _progressFill;
    Ref<Box> _scoreRow, _progress, _rowsArea, _rowsContent;
    Ref<Engine::Ui::ScrollView> _scroll;
    Ref<Label> _word, _dash, _meTitle, _rewardsTitle, _tableTitle, _progressText, _leftNote, _tableNote, _rowsNote;
    std::array<Camp, 2> _camps;
    std::array<Tile, 6> _tiles;
    std::array<Tile, 4> _rewards;
    std::array<Ref<Label>, 6> _headings;
    std::vector<Row> _rows;
};

}
