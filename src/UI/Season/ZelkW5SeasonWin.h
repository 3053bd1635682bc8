/*
 * Declares the window that shows a season's card and its other tabs, with the state that its
 * layout and its filling share. Build makes it for a host, and it reaches the season module
 * through that host. Two signatures hold what was last drawn, so that Refresh can tell what needs
 * writing again. The text getters read the labels rather than the module, and so give what was
 * last written.
 */
#pragma once

#include "Base/Event.h"
#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"
#include "UI/W5Kit/ZelkW5Signature.h"

#include <array>

namespace Zelk::Protocol::Game {
struct TalvorSeasonInfo;
}

namespace Zelk::Talvor {
class ZelkTalvorSeason;
}

namespace Zelk::UI {

class ZelkW5NotifyDot;
class ZelkW5PlatPanel;
class ZelkW5SeasonRankPanel;
class ZelkW5TalvorSeasonUi;
class ZelkW5TierLane;

/// The season's window: the card, where its experience comes from, the rank lists, and the pass.
class ZelkW5SeasonWin : public Engine::Component {
public:
    static constexpr Vec2 Size{1280, 720};
    // These index _pages as well, so a new tab also needs a larger array.
    static constexpr int TabCard = 0, TabSources = 1, TabRank = 2, TabPlat = 3;
    static constexpr float BannerH = 196, LaneH = 318;
    // The banner gives up 46 and the lane gains 64, so together they take 532 instead of 514 of
    // the window's height of 720.
    static constexpr float PBannerH = 150, PLaneH = 382;    // with a pass

    // ---- ZelkW5SeasonWin.Layout.cpp

    static Ref<ZelkW5SeasonWin> Build(const Ref<ZelkW5Windows>& w, const Ref<ZelkW5TalvorSeasonUi>& host);
    void ApplyMode(bool plat);

    // Build has to set Win, Tabs and Lane before use: IsShown, Tab and TabShown allow for a null
    // Win or Tabs, but Hide and Prepare use Win untested, and Refresh uses Lane.
    Ref<ZelkW5Window> Win;
    Ref<ZelkW5TabBar> Tabs;
    Ref<ZelkW5TierLane> Lane;
    Ref<ZelkW5SeasonRankPanel> RankPanel;    // either is unset when it could not be built
    Ref<ZelkW5PlatPanel> PlatPanel;
    Ref<ZelkW5NotifyDot> CardDot;
    // The layout in place now, which can lag behind the model until FollowMode runs.
    bool PlatMode = false;

    // ---- ZelkW5SeasonWin.cpp

    void Open();
    void Toggle();
    void Hide();    // at once
    void ShowTab(int k, bool opening = false);
    void Refresh();
    void Prepare();    // builds the lane while the window is closed, so that opening it doesn't have to
    void Update() override;

    // ClickClaimAll wants a usable button and ClickPill a seen one, or they do nothing;
    // ClickSources and ClickRetry press without asking.
    void ClickClaimAll();
    void ClickSources();
    void ClickRetry();
    void ClickPill();

    bool IsShown() const;
    int Tab() const;
    bool TabShown(int k) const;
    std::string OverText() const { return Read(_over); }
    std::string NameText() const { return Read(_name); }
    std::string StateText() const { return Read(_state); }
    std::string TierText() const { return Read(_tier); }
    std::string XpText() const { return Read(_xp); }
    std::string TodayText() const { return Read(_today); }
    std::string RangeText() const { return Read(_range); }
    std::string FreeCountText() const { return Read(_freeCount); }
    std::string SourceToday() const { return Read(_sourceToday); }
    std::string ResultText() const { return ReadIfSeen(_result); }
    std::string BoxTitle() const { return ReadIfSeen(_boxTitle); }
    std::string BoxBody() const { return ReadIfSeen(_boxBody); }
    std::string PillText() const { return ReadIfSeen(_pillText); }
    std::string PlatCountText() const { return ReadIfSeen(_platCount); }
    std::string ClaimAllText() const;
    bool ClaimAllShown() const;
    // Seen and usable both; with nothing to claim the button can be seen and still be off.
    bool ClaimAllOn() const;
    bool RetryShown() const;
    bool LaneShown() const;
    bool PillShown() const;
    bool OpenTasksShown() const;
    float XpFill() const;
    float DayFill() const;
    float BannerHeight() const;
    std::vector<std::string> SourceRows() const;
    std::vector<std::string> RuleRows() const;

private:
    using Season = Talvor::ZelkTalvorSeason;
    using Card = const Protocol::Game::TalvorSeasonInfo*;
    struct SourceRow {
        Ref<Label> Name, Value;
    };
    // ShowSources moves both parts together, the dot 7 below the top of its text.
    struct Rule {
        Ref<Label> Text;
        Ref<Box> Dot;
    };
    // 1280 - 32 makes a width of 1248; the first rule starts at RulesY and the others stack below
    // it.
    static constexpr float Width = Size.X - 32, RulesY = 150;

    static std::string Read(const Ref<Label>& label);
    static std::string ReadIfSeen(const Ref<Label>& label);
    Season* Model() const;

    void BuildBanner();
    void BuildDiamond();
    void BuildPill();
    void BuildLane();
    void BuildLegend();
    void BuildStateBox();
    void BuildSources();
    void AddSource(std::string_view key, std::shared_ptr<Sprite> icon, std::string_view name, std::string_view value);
    void BuildRules();

    void OnToggled(bool open);
    void ClaimAll();
    void Retry();
    void GoToTier();
    void FollowMode(const Season* m);
    void ShowBanner(const Season* m, Card card, int64_t now);
    void ShowExperience(Card card);
    bool ShowStateBox(const Season* m, Card card);    // false: there is nothing to say, and the lane shows
    void ShowLane(const Season& m, int64_t now);
    void ShowRange(Card card);
    void ShowResult(const Season* m);
    void ShowSources(Card card);

    Ref<ZelkW5TalvorSeasonUi> _host;
    std::array<Ref<Box>, 4> _pages;
    Ref<Box> _banner, _bannerLine, _diamond, _diamondGlow, _pill, _laneArea, _box, _freeLabel, _sourceList;
    std::array<Ref<Box>, 2> _platLabels;
    Ref<Label> _over, _name, _state, _length, _tier, _xp, _today, _pillText;
    // ShowLane works out _freeCount and copies its text to _freeCount2.
    Ref<Label> _freeCount, _freeCount2, _platCount, _range, _result, _ruleLine, _boxTitle, _boxBody, _sourceToday;
    Ref<ZelkW5Bar> _xpBar, _dayBar, _sourceBar;
    Ref<Box> _xpRim;
    Ref<ZelkW5Button> _claimAll, _sources, _retry, _goTo, _openTasks;
    std::vector<std::pair<Ref<Box>, float>> _belowLane;    // with their distance from it
    std::vector<SourceRow> _sourceRows;
    std::array<Rule, 4> _rules;

    Base::Subscription _tabChanged, _toggled;
    // Must hold as many values as Signature returns.
    ZelkW5Signature<std::array<int64_t, 12>> _drawn;
    // The first and last tier that _range was last written with.
    ZelkW5Signature<int32_t, int32_t> _rangeDrawn;
    int32_t _prepared = -1;    // the module's version then
};

}
