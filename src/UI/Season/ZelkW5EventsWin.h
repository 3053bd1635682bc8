/*
 * Declares the events window, whose one object holds the view of five tabs and the state they
 * share. Items is the common source: Refresh builds it from the module, and the cards, the week
 * strip, the timetable and the detail panel take their events from it. A selection is kept as a
 * key, as pointers into Items don't survive a Refresh. Signatures remember what was last drawn, so
 * a tab's costly parts are made anew only when their plan changes. The Build methods make the
 * boxes that the matching Refresh methods fill, and so have to run first.
 */
#pragma once

#include "UI/Season/ZelkW5EventsModel.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Signature.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"

namespace Zelk::UI {

class ZelkW5LoginPanel;
class ZelkW5NotifyDot;
class ZelkW5TalvorUi;
class ZelkW5TasksPanel;

/// The events centre: today's events as cards, the week as a timetable, the tasks, the login calendar and the news.
class ZelkW5EventsWin : public Engine::Component, public ZelkW5ModernLook {
public:
    using DateTime = Base::DateTime;
    using Events = Talvor::ZelkTalvorEvents;

    static constexpr Vec2 Size{1460, 896};
    // Three cards and the two gaps between them take 3 * 259.333 + 2 * 14 = 806, which is 32 less
    // than GridW.
    static constexpr float HeadH = 50, BodyH = 604, GridW = 838, CardW = 259.333f, CardH = 279, CardGap = 14, ArtH = 150;
    // ListRefreshSeconds is the pause between two requests for the list while the window is shown;
    // opening it asks at once and starts the pause anew.
    static constexpr float SideW = 300, HourPx = 44.25f, ListRefreshSeconds = 30;
    // The order carries meaning: SyncTabs takes the tabs before TabTasks as those of the events
    // module. TabCount must stay last, as it gives the arrays of tabs and regions their size.
    enum : int32_t { TabToday, TabBattle, TabTasks, TabLogin, TabNews, TabCount };

    // ---- The window and its tabs: ZelkW5EventsWin.cpp, .Layout.cpp
    static Ref<ZelkW5EventsWin> Build(const Ref<ZelkW5Windows>& host, const Ref<ZelkW5TalvorUi>& u);    // closed
    static std::shared_ptr<Sprite> Art(std::string_view key);                                           // null: there is none
    // Gathers the module's state, the player's level and money and the window's own reminders into
    // what the model needs to build Items.
    ZelkW5EventsModel::Input Input(const Events& m) const;

    Ref<ZelkW5Window> Win;
    Ref<ZelkW5NotifyDot> NewsDot, TasksDot, LoginDot;
    Ref<ZelkW5TasksPanel> TasksPanel;    // unset when it couldn't be built
    Ref<ZelkW5LoginPanel> LoginPanel;    // unset when it couldn't be built
    // Can name a tab that has just lost its module, until SyncTabs moves it to one that is shown.
    int32_t Tab = TabToday;
    // Replaced as a whole by Refresh and empty without an events module. Don't keep a pointer into
    // it beyond that call.
    std::vector<EvItem> Items;
    // May name an event that is no longer in Items, so look it up through Selected each time.
    std::string SelectedKey;

    void Open();
    void Toggle();
    void Hide();    // at once
    bool IsShown() const;
    void ShowTab(int32_t k);    // or the first one that is there
    bool TabShown(int32_t k) const;
    // Ignores an empty key and the one already selected; otherwise it redraws at once.
    void Select(const std::string& key);
    // Points into Items, so it is good only until the next Refresh.
    const EvItem* Selected() const;
    // Redraws the header and the current tab alone; the others are brought up to date when ShowTab
    // turns to them. Showing the news this way also marks them as read.
    void Refresh();
    // Gives the text of the clock in the header, which is empty while the server's time is
    // unknown.
    std::string Footer() const;
    // The short name of the next headline event, or empty while the pill is hidden.
    std::string NextPill() const;

    // Rests while the window is closed. When shown it checks the scale once a second, but the tabs
    // and the dots on each call.
    void Update() override;

    // ---- Today's cards: .Cards.cpp
    struct Chip {
        Ref<Box> rect;
        Ref<Label> label;
    };
    struct Card {
        Ref<Box> rect, pillR, countR;
        Ref<Image> picBg, art, icon, shade, pillBg, pillLine, pillGlow, frame, glow, selA, selB;
        Ref<Label> name, sub, chip, count;
        std::array<Chip, 3> chips;
        Ref<ZelkW5EvButton> button;
        const EvItem* item = nullptr;    // of Items, while its tab is shown
        float chipY = 0;
        uint16_t id = 0, extra = 0;
        std::string key;
    };
    std::vector<Card> Cards;
    const Card* CardOf(uint16_t id) const;                // null: it isn't shown
    const Card* ExtraCardOf(uint16_t id) const;           // null: it isn't shown
    const Card* CardByKey(std::string_view key) const;    // null: it isn't shown
    std::string StateText() const;
    bool RetryShown() const;
    static std::string EmptyText(const Events& m);

    // ---- The selected event: .Detail.cpp
    static std::pair<std::string, std::string> Countdown(const EvItem& it, DateTime now);    // label and value
    std::string DetTitle() const;
    std::string DetCountdown() const;
    std::string DetPrimary() const;
    std::vector<std::string> DetFacts() const;
    std::vector<std::string> DetSessions() const;
    std::vector<std::string> DetRewards() const;

    // ---- The strip of this week: .Week.cpp
    struct StripChip {
        // The event's short name, not its key, so it can't be handed to Select.
        std::string Event;
        int32_t Day;
        std::string Text;
        bool Past, Next;
    };
    // In drawing order: by row, then by day, then by start. It is emptied and filled together with
    // the strip, so it matches what is on screen even when a Refresh has left the strip alone.
    std::vector<StripChip> StripChips;
    static int32_t WeekOrder(const EvItem& item);

    // ---- The timetable: .Grid.cpp
    struct GridBlock {
        std::string Text;
        int32_t Day;
        bool Past, Next;
        int32_t Lane, Lanes;
    };
    std::vector<GridBlock> GridBlocks;
    int32_t GridCells = 0;
    float NowLineY = -1;
    // Counts sessions drawn as blocks, not events: one event with three blocks counts three times.
    int32_t GridMarked() const { return int32_t(GridBlocks.size()); }
    std::string BattleNext() const;
    const EvItem* NextItem() const;

    // ---- News, actions and reminders: .News.cpp, .Actions.cpp
    static std::string NewsTitle(const Talvor::TalvorNews& n);
    static Markup NewsBody(const Talvor::TalvorNews& n);
    int32_t NewsRows = 0;

    void DoAct(const EvItem* it);    // these three take null
    static void OpenGuide(const EvItem* it);
    bool IsReminded(const EvItem& it) const;
    void ToggleRemind(const EvItem* it);
    void TickReminders();
    void ToggleNotifPop();

private:
    using Session = ZelkW5EventsModel::Session;
    using ItemList = std::vector<const EvItem*>;

    struct TabView {
        Ref<Box> rect;
        Ref<Image> fill;
        EdgeLines edges;
        Ref<Label> label;
    };
    // Used by both the week strip and the timetable, so that PaintDays can mark today in either.
    struct DayHead {
        Ref<Image> ground;
        Ref<Label> name;
    };
    struct Cell {    // of the detail panel
        Ref<Box> rect;
        Ref<Label> first, second;
        Ref<Image> picture = {}, glow = {};
        EdgeLines edges = {};
    };
    // Rows belong into content, and whoever fills it sets its height, as RefreshWeek does.
    struct Scrolled {
        Ref<Engine::Ui::ScrollView> view;
        Ref<Box> content;
    };

    // What the tabs share.
    static inline const Color Cream = Color::Of(255, 240, 207), OnGold = Color::Of(42, 20, 6), Peach = Color::Of(255, 217, 200),
                              Ember = Color::Of(255, 122, 92), FaintLine = Color::Of(61, 48, 36), FaintFill{1, 1, 1, 0.03f};
    static std::shared_ptr<Sprite> Emblem(const EvItem& item);
    static void ShowCover(const Ref<Image>& cover, const std::shared_ptr<Sprite>& picture, float aspect, float scale);
    static Scrolled MakeScroll(const Ref<Box>& area, float step, float left, float right, float bottom);
    static void PaintDays(const std::array<DayHead, 7>& heads, DateTime now);
    static size_t PlanOf(const ItemList& items, Session next, DateTime now);    // changes when a week has to be drawn anew
    static Ref<Box> Fresh(Ref<Box>& layer, const Ref<Box>& parent);             // an empty one in place of the last
    static bool IsBattle(const EvItem& item);                                   // a great event with hours of its own
    ItemList Battles() const;                                                   // in the week's order
    void MarkNext(const Ref<Box>& box, float glow, float alpha) const;
    // Looks the module up on each call and can give null, so the result shouldn't be stored.
    Events* Module() const;

    void DressFrame();
    void BuildPanels();
    // Gets the smallest letter size to build for. FitFloor calls ShowTab right after it, since the
    // new boxes have yet to be filled.
    void BuildContent(float floor);
    void BuildHeader();
    void BuildNextPill(const Ref<Box>& head);
    void FitFloor();
    void Opening();
    // Can change Tab by itself, through ShowTab, when the current tab disappears.
    void SyncTabs();
    void PaintTabs();
    int32_t FirstTab() const;
    void RefreshDots();
    // Takes the server's time in raw form because 0, for unknown, has to blank the clock.
    void RefreshHeader(int64_t serverNow);

    void BuildToday(const Ref<Box>& today);
    void RefreshToday(const Events& m, DateTime wall);
    void LayoutCards(size_t count);
    Card MakeCard(size_t index);
    void MakeCardTexts(Card& card);
    void FillCard(Card& card, const EvItem& it);
    void FillPicture(const Card& card, const EvItem& it);
    void FillChips(const Card& card, const EvItem& it);
    void OnCardButton(size_t index);
    const Card* FindCard(const std::function<bool(const Card&)>& fits) const;

    static float DetailHeight();
    void BuildDetail(const Ref<Box>& det);
    void BuildDetailRows(const Ref<Box>& det);
    void ShowDetail(const EvItem* it, DateTime now);
    float ShowFacts(const EvItem& it);
    int PlaceFacts(size_t count);
    float ShowRewards(const EvItem& it, float y);
    void ShowSessions(const EvItem& it, DateTime now, float y);
    void ShowButtons(const EvItem& it, DateTime now);
    void OnMainButton();

    // Sets the widths and the scroll in _week that RefreshWeek and the two methods below it read.
    void BuildWeekStrip(const Ref<Box>& wk);
    void RefreshWeek(DateTime now);
    void AddWeekRow(const Ref<Box>& row, const EvItem& item, Session next, DateTime now);
    void AddWeekChips(const Ref<Box>& cell, const Color& ground, const EvItem& item, int32_t day, Session next, DateTime now);

    void BuildGrid(const Ref<Box>& battle);
    void BuildGridSide(const Ref<Box>& side);
    void RefreshGrid(DateTime now);
    void ScrollGridToDefault();
    void UpdateUpcoming(Session next, DateTime now);
    void AddColumn(const Ref<Box>& column, const ItemList& items, int32_t day, Session next, DateTime now);
    void AddBlock(const Ref<Box>& column, Session session, ZelkW5EventsModel::Lane lane, bool isNext, DateTime now);
    void AddNowLine(const Ref<Box>& column, const std::vector<ZelkW5EventsModel::Minutes>& blocks, DateTime now);
    void AddLegend(const ItemList& items);
    std::function<void()> GoesTo(const EvItem& item);

    void BuildNews(const Events& m);
    void JoinQueue(uint16_t activity);
    void OpenActivity(const EvItem& it);
    void FillNotifPop();

    Ref<ZelkW5Windows> _host;
    Ref<ZelkW5TalvorUi> _u;
    // A change in the module merely sets _dirty, so several in one frame cost a single Refresh,
    // and those that come while the window is closed wait.
    ZelkW5Follower<Events> _module{[this] { return Module(); },
                                   [this](Events& m) { return AllOf(m.Changed.Subscribe([this] { _dirty = true; })); }};
    bool _dirty = false;
    // Both are moments in unscaled time, not durations. Zero makes the first check due at once.
    double _nextFit = 0, _listAt = 0;
    // Whether the events and the tasks modules are on, in that order.
    ZelkW5Signature<bool, bool> _tabsShown;
    ZelkW5Signature<int64_t, int32_t, int64_t> _moment;    // the second, the level and the money
    // Each holds the plan of the last drawing. For the week it is the number that PlanOf returns.
    ZelkW5Signature<size_t> _weekDrawn, _gridDrawn, _newsDrawn;
    // _remind holds keys as RemindKey makes them, not the plain keys of the events.
    std::set<std::string> _remind, _remindAll, _fired;

    Ref<Box> _content;
    // Indexed by the tab enum, like _tabs. ShowTab leaves exactly one region active.
    std::array<Ref<Box>, TabCount> _regions;
    std::array<TabView, TabCount> _tabs;
    // The right edge of the last shown tab, without the gap after it. The clock has to stay clear
    // of it.
    float _tabsEnd = 0;
    struct {
        Ref<Box> pill;
        Ref<Label> name, countdown, clock;
    } _head;
    struct {
        Scrolled cards;
        Ref<Box> state, retry;
        Ref<Label> stateText;
    } _today;
    struct {
        Ref<Box> rect, noteBox, rewardRow, sessionRow;
        Ref<Image> art, noteGround, mainGlow;
        Ref<Label> date, name, countdownLabel, countdown, note, rewardCaption, sessionCaption;
        std::array<Cell, 6> facts;
        std::array<Cell, 4> rewards;
        std::array<Cell, 2> sessions;
        Ref<ZelkW5EvButton> main, remind, guide;
    } _det;
    struct {
        // Both are 0 until BuildWeekStrip has measured them, and depend on the letter size.
        float nameW = 0, cellW = 0;
        std::array<DayHead, 7> days;
        Scrolled rows;
        // The layer with the rows. It is swapped for an empty one at each redraw, so the scroll
        // around it stays.
        Ref<Box> drawn;
    } _week;
    struct {
        std::array<DayHead, 7> days;
        Scrolled hours;
        Ref<Box> band, drawn, upcoming, legend, legendRows, note, notifications, notificationRows;
        Ref<Label> bandText, name, countdown, line;
        Ref<ZelkW5EvButton> action;
    } _grid;
    struct {
        Scrolled list;
        Ref<Box> rows, empty;
    } _news;
};

}
