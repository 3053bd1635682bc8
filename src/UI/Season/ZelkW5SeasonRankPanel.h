/*
 * Declares the component that shows the rank lists. Build makes the widgets and stores a callback
 * to the model; from then on Update calls Refresh, which redraws when its key changes. Select and
 * Request ask for data, while the private Show functions write it into rows and strips that are
 * kept and reused. The model and page types are only declared here, so code that looks inside them
 * must include their definitions.
 */
#pragma once

#include "Base/Event.h"
#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"
#include "UI/W5Kit/ZelkW5Signature.h"

#include <functional>

namespace Zelk::Protocol::Game {
struct TalvorRankPage;
struct TalvorRankRow;
}

namespace Zelk::Talvor {
class ZelkTalvorSeason;
struct TalvorEndRewardDef;
}

namespace Zelk::UI {

/// The season's four rank lists, a page at a time, and what the best ranks will get. Wide in the season's window, where the
/// rewards have a column; narrow in the rank window, where they have a line.
class ZelkW5SeasonRankPanel : public Engine::Component {
public:
    // RowH also gives the scroll content its height, rows times 24; MedalDigitX is the left margin
    // of the digits beside a medal.
    static constexpr float RowH = 24, MedalDigitX = 22, EndMedal = 42, EndTextX = 50;

    // The model is a callback rather than a pointer because it is asked anew at each use and may
    // return null.
    static Ref<ZelkW5SeasonRankPanel> Build(const Ref<Box>& parent, float w, float h, bool wide,
                                            std::function<Talvor::ZelkTalvorSeason*()> model);

    // The names of medals are empty where there is none.
    static Color Ink(int32_t rank);
    static std::string MedalOf(int32_t rank);
    // Takes the lower end of a reward's bracket, not a player's rank; 3 therefore gives the top 10
    // medal, not the third place's.
    static std::string TierMedalOf(int32_t top);
    static std::string MyMedalOf(int32_t list, int32_t rank);    // only where that rank gets something
    static std::shared_ptr<Sprite> Medal(const std::string& name, bool small);
    static std::string Nb(std::string_view text);    // never broken at its blanks

    // The shown list, from 1 to 4. Change it through Select, which also keeps it in range, moves
    // the tab and asks for the first page.
    uint8_t List = 1;

    void OnShown();
    void Select(uint8_t list);
    // Counts from 0, like CurPage; only the text on the panel counts from 1.
    void Request(int32_t page);
    void Refresh();
    void Update() override { Refresh(); }

    void ClickPrev();
    void ClickNext();
    void ClickRetry();

    int32_t CurPage() const;
    size_t RowsShown() const { return _rowsShown; }
    // An index that is not shown gives an empty string, so callers need no check of their own.
    std::string Row(size_t i) const;
    bool RowMine(size_t i) const;
    std::string RowMedal(size_t i) const;
    bool RankDigitShown(size_t i) const;
    std::string MyText() const;
    std::string MyMedal() const;
    std::string RuleText() const;
    std::string UpdatedText() const;
    std::string PageText() const;
    std::string EndText() const;
    std::string StateText() const;
    bool RetryShown() const;
    bool PrevOn() const;
    bool NextOn() const;
    std::vector<std::string> EndRows() const;
    std::vector<std::string> EndMedals() const;
    int32_t EndStrips() const;

private:
    using Season = Talvor::ZelkTalvorSeason;
    using Page = Protocol::Game::TalvorRankPage;
    // The widgets of one row. They are filled again for each page, so a row that is off may hold
    // old content.
    struct Line {
        Ref<Image> Ground, Medal;
        Ref<Label> Rank, Name, Class, Guild, Score;
    };
    // One reward of the wide form; ShowEndColumn switches off the strips it has no reward for.
    struct EndStrip {
        Ref<Box> Rect;
        Ref<Image> Medal, Title;
        Ref<Label> Text;
    };

    void BuildHead(float width);
    void BuildList(const Engine::Rect& at);
    void BuildFooter(float width, float y);
    void BuildEndColumn(const Engine::Rect& at);

    bool Guilds() const;
    uint32_t OwnId(const Season& s) const;
    void Draw(Season* s);
    void ShowRule(const Season* s);
    bool ShowState(Season* s);    // false: there is nothing to say
    void ShowLine(size_t index, const Protocol::Game::TalvorRankRow& row, bool mine) const;
    void ShowOwnRank(const Page* page);
    void ShowPaging(const Page* page, bool waiting);
    void ShowEndColumn(const std::vector<Talvor::TalvorEndRewardDef>& rewards);
    void ShowEndLine(const std::vector<Talvor::TalvorEndRewardDef>& rewards);

    std::function<Season*()> _m;
    // Chooses between strips and a single line for the end rewards, and between the long and short
    // update time.
    bool _wide = false;
    Ref<ZelkW5TabBar> _tabs;
    Ref<Box> _content, _state;
    Ref<Engine::Ui::ScrollView> _scroll;
    Ref<Label> _rule, _my, _page, _updated, _stateText, _endText, _hName, _hClass, _hGuild;
    Ref<ZelkW5Button> _prevPage, _nextPage, _retry;
    Ref<Image> _myMedal;
    // Full width of the own rank's text, kept because ShowOwnRank takes the medal's indent off it
    // each time.
    float _myW = 0;
    std::vector<Line> _rows;
    // Never above _rows.size(); the row readers use it as their bound.
    size_t _rowsShown = 0;
    std::vector<EndStrip> _ends;
    Base::Subscription _tabChanged;
    ZelkW5Signature<const Season*, int32_t, uint8_t> _drawn;
};

}
