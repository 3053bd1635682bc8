/*
 * Keeps a character's task board and login calendar and answers requests about them. Both are
 * renewed when looked at: BoardOf and CalendarOf compare the stored day, week or cycle with the
 * clock and refill what is out of date, so code must come through them before it reads the stored
 * state. Deeds reach the board through counter and Advance; a finished task waits for Claim, whose
 * points make the weekly chests claimable. Requests that change something yield a result code,
 * which goes back with the whole board or calendar.
 */
#include "Base/Find.h"
#include "Features/Season/TalvorTaskRules.h"
#include "Server/Season/Card.h"
#include "Server/Season/Tally.h"

// A player's tasks of the day and of the week, the chests that their points open, and the login calendar.
namespace Server::Season {

using namespace Zelk::Protocol::Game;
using namespace Zelk::Talvor;
using TalvorTaskPeriod::Daily;
using TalvorTaskPeriod::Weekly;
using Zelk::Base::Format;

namespace {

struct Board {
    uint32_t Day = 0, Week = 0;
    std::vector<TalvorTaskInfo> Tasks;
    uint16_t Points = 0;
    std::set<size_t> ChestsClaimed;
};

struct Calendar {
    int64_t Start = 0;    // the midnight of his first day
    uint16_t Cycle = 0;
    uint32_t Claimed = 0, PlatClaimed = 0;
};

struct Watching {
    bool Board = false;    // he has been sent it, so he is told how it changes
};

// ---- The board

TalvorTaskInfo TaskOf(const TalvorTaskDef& def, uint8_t period)
{
    return {def.id, period, EventCode(def.event), uint16_t(def.arg), def.target};
}

// Leaves out what is on the board already, so neither a draw nor a re-roll can bring a task twice.
std::vector<const TalvorTaskDef*> DailyOffers(const Player& player, const Board& board)
{
    std::vector<const TalvorTaskDef*> offers;
    for (const TalvorTaskDef& def : TalvorData::Tasks().daily)
        if (def.minLevel <= player.Who.Level && std::ranges::count(board.Tasks, def.id, &TalvorTaskInfo::Id) == 0)
            offers.push_back(&def);
    return offers;
}

Board& BoardOf(Player& player)
{
    Board& board = player.Who.More.Get<Board>();
    const TalvorTasksFile& table = TalvorData::Tasks();
    if (board.Week != WeekKey(player.World)) {
        // A new week replaces the whole board, points and opened chests included. Day goes back to
        // 0, so the daily tasks are drawn afresh below as well.
        board = {.Week = WeekKey(player.World)};
        for (const TalvorTaskDef& def : table.weekly)
            board.Tasks.push_back(TaskOf(def, Weekly));
    }
    if (std::exchange(board.Day, DayKey(player.World)) == DayKey(player.World) || table.daily.empty())
        return board;
    // Yesterday's tasks go even if finished and not yet claimed; weekly ones stay.
    std::erase_if(board.Tasks, [](const TalvorTaskInfo& task) { return task.Period == Daily; });
    board.Tasks.push_back(TaskOf(table.daily.front(), Daily));    // everybody gets the first
    // Asked after the first task is in, or that one could be drawn again. With a dailyCount of 4
    // the loop, starting at 1, draws up to three more.
    std::vector<const TalvorTaskDef*> offers = DailyOffers(player, board);
    for (int32_t i = 1; i < table.dailyCount && !offers.empty(); i++)
        board.Tasks.push_back(TaskOf(*Draw(player.World, offers), Daily));
    if (player.More.Get<Watching>().Board)
        SendPass(player);    // the day's re-roll is back
    return board;
}

// The pointer leads into the board's own vector and is good only until the tasks are refilled;
// null if the board has no such task.
TalvorTaskInfo* Find(Player& player, int32_t id) { return Zelk::Base::FindBy(BoardOf(player).Tasks, &TalvorTaskInfo::Id, id); }

uint8_t ChestState(const Board& board, size_t index)
{
    if (board.ChestsClaimed.contains(index))
        return TalvorTaskState::Claimed;
    // The chest is taken to exist: OpenChest tests the index first, and SendBoard walks the table
    // itself.
    return board.Points >= TalvorData::Chest(int32_t(index))->points ? TalvorTaskState::Claimable : TalvorTaskState::InProgress;
}

void SendBoard(Player& player, uint16_t result = 0, uint16_t request = 0, uint16_t about = 0)
{
    const Board& board = BoardOf(player);
    TalvorBoardInfo info{.WeeklyPoints = board.Points,
                         .ServerNowUnix = Now(player.World),
                         .DayKey = board.Day,
                         .WeekKey = board.Week,
                         .DayEndUnix = DayEnd(player.World),
                         .WeekEndUnix = WeekEnd(player.World),
                         .Tasks = board.Tasks};
    for (const TalvorWeeklyChestDef& chest : TalvorData::Tasks().weeklyChests)
        info.Chests.push_back({uint16_t(chest.points), ChestState(board, info.Chests.size())});
    player.More.Get<Watching>().Board = true;
    player.Send(TalvorTaskMessages::Board(result, request, about, info));
}

void Advance(Player& player, TalvorTaskInfo& task, int32_t by)
{
    if (task.State != TalvorTaskState::InProgress || by < 1)
        return;
    // Stops at the target: 8 of 10 and 5 more gives 10, and the task turns claimable. Further
    // deeds then fall out at the test above.
    task.Progress = std::min(task.Progress + uint32_t(by), task.Target);
    if (task.Progress == task.Target)
        task.State = TalvorTaskState::Claimable;
    if (player.More.Get<Watching>().Board)
        player.Send(TalvorTaskMessages::Progress(task.Id, task.State, task.Progress, task.Target));
}

const auto counter = Deeds().Subscribe([](Player& player, std::string_view deed, int32_t times) {
    // BoardOf renews first, so a deed after midnight counts for the new day's tasks.
    for (TalvorTaskInfo& task : BoardOf(player).Tasks)
        if (task.Event == EventCode(deed))
            Advance(player, task, times);
});

uint16_t Claim(Player& player, uint16_t id)
{
    TalvorTaskInfo* const task = Find(player, id);
    if (!task)
        return TalvorTaskResult::UnknownTask;
    if (task->State != TalvorTaskState::Claimable)
        return task->State == TalvorTaskState::Claimed ? TalvorTaskResult::AlreadyClaimed : TalvorTaskResult::NotDone;
    // Marked before anything is handed out, so a second claim finds it Claimed.
    task->State = TalvorTaskState::Claimed;
    Board& board = BoardOf(player);
    board.Points += uint16_t(TalvorData::Points(id, task->Period));
    Grant(player, Format("g:{0}:{1}", board.Day, id), TalvorData::Task(id)->reward);
    AddXp(player, TalvorData::Task(id)->seasonXp);
    return TalvorTaskResult::Ok;
}

uint16_t Reroll(Player& player, uint16_t id)
{
    TalvorTaskInfo* const task = Find(player, id);
    std::vector<const TalvorTaskDef*> offers = DailyOffers(player, BoardOf(player));
    // The other refusals come before UseReroll, which spends one, so they cost nothing. An empty
    // list of offers is refused here too, since Draw would give null.
    if (!task || task->Period != Daily || offers.empty())
        return TalvorTaskResult::UnknownTask;
    if (task->State == TalvorTaskState::Claimed)
        return TalvorTaskResult::AlreadyClaimed;
    if (!PassOf(player).Has)
        return TalvorTaskResult::NoPlat;
    if (!UseReroll(player))
        return TalvorTaskResult::RerollUsed;
    *task = TaskOf(*Draw(player.World, offers), Daily);
    // Set after the assignment, which replaces the whole entry, its progress included.
    task->Rerolled = true;
    return TalvorTaskResult::Ok;
}

uint16_t OpenChest(Player& player, uint8_t index)
{
    Board& board = BoardOf(player);
    if (!TalvorData::Chest(index))
        return TalvorTaskResult::UnknownTask;
    if (const uint8_t state = ChestState(board, index); state != TalvorTaskState::Claimable)
        return state == TalvorTaskState::Claimed ? TalvorTaskResult::AlreadyClaimed : TalvorTaskResult::NotDone;
    board.ChestsClaimed.insert(index);
    Grant(player, Format("gw:{0}:{1}", board.Week, index), TalvorData::Chest(index)->reward);
    return TalvorTaskResult::Ok;
}

// ---- The calendar

/// The first cycle begins with the character's first day: a newcomer has missed nothing.
TalvorLoginInfo CalendarOf(Player& player)
{
    Calendar& kept = player.Who.More.Get<Calendar>();
    // 0 means not begun; DayEnd less a day is the midnight that opened today.
    if (kept.Start == 0)
        kept.Start = DayEnd(player.World) - DaySeconds;
    // At least 1 for the divisions below, at most 32 because the claim masks have 32 bits.
    const int64_t start = kept.Start, length = std::clamp(TalvorData::Login().length, 1, 32);
    // With a length of 28, 30 days after Start is cycle 2, day 30 % 28 + 1 = 3, and the cycle
    // began 28 days after Start. The max keeps a clock that stands before Start on day 1.
    const int64_t days = std::max<int64_t>(0, (Now(player.World) - start) / DaySeconds);
    // A new cycle clears both claim masks but keeps Start. A fresh record has Cycle 0 and so
    // passes here too.
    if (const auto cycle = uint16_t(days / length + 1); kept.Cycle != cycle)
        kept = {.Start = start, .Cycle = cycle};
    return {.ServerNowUnix = Now(player.World),
            .Cycle = kept.Cycle,
            .Length = uint8_t(length),
            .Today = uint8_t(days % length + 1),
            .CycleStartUnix = start + days / length * length * DaySeconds,
            .DayEndUnix = DayEnd(player.World),
            .Claimed = kept.Claimed,
            .PlatClaimed = kept.PlatClaimed,
            .Plat = PassOf(player).Has};
}

uint16_t ClaimDay(Player& player, TalvorTaskMessages::LoginRequest asked)
{
    const TalvorLoginInfo calendar = CalendarOf(player);
    const TalvorLoginDayDef* const day = TalvorData::Day(asked.Day);
    const TalvorDayState state = TalvorTaskRules::DayState(&calendar, asked.Day, asked.Plat);
    // A trial pass does not open the plat gifts; this test leaves the free ones alone.
    if (state == TalvorDayState::Locked || (asked.Plat && PassOf(player).Trial))
        return TalvorLoginResult::NoPlat;
    if (state != TalvorDayState::Today || !day)
        return state == TalvorDayState::Claimed ? TalvorLoginResult::AlreadyClaimed : TalvorLoginResult::NotToday;
    // CalendarOf above has already moved the record to the present cycle, so the bit lands in the
    // right mask. Day 3 sets 1 << 2 = 4.
    Calendar& kept = player.Who.More.Get<Calendar>();
    (asked.Plat ? kept.PlatClaimed : kept.Claimed) |= 1u << (asked.Day - 1);
    Grant(player, Format("{0}:{1}:{2}", asked.Plat ? "lp" : "l", calendar.Cycle, asked.Day), asked.Plat ? day->plat : day->free);
    return TalvorLoginResult::Ok;
}

void SendCalendar(Player& player, uint16_t result = 0, uint16_t request = 0, uint16_t day = 0)
{
    player.Send(TalvorTaskMessages::Calendar(result, request, day, CalendarOf(player)));
}

// ---- Requests

void OnTaskRequest(Player& player, const HPackMessage& request)
{
    const uint16_t id = request.Para2, task = TalvorTaskMessages::TaskArg(request).value_or(0);
    const auto login = TalvorTaskMessages::LoginArg(request).value_or(TalvorTaskMessages::LoginRequest());
    switch (request.Para1) {
    case TalvorTasksOp::Board: return SendBoard(player, TalvorTaskResult::Ok, id);
    // The claim is an argument, so it is done before SendBoard reads the board, and the answer
    // shows its outcome. Re-rolls, chests and login gifts work the same way.
    case TalvorTasksOp::Claim: return SendBoard(player, Claim(player, task), id, task);
    case TalvorTasksOp::Reroll: return SendBoard(player, Reroll(player, task), id, task);
    case TalvorTasksOp::Chest:
        return SendBoard(player, OpenChest(player, TalvorTaskMessages::ChestArg(request).value_or(0xFF)), id);
    case TalvorTasksOp::Calendar: return SendCalendar(player, TalvorLoginResult::Ok, id);
    case TalvorTasksOp::LoginClaim: return SendCalendar(player, ClaimDay(player, login), id, login.Day);
    }
}

void OnBoardEntered(Player& player)
{
    // Begins the calendar even while the season is off; it is sent only when the season is on and
    // today's free gift is waiting.
    const TalvorLoginInfo calendar = CalendarOf(player);
    if (IsOn(player.World) && TalvorTaskRules::DayState(&calendar, calendar.Today, /*plat*/ false) == TalvorDayState::Today)
        SendCalendar(player);
}

void OnTaskCommand(Player& player, const GmWords& words)
{
    const std::string what = words.Text(0);
    TalvorTaskInfo* const task = Find(player, words.Int(1));
    if (what == "ilerlet" && task) {
        Advance(player, *task, words.Int(2, 1));
    } else if (what == "sifirla") {
        // Emptied only; the next BoardOf and CalendarOf fill them anew.
        player.Who.More.Get<Board>() = {};
        player.Who.More.Get<Calendar>() = {};
        if (IsOn(player.World)) {
            SendBoard(player);
            SendCalendar(player);
        }
    } else if (what != "durum") {
        return player.Tell("kullanım: .gorevpano [durum|sifirla|ilerlet <görev> <miktar>]");
    }
    player.Tell(Format("görev panosu: {0} görev, haftalık puan {1}", BoardOf(player).Tasks.size(), BoardOf(player).Points));
}

const Area board("SeasonTasks", {.Requests = {{TalvorCmd::ZELK_CTOS_TASKS, OnTaskRequest}},
                                 .GmCommands = {{".gorevpano", OnTaskCommand}},
                                 .Entered = OnBoardEntered});

}

}
