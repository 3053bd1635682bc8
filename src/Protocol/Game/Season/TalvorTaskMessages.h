/*
 * Declares the codes and records for daily and weekly tasks, weekly chests and the login calendar,
 * and the functions that carry them. Requests name an operation and bring at most two bytes of
 * argument. Replies bring a TalvorBoardInfo or TalvorLoginInfo, while Progress updates one task
 * without resending the board. The numbers are shared by both ends and must not shift.
 */
#pragma once

#include "Protocol/Game/Core/FeatureWire.h"

namespace Zelk::Protocol::Game {

namespace TalvorTasksOp {
enum : uint16_t { Board = 1, Claim, Reroll, Calendar, LoginClaim, Chest };
}
namespace TalvorTaskResult {
enum : uint16_t { Ok, Unavailable, UnknownTask, NotDone, AlreadyClaimed, PeriodOver, NoPlat, RerollUsed, Busy };
}
namespace TalvorLoginResult {
// Not interchangeable with the task results: AlreadyClaimed is 3 here and 4 there. Only Ok and
// Unavailable agree.
enum : uint16_t { Ok, Unavailable, NotToday, AlreadyClaimed, NoPlat, Busy };
}
namespace TalvorTaskPeriod {
enum : uint8_t { Daily = 1, Weekly };
}
namespace TalvorTaskState {    // of weekly chests too
enum : uint8_t { InProgress, Claimable, Claimed };
}
namespace TalvorEventCode {    // what a task counts
// Counts up from 1, so CorpsTaskDone is 12. Add new events at the end, or the codes after them
// change meaning for the other side.
enum : uint8_t {
    Login = 1,
    MonsterKill,
    QuestDone,
    Gather,
    BgJoin,
    BgWin,
    BgFlagCapture,
    ArenaJoin,
    HellArenaJoin,
    DungeonClear,
    OnlineMinutes,
    CorpsTaskDone,
};
}

// Takes 16 bytes on the wire, in the order declared.
struct TalvorTaskInfo {
    uint16_t Id = 0;
    uint8_t Period = 0, Event = 0;
    uint16_t Arg = 0;    // of the event: a monster, a kind of quest
    uint32_t Target = 0, Progress = 0;
    uint8_t State = 0;
    bool Rerolled = false;

    void Fields(ArchiveFields& f);
    bool operator==(const TalvorTaskInfo&) const = default;
};

// Three bytes on the wire; its states are those of a task.
struct TalvorWeeklyChestInfo {
    uint16_t Points = 0;    // that open it
    uint8_t State = 0;

    void Fields(ArchiveFields& f) { f(Points, State); }
    bool operator==(const TalvorWeeklyChestInfo&) const = default;
};

// The declared order is not the wire order: WeeklyPoints and Chests stand first here but travel
// last, where a reader can find them missing. Positional initialisers follow the order here.
struct TalvorBoardInfo : FeatureRecord<TalvorBoardInfo> {
    uint16_t WeeklyPoints = 0;
    std::vector<TalvorWeeklyChestInfo> Chests;    // none from a server without the weekly part
    int64_t ServerNowUnix = 0;
    uint32_t DayKey = 0, WeekKey = 0;
    int64_t DayEndUnix = 0, WeekEndUnix = 0;
    std::vector<TalvorTaskInfo> Tasks;

    void Fields(ArchiveFields& f);
};

struct TalvorLoginInfo : FeatureRecord<TalvorLoginInfo> {
    int64_t ServerNowUnix = 0;
    uint16_t Cycle = 0;
    uint8_t Length = 0, Today = 0;    // days count from 1
    int64_t CycleStartUnix = 0, DayEndUnix = 0;
    // Day d is bit d - 1, so days 1 and 3 claimed make 0x5. The masks hold 32 days.
    uint32_t Claimed = 0, PlatClaimed = 0;    // bit 0 is day 1
    bool Plat = false;

    void Fields(ArchiveFields& f);
};

/// The board of daily and weekly tasks, and the login calendar.
namespace TalvorTaskMessages {

HPackMessage AddBoard(HPackChainWriter& chain, uint16_t req);
HPackMessage AddClaim(HPackChainWriter& chain, uint16_t req, uint16_t task);
HPackMessage AddReroll(HPackChainWriter& chain, uint16_t req, uint16_t task);
HPackMessage AddCalendar(HPackChainWriter& chain, uint16_t req);
HPackMessage AddLoginClaim(HPackChainWriter& chain, uint16_t req, uint8_t day, bool plat);
HPackMessage AddChest(HPackChainWriter& chain, uint16_t req, uint8_t index);

// Filled by position from the request's two bytes, the day first.
struct LoginRequest {
    uint8_t Day = 0;
    bool Plat = false;
    bool operator==(const LoginRequest&) const = default;
};
// These return nothing unless the data has exactly the expected length, and do not look at the
// operation.
std::optional<uint16_t> TaskArg(const HPackMessage& request);
std::optional<LoginRequest> LoginArg(const HPackMessage& request);
std::optional<uint8_t> ChestArg(const HPackMessage& request);

SPackMessage Board(uint16_t result, uint16_t req, uint16_t task, const TalvorBoardInfo& board);
SPackMessage BoardUnavailable(uint16_t req);
SPackMessage Progress(uint16_t task, uint8_t state, uint32_t progress, uint32_t target);
SPackMessage Calendar(uint16_t result, uint16_t req, uint16_t day, const TalvorLoginInfo& info);
SPackMessage CalendarUnavailable(uint16_t req);

// None for another message or a wrong size; a list that ends early throws ArchiveUnderflowException.
std::optional<TalvorBoardInfo> ParseBoard(const SPackMessage& message);
std::optional<TalvorLoginInfo> ParseCalendar(const SPackMessage& message);

}

}
