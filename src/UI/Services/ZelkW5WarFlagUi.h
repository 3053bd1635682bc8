#pragma once

#include "Features/Forge/ZelkWarFlag.h"
#include "UI/Items/WorkPane.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"

namespace Zelk::UI {

/// Training a war inscription: its attributes beside those of the last roll, its score, its rank and the cost.
class ZelkW5WarFlagUi : public ZelkW5Feature<ZelkW5WarFlagUi> {
public:
    static constexpr Vec2 Win{430, 444};
    static constexpr Color TitleCol{251 / 255.0f, 251 / 255.0f, 191 / 255.0f, 1};
    static constexpr float MinFlagScore = 775;

    ZelkW5WarFlagUi();
    static bool Ready(const ZelkGameUi& ui);
    void Build() override;    // ZelkW5WarFlagUi.Layout.cpp, as the next
    static bool ArtLoaded();

    void Show();
    void Hide();
    void Toggle() { Open() ? Hide() : Show(); }
    void Redraw();                        // without a roll
    void Click(std::string_view name);    // "feed", "save", "cancel", "close", "auto", "onur", "puan"
    void OnFeed() { Click("feed"); }
    void OnSave() { Click("save"); }
    bool Takes(const ZelkItemCell& cell) const { return _pane.Takes(cell); }
    bool HandleUse(ZelkItemCell& cell);
    std::string LevelTip() const;

    // ---- The rules: ZelkW5WarFlagUi.Rules.cpp
    static float Ranking(float cur, float max);    // the share of players that a score beats
    static float Weight(int32_t effectId);
    static uint32_t LevelText(int32_t level) { return uint32_t(84331 + (level >= 1 && level <= 20 ? level : 1)); }
    static int32_t ScoreNeeded(int32_t level);
    static int32_t CostOf(int32_t level, float rankPercent, int32_t trainedToday);
    float RankPercent(float score) const;    // 10 to 100
    Markup RankText(float score) const;

    // ---- What is seen
    float Score = 0;
    int32_t Cost = 0;
    bool Onur = true, Auto = false;    // pays with honour; a worse roll is cancelled by itself
    Ref<Label> NameLabel;
    bool Open() const { return _pane.Open(); }
    double OpenedAt() const { return _pane.openedAt; }
    Ref<Box> WindowRect() const { return _pane.win; }
    Ref<ZelkItemCell> Cell() const { return _pane.cells.front(); }
    bool FeedShown() const;
    bool SaveShown() const;
    int32_t SolidStars() const;
    int32_t LineStars() const;
    std::string View() const;
    std::string NewView() const;
    std::string BoxView() const;

    void Update() override;
    void Destroyed() override { Hide(); }

private:
    /// A rolled number, and whether it is better or worse.
    struct Change {
        Ref<Label> Value;
        Ref<Image> Up, Down;

        void Show(const std::string& text, int64_t by) const;
    };
    struct Row {
        Ref<Label> Name, Value, NewName;
        Change Rolled;
        int32_t Number = 0;
    };

    void BuildGrounds();
    void BuildFlag();
    void BuildRows();
    void BuildPayment();
    void BuildButtons();
    void Boxes();
    void ShowButtons(bool save);
    void ShowFlag(const Items::ZelkItem& flag);
    void OnTrained(int32_t kind, const Ztl::ZelkWarFlagResult& result);
    void OnMaxScore(int32_t kind, int32_t max);

    WorkPane _pane;
    std::array<Row, Ztl::ZelkWarFlagResult::Attributes> _rows;
    std::vector<Ref<Image>> _solid, _line;    // stars
    Ref<Label> _level, _attributes, _honour, _points, _ranking;
    Change _newScore;
    Ref<Image> _honourMark, _pointsMark, _autoMark;
    Ref<ZelkW5Button> _feed, _save;
    uint32_t _rolled = 0;    // the flag whose new values may be saved; 0: none
    float _newScore0 = 0, _maxScore = MinFlagScore;
    ZelkW5Follower<Ztl::ZelkWarFlag> _m;
};

}
