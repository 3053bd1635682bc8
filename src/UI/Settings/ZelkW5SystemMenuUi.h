/*
 * Holds the state that the menu's building, contents and control code share. Followers watch the
 * dungeon, task, gift and lock systems and mark parts of the window as stale, and Update has them
 * redrawn while the menu is shown. The window pointers stay null until they are built, so queries
 * such as Open test for that. The hooks and the quit bypass are static and outlive a single menu
 * object, while click records and lock state belong to the instance.
 */
#pragma once

#include "Base/DateTime.h"
#include "Engine/Ui/Text/Markup.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5Follower.h"

#include <array>

namespace Zelk::Dungeon {
class ZelkDungeon;
}

namespace Zelk::Gifts {
class ZelkGifts;
}

namespace Zelk::Quests {
class ZelkDailyTask;
}

namespace Zelk::Social {
class ZelkPlayerLock;
}

namespace Zelk::UI {

class ZelkSystemMenuUi;
class ZelkW5MoneyRow;

/// The system menu: the character, what is left to do today, the daily rewards, and the ways out of the game. It draws
/// ZelkSystemMenuUi, and keeps the program from closing unasked.
class ZelkW5SystemMenuUi : public ZelkW5Feature<ZelkW5SystemMenuUi> {
public:
    struct M {
        static constexpr Vec2 Win{900, 730};
        static float CardBtnH();
    };
    struct MenuButton {
        std::string name, word;
        Ref<ZelkW5Button> button;
    };
    static constexpr size_t Rows = 3;    // of activities, and of rewards

    ZelkW5SystemMenuUi();
    // True once the game UI has its ZelkSystemMenuUi, the object this menu dresses and sends its
    // confirmed actions to.
    static bool Ready(const ZelkGameUi& ui);
    void Build() override;    // ZelkW5SystemMenuUi.Layout.cpp
    void Update() override;

    // ---- Opening and leaving: ZelkW5SystemMenuUi.cpp
    void Show(bool on);
    void Close() { Show(false); }
    bool PressEsc();
    // Asks whether the window is shown, and is false before it exists. HitPanels asks the window's
    // IsOpen instead, so the two need not be swapped for each other.
    bool Open() const;
    std::vector<Ref<Box>> HitPanels() const;
    // Unscaled engine time of the last opening, so it does not depend on the game's time scale; -1
    // until the first one.
    double OpenedAt = -1;
    void ShowLogin();    // without its buttons, until it closes
    // Also hides or shows the button row. Closing an open menu calls it with false.
    void SetLoginState(bool on);
    static bool LoginPanelFor(int32_t level);

    void ClickBack();
    void ClickCredits();
    void ClickCharSelect();
    void ClickSettings();
    void ClickQuit();
    void ClickLogin();
    void ClickLock();
    // True blocks all the questions that go through Ask, even the one for quitting.
    bool InPvpScene() const;
    // Either sign is enough: the client has its own character, or the link says it is in the
    // world.
    bool PlayerPresent() const;

    // The quit guard's answer. False does not only refuse: it also opens the menu or puts the
    // closing question.
    bool WantsToQuit();
    static void QuitImmediately(int32_t exitCode);    // without asking the player
    // Once true, WantsToQuit agrees without looking at anything else. Static, so QuitImmediately
    // works without a menu instance.
    static inline bool BypassQuitConfirm = false;

    static std::string Raw(uint32_t id);
    static Markup Tx(uint32_t id);
    // The same text as Tx as a plain string, with its markup still inside.
    static std::string TextOf(uint32_t id) { return Tx(id).Source(); }
    static std::string WordOf(std::string_view word);
    static std::string Stretch(std::string s);
    static std::string FirstLine(std::string_view s);

    // ---- What it shows: ZelkW5SystemMenuUi.Contents.cpp
    void Refresh();
    void RefreshActivities();
    void RefreshTake();
    void SetTake(size_t i, bool taken, std::string_view up, std::string_view done, std::string_view lineUp,
                 std::string_view lineDone);
    void SetPortrait(int32_t profession);
    void UpdateClock();
    void ClickFind();
    void ClickTake(int32_t k);
    void ClickOnlinePrizeTemp();
    void OffBox();
    static std::string BattlePowerText(uint32_t value);
    static std::array<std::optional<std::string>, Rows> ActivityCounts(int32_t level, Dungeon::ZelkDungeon* dg,
                                                                       Quests::ZelkDailyTask* dt);
    static float Share(std::string_view text);    // "3/4"
    static Base::DateTime ClockTime();
    static std::string ClockFor(const Base::DateTime& t);
    static int32_t Count(std::string_view pattern);    // of its places for numbers

    // ---- For tests.
    static inline std::function<bool(const std::string& path)> PathHook;    // true: the confirmed way out is not taken
    // When set, its result replaces the link's scene in InPvpScene.
    static inline std::function<int32_t()> SceneOverride;
    static inline float TextStretch = 0;
    // LockChecked mirrors the lock system through HookLock. Writing to it changes only what
    // ClickLock will offer, not the lock itself.
    bool LoginState = false, LockChecked = false;
    // Empty if the last click found no lock system, "info" if a password is missing, "pin1" for
    // setting the lock and "pin2" for removing it.
    std::string LastLockAction;
    int32_t CreditClicks = 0, FindClicks = 0, LockClicks = 0;
    // Clicks and answers in the order they happened, such as "back", or "ask:login" followed by
    // "ok:login".
    std::vector<std::string> Calls;
    std::vector<std::pair<std::string, Ref<Box>>> TipZones;
    std::vector<MenuButton> Buttons;
    Ref<Box> WindowRect() const;
    Ref<ZelkW5Button> ButtonNamed(std::string_view name) const;
    // Rows is 3, so 0 to 2 are valid and a larger index gives null instead of reading past the
    // array.
    Ref<ZelkW5Button> FindButton(size_t i) const { return i < Rows ? _activities[i].button : nullptr; }
    Ref<ZelkW5Button> TakeButton(size_t i) const { return i < Rows ? _rewards[i].button : nullptr; }
    std::string TitleText() const;
    std::string ClassText() const;
    std::string ClockText() const;
    std::vector<std::string> PlayerTexts() const;
    std::vector<std::string> ActivityTexts() const;
    std::vector<float> ActivityFill() const;
    std::vector<std::string> TakeLines() const;
    std::vector<std::pair<std::string, bool>> TakeStates() const;
    bool PortraitShown() const;
    std::string TipShown() const;
    std::string MoneyShown() const;

private:
    // Indexes _val. Values stands last so that it equals the number of entries, 5; a new entry
    // belongs before it.
    enum Value : size_t { Name, Level, Corps, Wealth, Power, Values };
    // One shape serves both lists. In the rewards the last three references have no use, so test
    // them before touching them in shared code.
    struct Row {
        Ref<Image> glow, medal;
        Ref<Label> line;    // what an activity is; how a reward stands
        Ref<ZelkW5Button> button;
        Ref<Box> tick;
        Ref<Label> count;    // of activities only, as the two below
        Ref<Box> track, fill;
    };
    // Declared only: BuildRow takes it by reference, so its definition can stay out of this
    // header.
    struct RowLook;

    void BuildCharacter();
    Ref<Label> BuildSection(const std::string& name, std::string_view key, const std::string& art, float y);
    Ref<Box> BuildRow(Row& row, const Ref<Box>& card, const RowLook& look, const std::string& button,
                      std::function<void()> click);
    void BuildActivities();
    void BuildRewards();
    void BuildFoot();
    void Divider(std::string_view name, const Ref<Box>& parent, float x, float y, float width);
    void Dress();
    void Skin();
    Social::ZelkPlayerLock* HookLock();
    // The action is a member function of ZelkSystemMenuUi, called on the menu that exists when the
    // player says yes, not on the one present at the click.
    void Ask(uint32_t textId, bool needPlayer, const std::string& path, void (ZelkSystemMenuUi::*action)());

    Ref<ZelkW5Window> _win;
    Ref<Box> _content, _buttonRow;
    std::array<Ref<Label>, Values> _val;
    Ref<Label> _className, _levelBadge, _todayCount, _prizeCount, _clock;
    Ref<Image> _portrait;
    Ref<ZelkW5MoneyRow> _money;
    std::array<Row, Rows> _activities, _rewards;
    std::vector<std::pair<Ref<Box>, std::string>> _icons;
    std::vector<Ref<Box>> _dividers;
    std::vector<Ref<Label>> _headings;

    ZelkW5Follower<Dungeon::ZelkDungeon> _dungeons;
    ZelkW5Follower<Quests::ZelkDailyTask> _dailyTask;
    ZelkW5Follower<Gifts::ZelkGifts> _gifts;
    // Optional because HookLock creates it on first use, while the three followers above are set
    // up in the constructor.
    std::optional<ZelkW5Follower<Social::ZelkPlayerLock>> _lock;
    // Kept as a member because its handler captures this, so the registration should not outlast
    // the menu.
    Base::Subscription _quitGuard;
    // The first two collect changes between updates. _quitOk records the player's yes, so that the
    // Quit that follows passes the guard.
    bool _actDirty = false, _takeDirty = false, _quitOk = false;
    std::optional<int64_t> _clockSecond;    // that is shown
    // The root size seen by the last Update; zero means none was seen yet, which keeps the first
    // pass from closing the menu.
    Vec2 _lastSize;
};

}
