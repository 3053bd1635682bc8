#pragma once

#include "Base/Refusal.h"
#include "Game/Modules/ZelkModule.h"

#include <array>
#include <set>
#include <string>

namespace Zelk::GameData::Tables {
enum class CircleKind;
class CircleTaskParams;
struct CircleTaskRow;
class CircleTaskTable;
}

namespace Zelk::Quests {

using GameData::Tables::CircleKind;
using GameData::Tables::CircleTaskRow;

/// The player's ring of tasks of one kind. What the server hasn't told is -1.
struct ZelkCircleTask {
    CircleKind Kind{};
    int32_t Remain = -1;      // today
    int32_t Schedule = -1;    // 0: no ring is running; 1 to 10: the task taken last
    int32_t CurTaskId = -1;
    std::optional<Protocol::Game::TaskListEntry> CurEntry = {};
    bool SubmitOffered = false;
    double AbandonedAt = -1;    // by the link's clock
    int32_t AcceptCount = 0, CompleteCount = 0, AbandonCount = 0;

    bool InfoKnown() const { return Remain >= 0; }
    bool HasTask() const { return CurTaskId >= 0; }
    int32_t StartLevel() const;
    int32_t DailyNum() const;
    float CooldownSeconds() const;
    float CooldownLeft(double now) const;
    int32_t UsedToday() const;
    int32_t NextRing() const;
    bool NextIsFirst10() const;
    const CircleTaskRow* CurRow() const;
    std::string DisplayName() const;
    std::string ToString() const;
};

/// Circle tasks: daily tasks in rings of ten, each paid better than the one before. Giving one up breaks the ring.
class ZelkDailyTask : public Systems::ZelkModule {
public:
    static constexpr uint32_t TxtNotOpen = 10870, OptSubmit = 66395, OptSubmitAndNext = 79416, OptLeave = 10295;
    static constexpr int32_t MasterTokenItem = 610310, EmployTokenItem = 610700;
    static constexpr bool RewardBoardAvailable = false, RewardTasksAvailable = false, SortTasksAvailable = false;
    /// The pages by which the server refuses a task: a row for each kind, a column for the codes -1 to -5.
    static constexpr uint32_t AcceptErrorTexts[3][5] = {
        {65681, 65682, 65683, 65684, 64900}, {66053, 66054, 66055, 66056, 71039}, {66049, 66050, 66051, 66052, 71040}};

    struct Reward {
        int32_t Money = 0, Exp = 0;
    };
    struct AcceptError {
        std::optional<CircleKind> Kind;
        int32_t Code = 0;
    };

    // The rules: ZelkDailyTask.Rules.cpp
    static std::string DefaultClientRoot();
    static void LoadTables();
    static const GameData::Tables::CircleTaskTable* Table();
    static const GameData::Tables::CircleTaskParams& Params();
    static std::optional<CircleKind> KindOf(int32_t taskId);
    static bool IsCircleTask(int32_t taskId) { return KindOf(taskId).has_value(); }
    static std::string KindName(CircleKind kind);
    static std::string TaskName(int32_t taskId);
    static float RingMultiplier(CircleKind kind, int32_t ring);
    static Reward ExpectedReward(CircleKind kind, const CircleTaskRow* row, int32_t ring, int32_t remainBefore);
    static std::string AcceptErrorText(int32_t code);
    static std::optional<AcceptError> TryAcceptError(uint32_t textId);

    explicit ZelkDailyTask(Systems::ZelkLink& link);

    std::array<ZelkCircleTask, 3> Circles;
    int64_t Contribution = -1;
    int32_t Level = 0;
    int32_t MasterInfoUpdates = 0, ContributionUpdates = 0;

    Base::Event<> Changed;
    Base::Event<int32_t, int32_t> MasterInfoChanged;      // remaining, place in the ring
    Base::Event<int64_t, int64_t> ContributionChanged;    // change, total
    Base::Event<CircleKind, const Protocol::Game::TaskListEntry&> TaskAccepted;
    Base::Event<CircleKind, int32_t> TaskCompleted;
    Base::Event<CircleKind, int32_t, bool> TaskRemoved;    // true: it was given up
    Base::Event<CircleKind> RingBroken;
    Base::Event<std::optional<CircleKind>, int32_t, uint32_t> AcceptFailed;    // code, text id
    Base::Event<CircleKind, int32_t> SubmitAvailable;                          // the index of the option

    ZelkCircleTask& Get(CircleKind kind) { return Circles.at(size_t(kind)); }
    ZelkCircleTask& Master() { return Circles[0]; }
    ZelkCircleTask& Employ() { return Circles[1]; }
    ZelkCircleTask& Hotel() { return Circles[2]; }
    ZelkCircleTask* ByTask(int32_t taskId);
    std::vector<const CircleTaskRow*> Suitable(CircleKind kind) const;
    bool Unlocked(CircleKind kind) { return Level >= Get(kind).StartLevel(); }
    Base::Refusal CanAccept(CircleKind kind);
    Base::Refusal Abandon(CircleKind kind);
    void Reset();

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override { Reset(); }

private:
    void OnPage(const Net::DialogPageEvent& page);
    void OnMessage(const Protocol::Game::SPackMessage& m);
    void OnPlayerData(std::string_view data);
    void OnTaskList(const Protocol::Game::SPackMessage& m);
    void OnDeleted(ZelkCircleTask& circle, int32_t id);
    void OnHeld(ZelkCircleTask& circle, const Protocol::Game::TaskListEntry& entry, uint16_t type);
    void OnTurnedIn(ZelkCircleTask& circle, int32_t id);

    std::set<int32_t> _abandonPending, _completed;
};

}
