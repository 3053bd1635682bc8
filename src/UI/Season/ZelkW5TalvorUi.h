#pragma once

#include "Engine/Core/Component.h"
#include "UI/Season/ZelkW5RadarExtras.h"
#include "UI/W5Kit/ZelkW5Follower.h"

#include <optional>

namespace Zelk::Game {
class ZelkScreenMsgs;
}
namespace Zelk::Talvor {
class ZelkTalvorCorps;
class ZelkTalvorEvents;
class ZelkTalvorTasks;
enum class TalvorNoticeKind : int32_t;
struct TalvorNotice;
struct TalvorReward;
}

namespace Zelk::UI {

class HudPlaces;
class ZelkW5CorpsCard;
class ZelkW5EventsWin;
class ZelkW5LoginPopup;
class ZelkW5QueueCard;
class ZelkW5ReadyBox;
class ZelkW5TaskCard;

/// Builds and drives what the player sees of the season's events, its tasks and the guild's goals, and turns their news into
/// notices. Nothing of it shows unless the server offers the events or the tasks.
class ZelkW5TalvorUi : public Engine::Component, public ZelkW5RadarExtras {
public:
    static inline Ref<ZelkW5TalvorUi> Instance;
    static constexpr const char* ShortcutName = "TalvorEvents1";
    static constexpr Engine::Key DefaultKey = Engine::Key::L;
    enum Tab : int32_t { TodayTab, WeekTab, TasksTab, LoginTab, NewsTab };    // of the events centre

    static Ref<ZelkW5TalvorUi> Build(const Ref<ZelkW5Windows>& w, const Ref<HudPlaces>& hud);
    ZelkW5TalvorUi();

    // The player, as the queue's rules need him. Tests answer in his place.
    static int32_t Level();    // 0: unknown
    static int32_t Tickets(uint32_t item);
    static int64_t Money();    // -1: unknown
    static inline std::function<int32_t()> LevelOf, TicketsOf;
    static inline std::function<int64_t()> MoneyOf;

    // A part that could not be built is unset.
    Ref<ZelkW5Windows> Host;
    Ref<ZelkW5EventsWin> Center;
    Ref<ZelkW5QueueCard> Card;
    Ref<ZelkW5ReadyBox> ReadyBox;
    Ref<ZelkW5TaskCard> TaskCard;
    Ref<ZelkW5LoginPopup> LoginPopup;
    Ref<ZelkW5CorpsCard> CorpsCard;

    bool Visible = false;
    int32_t CalendarHinted = 0;        // how often a waiting login reward has set the radar pulsing
    std::vector<std::string> Shown;    // the last 50 notices

    Talvor::ZelkTalvorEvents* Model() { return _events.Now(); }    // null while there is none
    Talvor::ZelkTalvorTasks* Tasks() { return _tasks.Now(); }

    void OpenCenter(int32_t tab);
    bool ToggleCenter();    // false: there is none to show
    void Notify(const std::string& text, bool band) { Say(text, band, /*toChat*/ true); }
    void Say(const std::string& text, bool band, bool toChat);
    static std::string ExtraNotice(Talvor::TalvorNoticeKind kind, uint16_t id, int32_t minutes);

    void Update() override;
    void Destroyed() override;

private:
    using Subscriptions = std::vector<Base::Subscription>;

    void SetVisible(bool live);
    void TickEvents(Talvor::ZelkTalvorEvents* events);    // null unless they are offered
    void TickTasks(Talvor::ZelkTalvorTasks* tasks);       // likewise

    // ZelkW5TalvorUi.Notices.cpp
    Subscriptions Listen(Talvor::ZelkTalvorEvents& events);
    Subscriptions Listen(Talvor::ZelkTalvorTasks& tasks);
    Subscriptions Listen(Talvor::ZelkTalvorCorps& corps);
    Base::Subscription Listen(Game::ZelkScreenMsgs& messages);
    void OnNotice(const Talvor::TalvorNotice& notice);
    void OnReward(const Talvor::TalvorReward& reward);
    void FollowUpTier();

    struct TierWait {    // for the guild's state, which tells whether the player may claim it
        uint8_t Tier;
        double Until;
    };

    ZelkW5Follower<Talvor::ZelkTalvorEvents> _events;
    ZelkW5Follower<Talvor::ZelkTalvorTasks> _tasks;
    ZelkW5Follower<Talvor::ZelkTalvorCorps> _corps;
    ZelkW5Follower<Game::ZelkScreenMsgs> _messages;
    std::optional<TierWait> _tierWait;
    double _remindAt = 0;
};

}
