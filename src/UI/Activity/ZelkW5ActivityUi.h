/*
 * Declares the activity window together with helpers that other activity screens can borrow: row
 * data, table lookups, cell texts, award cells and stars. The static helpers need no window, while
 * the instance keeps the list, the selection and the widgets. Today gives the rows for a tab,
 * BuildRows turns them into RowViews, and Select and ShowInfo work from a Row such as each view
 * carries.
 */
#pragma once

#include "Features/Activity/ZelkActivity.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Form.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Refresh.h"

namespace Zelk::UI {

/// Today's activities, in place of the legacy list. It asks the server nothing: table, clock and level say it all.
class ZelkW5ActivityUi : public ZelkW5Feature<ZelkW5ActivityUi> {
public:
    using ActivityRow = Activity::ActivityRow;
    using DateTime = Base::DateTime;

    static constexpr float RefH = 1080;
    // Size of both arrays in AwardCells, so one set of cells has at most twelve icons.
    static constexpr size_t MostAwards = 12;
    static inline const Color ClockCol = Color::Of(226, 255, 255), NpcCol = Color::Of(102, 255, 204),
                              InfoCol = Color::Of(255, 255, 206);
    // Entry 0 is a default colour, which leaves 1 to 3 for the coloured badges.
    static inline const Color ImpCol[] = {{}, Color::Of(153, 255, 102), Color::Of(255, 153, 102), Color::Of(153, 102, 255)};
    struct M {
        static constexpr Vec2 Win{945, 456}, Info{305, 373};
        static constexpr float HeaderH = 38, TabStripW = 590, TabH = 28, TabW = 96, TabX = 13, TabY = 44;
        static constexpr float ListW = 735, RowH = 23, TextSize = 13, MinText = 13;
        // Asked at run time, as the mobile layout spaces its rows 44 apart instead of 33.
        // BuildRows uses it for the positions and for the total height, which must agree.
        static float RowStep() { return ZelkW5Mobil::On() ? 44 : 33; }
    };

    // ---- Tables, times and the texts of cells: ZelkW5ActivityUi.Tables.cpp
    struct Extra {
        // A value of 5 is two and a half stars.
        int32_t ExpStar = 0, MoneyStar = 0;              // half stars
        int32_t OpenLine = -1, Type = -1, Scene = -1;    // texts
        int32_t PrizeType = -1;                          // a bit for each tab after the first
        std::vector<int32_t> Awards = {};
    };
    struct Award {
        int32_t Id, Icon, Tip, Text;
    };
    enum class State : int32_t { Waiting, Active, Ended };
    // Holds copies of its table data, so a Row stays usable on its own.
    struct Row {
        ActivityRow R;
        Extra X;    // the defaults when the table has none

        int32_t Id() const { return R.Id; }
        bool AllDay() const { return R.AllDay(); }
        int32_t Start() const { return R.StartTime; }
        int32_t End() const { return R.EndTime; }
    };

    static inline std::optional<DateTime> NowOverride;
    static DateTime Now();
    static const Extra* ExtraOf(int32_t id);    // null: none
    static Extra ExtraOrSource(int32_t id);     // also for a row that a season has made
    static const Award* AwardOf(int32_t id);
    // The caller passes the moment, so that one pass over a list can judge its rows by the same
    // time.
    static State StateOf(const ActivityRow& row, DateTime now);
    static bool Ended(const ActivityRow& row, DateTime now) { return StateOf(row, now) == State::Ended; }
    static std::vector<Row> Today(int32_t tab, DateTime now);
    static std::optional<Activity::ZelkActivityEntry::Place> LinkOf(const ActivityRow& row);

    // The assistant's schedule shows this cell too, so a new format changes both windows.
    static Markup TimeCell(const ActivityRow& row);
    static Markup LevelCell(const ActivityRow& row);
    static Markup CountCell(const ActivityRow& row, int32_t level);
    static Markup StateCell(const ActivityRow& row, DateTime now);
    static Markup Clock(DateTime now);
    static Markup Days(int32_t mask);
    static std::string WordOf(std::string_view picture);

    // ---- Pieces that the reminders use too: ZelkW5ActivityUi.Layout.cpp
    /// Framed icons of awards, each with its tooltip.
    struct AwardCells {
        std::array<Ref<Image>, MostAwards> Icons;
        std::array<int32_t, MostAwards> Ids{};

        void Build(const Ref<Box>& parent, Vec2 firstIcon, size_t columns, size_t firstNumber, const Ref<ZelkW5Tooltip>& tooltip);
        void Show(const std::vector<int32_t>& awards);
        int32_t Shown() const;
    };
    static std::shared_ptr<Sprite> PeSprite(std::string_view name);    // null: there is none
    static std::shared_ptr<Sprite> HalfStar();
    static void Stars(const Ref<Box>& row, int32_t halves);
    static Ref<Box> StarRow(const Ref<Box>& parent, std::string_view groundName, int32_t number, float x, float y);
    static Ref<Button> CloseBtn(const Ref<Box>& parent, std::function<void()> click);
    static Ref<Box> Inset(const Ref<Box>& parent, std::string_view name, float x, float y, float w, float h);
    static Ref<Box> DraggablePanel(const Ref<Box>& parent, std::string_view name, Vec2 size);    // hidden
    static std::string CaptionWordsOf(std::initializer_list<Ref<Box>> panels);

    // ---- The window: ZelkW5ActivityUi.cpp
    struct RowView {
        Row row;
        Ref<Box> rect;
        Ref<Label> name, time, level, count, npc, state, info;
        Ref<Image> select, imp;
    };
    // Shared by the whole class. ClickNpc doesn't read the returned bool.
    static inline std::function<bool(int32_t scene, int32_t x, int32_t z)> WalkHook;

    // Views live from one BuildRows to the next, and their widgets go with the cleared list
    // content; keep an id rather than a pointer to one.
    std::vector<RowView> Rows;
    // -1 means none. The info panel can show another row than the selected one, and Show(false)
    // hides it without resetting InfoId, so InfoOpen tells whether the id still counts.
    int32_t Tab = 0, SelectedId = -1, InfoId = -1;
    // Unscaled engine time of the last change from closed to open; -1 before the first.
    double OpenedAt = -1;
    std::string LastWarning;
    Ref<Box> WindowRect, InfoRect;
    Ref<Button> CloseButton, InfoCloseButton, TrackButton;

    bool Open() const;
    bool InfoOpen() const;
    static bool TrackOn();
    Ref<Button> TabButton(int32_t i) const;
    std::string CaptionWords() const { return CaptionWordsOf({WindowRect, InfoRect}); }
    std::string ClockText() const;
    std::string InfoTitle() const;
    std::string InfoText(size_t i) const;
    int32_t AwardIcons() const { return _awards.Shown(); }
    size_t ExpStarsShown() const;
    size_t MoneyStarsShown() const;

    void Show(bool on);
    bool PressEsc();
    // Without force, the current tab is rebuilt only when its list is empty.
    void ShowTab(int32_t tab, bool force = false);
    void OpenAndSelect(int32_t id);
    void Select(const Row& row);
    void SelectId(int32_t id);
    void ShowInfo(const Row& row);
    void ClickNpc(const Row& row);
    static Markup NpcTip(const Row& row);
    void Refresh60();
    std::vector<Ref<Box>> HitPanels() const;

    static bool Ready(const ZelkGameUi& ui);
    void Build() override;
    void Update() override;

private:
    void BuildWindow();
    void BuildTabs();
    void BuildSide();
    void BuildInfo();
    void DressAndMeasure();    // how wide the badges of importance are
    RowView BuildRow(const Row& row, float y, DateTime now);
    void BuildRows();
    const Row* Listed(int32_t id) const;
    void Mark(int32_t id);
    void ToggleTracking();

    Ref<Box> _listContent, _descContent;
    Ref<Engine::Ui::ScrollView> _listScroll;
    Ref<Label> _clock, _infoTitle;
    // Filled by ShowInfo in this order: awards, scene, type, days, opening line, description.
    std::array<Ref<Label>, 6> _infoLabel;
    Ref<ZelkW5TabBar> _tabBar;
    AwardCells _awards;
    std::array<Ref<Box>, 2> _starRow, _infoStars;    // experience, money
    ZelkW5Form::Mark _track;
    float _impW = 50;
    // Show restarts the 60 seconds, so that a list just built isn't built again at once.
    ZelkW5Refresh _refresh{60};
    // A quarter of a second, despite the name, so the clock text follows the time closely.
    ZelkW5Refresh _second{0.25f};
};

}
