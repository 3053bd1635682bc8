/*
 * Packs and unpacks the messages of the task board and the login calendar. The Add functions put a
 * request with its small argument on a chain, and TaskArg, LoginArg and ChestArg read that
 * argument back by its exact length. Board and Calendar send whole records, Progress a single
 * task's change. Reading a board also copes with data that stops after the tasks.
 */
#include "Protocol/Game/Season/TalvorTaskMessages.h"

#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Season/TalvorMessages.h"

namespace Zelk::Protocol::Game {

using ArchiveExtensions::Pack;
using namespace TalvorCmd;

namespace {

// The board's 33 is three times of 8, two keys of 4 and the task count 1; the weekly part is left
// out because it may be absent. Weekly is points 2 and chest count 1. The calendar's 37 is three
// times of 8, two masks of 4, Cycle 2 and three single bytes.
constexpr size_t BoardBytes = 33, WeeklyBytes = 3, CalendarBytes = 37;    // without their lists

}

void TalvorTaskInfo::Fields(ArchiveFields& f)
{
    f(Id, Period, Event, Arg, Target, Progress, State);
    f.Bool8(Rerolled);
}

void TalvorBoardInfo::Fields(ArchiveFields& f)
{
    f(ServerNowUnix, DayKey, DayEndUnix, WeekKey, WeekEndUnix);
    f.List<uint8_t>(Tasks);
    // With under 3 bytes left there is no weekly part: the points stay 0 and the chests empty,
    // where reading on would run past the end. Writing always includes it. std::cmp_less compares
    // correctly whatever the signedness of both sides.
    if (f.Reading() && std::cmp_less(f.Reader().Remaining(), WeeklyBytes))
        return;
    f(WeeklyPoints);
    f.List<uint8_t>(Chests);
}

void TalvorLoginInfo::Fields(ArchiveFields& f)
{
    f(ServerNowUnix, Cycle, Length, Today, CycleStartUnix, DayEndUnix, Claimed, PlatClaimed);
    f.Bool8(Plat);
}

namespace TalvorTaskMessages {

HPackMessage AddBoard(HPackChainWriter& chain, uint16_t req) { return chain.Add(ZELK_CTOS_TASKS, TalvorTasksOp::Board, req, 0); }
HPackMessage AddCalendar(HPackChainWriter& chain, uint16_t req)
{
    return chain.Add(ZELK_CTOS_TASKS, TalvorTasksOp::Calendar, req, 0);
}

HPackMessage AddClaim(HPackChainWriter& chain, uint16_t req, uint16_t task)
{
    return chain.Add(ZELK_CTOS_TASKS, TalvorTasksOp::Claim, req, 0, Pack(task));
}

HPackMessage AddReroll(HPackChainWriter& chain, uint16_t req, uint16_t task)
{
    return chain.Add(ZELK_CTOS_TASKS, TalvorTasksOp::Reroll, req, 0, Pack(task));
}

HPackMessage AddLoginClaim(HPackChainWriter& chain, uint16_t req, uint8_t day, bool plat)
{
    // The flag is widened to one byte, so day 3 with the pass is 03 01.
    return chain.Add(ZELK_CTOS_TASKS, TalvorTasksOp::LoginClaim, req, 0, Pack(day, uint8_t(plat)));
}

HPackMessage AddChest(HPackChainWriter& chain, uint16_t req, uint8_t index)
{
    return chain.Add(ZELK_CTOS_TASKS, TalvorTasksOp::Chest, req, 0, Pack(index));
}

std::optional<uint16_t> TaskArg(const HPackMessage& request)
{
    // A login claim is two bytes as well, so the length cannot tell them apart; the caller must
    // look at the operation first.
    return request.Data.size() == 2 ? std::optional(ArchiveReader(request.Data).U16()) : std::nullopt;
}

std::optional<LoginRequest> LoginArg(const HPackMessage& request)
{
    // Any second byte other than 0 counts as true.
    return request.Data.size() == 2 ? std::optional(LoginRequest{uint8_t(request.Data[0]), request.Data[1] != 0}) : std::nullopt;
}

std::optional<uint8_t> ChestArg(const HPackMessage& request)
{
    return request.Data.size() == 1 ? std::optional(uint8_t(request.Data[0])) : std::nullopt;
}

SPackMessage Board(uint16_t result, uint16_t req, uint16_t task, const TalvorBoardInfo& board)
{
    return {ZELK_STOC_TASKS, result, req, task, board.ToArray()};
}

SPackMessage Progress(uint16_t task, uint8_t state, uint32_t progress, uint32_t target)
{
    // Here the first parameter is the task and the second its state, not a result and a request
    // number; the data is progress, then target, 4 bytes each.
    return {ZELK_STOC_TASK_PROGRESS, task, state, 0, Pack(progress, target)};
}

SPackMessage Calendar(uint16_t result, uint16_t req, uint16_t day, const TalvorLoginInfo& info)
{
    return {ZELK_STOC_LOGIN_CAL, result, req, day, info.ToArray()};
}

// Has no data, so ParseBoard returns nothing for it, as ParseCalendar does for the one below.
SPackMessage BoardUnavailable(uint16_t req) { return {ZELK_STOC_TASKS, TalvorTaskResult::Unavailable, req, 0}; }
SPackMessage CalendarUnavailable(uint16_t req) { return {ZELK_STOC_LOGIN_CAL, TalvorLoginResult::Unavailable, req, 0}; }

std::optional<TalvorBoardInfo> ParseBoard(const SPackMessage& message)
{
    if (message.Cmd != ZELK_STOC_TASKS || message.Data.size() < BoardBytes)
        return std::nullopt;
    return TalvorBoardInfo::FromBytes(message.Data);
}

std::optional<TalvorLoginInfo> ParseCalendar(const SPackMessage& message)
{
    // A calendar has no list, so its size has to match exactly.
    if (message.Cmd != ZELK_STOC_LOGIN_CAL || message.Data.size() != CalendarBytes)
        return std::nullopt;
    return TalvorLoginInfo::FromBytes(message.Data);
}

}

}
