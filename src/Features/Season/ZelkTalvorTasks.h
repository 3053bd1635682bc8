#pragma once

#include "Features/Season/TalvorModule.h"
#include "Features/Season/TalvorTaskRules.h"
#include "Protocol/Game/Season/TalvorMessages.h"

namespace Zelk::Talvor {

/// What the season has given to the player.
struct TalvorReward : Protocol::Game::TalvorGrant {
    static std::optional<TalvorReward> Parse(std::string_view payload);    // throws when it ends early
    int32_t Boxed() const { return int32_t(std::ranges::count(Items, true, &Protocol::Game::TalvorRewardItem::Boxed)); }
};

/// The player's daily and weekly tasks with the week's chests, and the login calendar.
class ZelkTalvorTasks : public TalvorModuleOf<ZelkTalvorTasks, &Systems::ZelkSystemSet::TalvorTasks> {
public:
    static inline float ProbeDelay = 2;
    static constexpr int32_t TurnGraceSeconds = 90;    // after the day's end the calendar waits so long for the next one

    explicit ZelkTalvorTasks(Systems::ZelkLink& link);

    std::optional<TalvorBoardInfo> Board;
    std::optional<TalvorLoginInfo> Cal;
    int32_t Version = 0;                            // of these two
    bool BoardFailed = false, CalFailed = false;    // the last request got no answer
    bool BoardLoading() const { return bool(_boardReq); }
    bool CalLoading() const { return bool(_calReq); }

    struct Outcome {
        uint16_t Of = 0;    // the task, the day or the chest
        uint16_t Result = 0;
        bool operator==(const Outcome&) const = default;
    };
    std::optional<Outcome> TaskResult, LoginResult, ChestResult;    // of the last claim of each kind
    bool PopupPending = false;                                      // today's reward waits, and nobody has pointed at it yet
    std::vector<TalvorReward> Rewards;                              // the last 20, newest first

    Base::Event<const TalvorTaskInfo&> TaskReady;
    Base::Event<const TalvorWeeklyChestInfo&> ChestReady;
    Base::Event<const TalvorReward&> RewardGiven;
    Base::Event<> CalendarPushed;

    // Claims return whether they were sent.
    void RequestBoard();
    void RequestCalendar();
    bool ClaimTask(uint16_t id);
    bool Reroll(uint16_t id);
    bool ClaimLogin(int32_t day, bool plat);
    bool ClaimChest(int32_t chest);

    std::vector<TalvorTaskInfo> Tasks(uint8_t period) const;
    const TalvorTaskInfo* Task(uint16_t id) const;
    const TalvorWeeklyChestInfo* Chest(int32_t index) const;
    int32_t Claimable(uint8_t period) const;    // 0: of any period
    bool IsClaiming(uint16_t task) const { return _taskPending.contains(task); }
    bool RerollBusy() const { return _rerollTask && IsClaiming(*_rerollTask); }

    bool LoginClaimable() const;
    bool LoginClaiming() const { return bool(_loginReq); }
    bool CalTurning() const;

    bool HasWeekly() const { return Enabled() && Board && !Board->Chests.empty(); }
    bool DayTurning() const { return Board && Board->DayEndUnix > 0 && ServerNow() >= Board->DayEndUnix; }
    bool WeekTurning() const { return Board && Board->WeekEndUnix > 0 && ServerNow() >= Board->WeekEndUnix; }
    int32_t WeeklyPoints() const { return Board ? Board->WeeklyPoints : 0; }
    int32_t ChestsClaimable() const;
    bool ChestClaiming() const { return bool(_chestReq); }
    bool IsChestClaiming(int32_t chest) const { return _chestReq && _chestAsked == chest; }

    int32_t Pending() const;    // all that can be claimed now
    int64_t DayLeft() const;    // seconds
    int64_t WeekLeft() const;

    void Tick(double now) override;

protected:
    void OnMessage(const SPackMessage& m) override;
    void OnBroken(const SPackMessage& m) override;
    void OnEnteredWorld() override;
    void OnLeftWorld() override;

private:
    static constexpr uint8_t NoChest = 255;

    void AskAboutTask(uint16_t id, uint16_t op, const std::string& note);
    void OnBoard(const SPackMessage& m);
    void ForgetOldResults(const TalvorBoardInfo& old, const SPackMessage& m, bool chestAnswer);
    void LogBoard(const SPackMessage& m, bool chestAnswer);
    void TellWhatIsReady(const TalvorBoardInfo& old, bool pushed);
    void TellReady(TalvorTaskInfo task);
    void OnProgress(const SPackMessage& m);
    void OnCalendar(const SPackMessage& m);
    void OnReward(const SPackMessage& m);
    bool ExpireRequests();
    void FollowDayTurn();
    void GoOff(std::string_view reason);
    void DropAll();
    uint8_t ChestState(int32_t index) const;

    Request _boardReq, _calReq, _loginReq, _chestReq;
    std::map<uint16_t, Request> _taskPending;    // claims and re-rolls, by task
    uint8_t _loginAsked = 0, _chestAsked = 0;    // the day and the chest that those requests are about
    uint8_t _chestResultState = NoChest;         // of the claimed chest when its result came
    std::optional<uint16_t> _rerollTask;
    TalvorTurnAsks _boardTurn, _calTurn;
};

}
