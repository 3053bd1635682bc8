#pragma once

#include "Features/Season/TalvorModule.h"
#include "Protocol/Game/Season/TalvorMessages.h"

#include <map>

namespace Zelk::Talvor {

enum class TalvorNoticeKind : int32_t {
    None,
    Starting,
    Opened,
    Joined,
    Entered,
    Left,
    Refused,
    Public,
    ExtraStarted,
    ExtraEnded
};

struct TalvorNotice {
    TalvorNoticeKind Kind = {};
    uint16_t Activity = 0;    // or the bonus
    uint16_t Code = 0;        // of the refusal or announcement
    int64_t Arg = 0;          // seconds of a cooldown; minutes of an announcement
};

struct TalvorNews {
    int64_t Time = 0;
    TalvorNoticeKind Kind = {};
    uint16_t Activity = 0;
    int32_t Minutes = 0;
    std::string Text = {};
    bool Read = false;
};

/// The season's events and the player's place in their queue. Beside them it follows today's counts, the dungeons' entries and
/// the last match (ZelkTalvorEvents.Feeds.cpp).
class ZelkTalvorEvents : public TalvorModuleOf<ZelkTalvorEvents, &Systems::ZelkSystemSet::TalvorEvents> {
public:
    using QueueInfo = Protocol::Game::TalvorQueueInfo;
    using Count = Protocol::Game::TalvorActivityCount;
    using DungeonRow = Protocol::Game::TalvorDungeonRow;
    using Match = Protocol::Game::TalvorMatchSummary;

    static inline float ProbeDelay = 1.5f;
    static constexpr int64_t TurnRetrySeconds = 60;

    explicit ZelkTalvorEvents(Systems::ZelkLink& link) : TalvorModuleOf(link, Protocol::Game::TalvorCmd::ZELK_CTOS_EVENTS) {}
    void Tick(double) override;

    // The list.
    std::shared_ptr<const Protocol::Game::TalvorEventsInfo> Info;
    int32_t InfoVersion = 0;
    bool LoadFailed = false;
    bool Loading() const { return bool(_list); }
    void RequestList();
    const Protocol::Game::TalvorActivityInfo* Activity(uint16_t id) const;    // good until the next list
    const Protocol::Game::TalvorExtraInfo* Extra(uint16_t id) const;

    // The queue. An operation is false when it sent nothing.
    struct Refused {
        uint16_t Code;
        uint32_t Extra;
        uint16_t Activity;
    };
    QueueInfo Queue;
    uint16_t PendingJoin = 0;
    bool PendingLeave = false;
    std::optional<Refused> Refusal;    // of the player's last join
    int64_t CooldownUntil = 0;
    bool InQueue() const { return Queue.Waits(); }
    int64_t CooldownLeft() const { return CooldownUntil < 1 ? 0 : std::max<int64_t>(0, CooldownUntil - ServerNow()); }
    bool Join(uint16_t activity);
    bool Leave();

    // The ready check.
    uint16_t ReadyActivity = 0;    // 0: there is none
    uint16_t ReadySeconds = 0;
    bool ReadyAnswered = false, ReadyAccepted = false;
    Base::Event<uint16_t> ReadyStarted;
    float ReadyLeft() const;
    int32_t RecentDeclines();
    bool Answer(bool accept);

    // What the player is told.
    Base::Event<const TalvorNotice&> Notice;
    std::vector<TalvorNews> News;    // the newest first
    int32_t Unread() const;
    void MarkNewsRead();
    void AddNews(TalvorNews news);

    // How often the player has taken part today, by group of the activity table.
    std::map<uint16_t, Count> Counts;
    int64_t CountsDayEnd = 0;
    int32_t CountsVersion = 0;
    bool CountsOff = false;
    std::optional<Count> TryCount(uint16_t group) const;
    bool RequestCounts();

    // The dungeons, by scene.
    std::map<uint16_t, DungeonRow> Dungeons;
    int64_t DungeonsDayEnd = 0;
    int32_t DungeonsVersion = 0;
    bool DungeonsOff = false;
    bool DungeonsOn() const { return Enabled() && !DungeonsOff && _dungeonsGood; }
    std::optional<DungeonRow> TryDungeon(uint16_t scene) const;
    bool RequestDungeons();

    // The last match.
    std::shared_ptr<const Match> LastMatch;
    bool LastMatchPushed = false;
    double LastMatchAt = -1;
    int32_t MatchVersion = 0;
    bool MatchNone = false;
    Base::Event<const Match&, bool> MatchSummary;    // and whether it was pushed
    bool RequestLastMatch();

protected:
    void OnMessage(const SPackMessage& m) override;
    void OnBroken(const SPackMessage& m) override;
    void OnEnteredWorld() override;
    void OnLeftWorld() override;

private:
    /// At the end of a day the client asks again; and once more, a minute later, if the server still answered with the old day.
    struct DayTurn {
        enum Step { Wait, Turn, AskAgain };
        int64_t TurnedFor = 0, AskedAgainFor = 0;
        Step Look(int64_t dayEnd, int64_t now);
    };

    void OnList(const SPackMessage& m);
    void OnQueue(const SPackMessage& m);
    void OnQueueMoved(const QueueInfo& before, uint16_t joining, bool asked);
    void OnReady(const SPackMessage& m);
    void OnAnnounce(const SPackMessage& m);
    void TakeServerTime(int64_t unix);
    void SetQueue(const QueueInfo& queue);
    void Decline();
    void SwitchOnByPush();
    void RefreshList();
    bool SomethingHasEnded();    // since this was last true. The list tells only the next time of each event
    void Off(std::string_view reason);
    void DropQueue();
    void Say(TalvorNoticeKind kind, uint16_t activity, uint16_t code = 0, int64_t arg = 0);

    void OnCounts(const SPackMessage& m);
    void OnDungeons(const SPackMessage& m);
    void OnMatch(const SPackMessage& m);
    void TickFeeds();
    void NewDayForCounts();
    void NewDayForDungeons();

    Request _list, _join, _leave, _counts, _dungeons, _match;
    int64_t _readyDeadline = 0, _endsSeen = 0;
    double _readyAt = 0;
    std::vector<int64_t> _declines;
    double _undatedAt = -1;                             // when a cooldown or decline came while the server's time was unknown
    std::map<std::array<uint16_t, 3>, double> _seen;    // when each announcement was last taken
    DayTurn _countsTurn, _dungeonsTurn;
    bool _dungeonsGood = false, _matchAsked = false;
};

}
