/*
 * Keeps the player's task board and login calendar in step with the server and sends claims on
 * them. A request is remembered with the task, day or chest it is about; OnBoard and OnCalendar
 * match messages to it, keep the result, and then replace Board or Cal as a whole, while
 * OnProgress changes one task in place. Tick sends the probes, expires requests and asks again
 * after a day's end. Each change to Board or Cal also raises Version.
 */
#include "Features/Season/ZelkTalvorTasks.h"

#include "Base/Find.h"
#include "Base/Listed.h"
#include "Protocol/Game/Core/ArchiveWriter.h"

namespace Zelk::Talvor {

using namespace Protocol::Game;
using ArchiveExtensions::Pack;
using Base::Format;
using namespace TalvorCmd;

std::optional<TalvorReward> TalvorReward::Parse(std::string_view payload)
{
    // Fewer than two bytes give nullopt instead of the exception that a payload cut off later
    // causes.
    return payload.size() < 2 ? std::nullopt : std::optional(TalvorMessages::FromBytes<TalvorReward>(payload));
}

ZelkTalvorTasks::ZelkTalvorTasks(Systems::ZelkLink& link) : TalvorModuleOf(link, ZELK_CTOS_TASKS) {}

// ---- Requests

void ZelkTalvorTasks::RequestBoard()
{
    BoardFailed = false;
    Probe(_boardReq, TalvorTasksOp::Board, "talvor: görev panosu");
}

void ZelkTalvorTasks::RequestCalendar()
{
    CalFailed = false;
    Probe(_calReq, TalvorTasksOp::Calendar, "talvor: giriş takvimi");
}

bool ZelkTalvorTasks::ClaimTask(uint16_t id)
{
    const TalvorTaskInfo* const task = Task(id);
    if (!Enabled() || IsClaiming(id) || !task || task->State != TalvorTaskState::Claimable)
        return false;
    ChestResult.reset();
    // An answered re-roll leaves its id in _rerollTask. If task 7 was re-rolled and is now
    // claimed, RerollBusy would take the claim for a re-roll and block those of other tasks.
    if (_rerollTask == id)
        _rerollTask.reset();
    AskAboutTask(id, TalvorTasksOp::Claim, "talvor: görev ödülü ");
    return true;
}

bool ZelkTalvorTasks::Reroll(uint16_t id)
{
    // Re-rolls and claims share _taskPending, so one task cannot have both under way. RerollBusy
    // further limits re-rolls to one at a time over the whole board.
    const TalvorTaskInfo* const task = Task(id);
    if (!Enabled() || IsClaiming(id) || RerollBusy() || !task || task->Period != TalvorTaskPeriod::Daily
        || task->State == TalvorTaskState::Claimed)
        return false;
    _rerollTask = id;
    AskAboutTask(id, TalvorTasksOp::Reroll, "talvor: PLAT görev yenile ");
    return true;
}

void ZelkTalvorTasks::AskAboutTask(uint16_t id, uint16_t op, const std::string& note)
{
    // The old result goes before the new request is sent, so a result seen afterwards belongs to
    // this request or a later one.
    TaskResult.reset();
    Ask(_taskPending[id], op, note + std::to_string(id), Pack(id));
    Raise();
}

bool ZelkTalvorTasks::ClaimLogin(int32_t day, bool plat)
{
    // CalTurning blocks claims just after the day's end, when Cal still describes the day that is
    // over.
    if (!Enabled() || !Cal || _loginReq || CalTurning() || TalvorTaskRules::DayState(&*Cal, day, plat) != TalvorDayState::Today)
        return false;
    _loginAsked = uint8_t(day);
    LoginResult.reset();
    Ask(_loginReq, TalvorTasksOp::LoginClaim, Format("talvor: giriş ödülü gün {0}{1}", day, plat ? " PLAT" : ""),
        Pack(_loginAsked, uint8_t(plat)));
    Raise();
    return true;
}

bool ZelkTalvorTasks::ClaimChest(int32_t chest)
{
    if (!HasWeekly() || _chestReq || WeekTurning() || ChestState(chest) != TalvorTaskState::Claimable)
        return false;
    _chestAsked = uint8_t(chest);
    ChestResult.reset();
    TaskResult.reset();
    Ask(_chestReq, TalvorTasksOp::Chest, Format("talvor: haftalık sandık {0}", chest), Pack(_chestAsked));
    Raise();
    return true;
}

// ---- What windows ask

std::vector<TalvorTaskInfo> ZelkTalvorTasks::Tasks(uint8_t period) const
{
    std::vector<TalvorTaskInfo> tasks;
    if (Board)
        std::ranges::copy_if(Board->Tasks, std::back_inserter(tasks), [&](const auto& task) { return task.Period == period; });
    return tasks;
}

// The pointer leads into Board and is valid only until Board is replaced or dropped.
const TalvorTaskInfo* ZelkTalvorTasks::Task(uint16_t id) const
{
    return Board ? Base::FindBy(Board->Tasks, &TalvorTaskInfo::Id, id) : nullptr;
}

const TalvorWeeklyChestInfo* ZelkTalvorTasks::Chest(int32_t index) const
{
    return Board && index >= 0 && std::cmp_less(index, Board->Chests.size()) ? &Board->Chests[size_t(index)] : nullptr;
}

// Without a board or with an index out of range this is NoChest, so callers can compare states
// without checking the index first.
uint8_t ZelkTalvorTasks::ChestState(int32_t index) const { return Chest(index) ? Chest(index)->State : NoChest; }

int32_t ZelkTalvorTasks::Claimable(uint8_t period) const
{
    const auto counts = [&](const TalvorTaskInfo& task) {
        return (period == 0 || task.Period == period) && task.State == TalvorTaskState::Claimable && !IsClaiming(task.Id);
    };
    return Board ? int32_t(std::ranges::count_if(Board->Tasks, counts)) : 0;
}

bool ZelkTalvorTasks::LoginClaimable() const
{
    return Cal && !_loginReq && !CalTurning() && TalvorTaskRules::DayState(&*Cal, Cal->Today, false) == TalvorDayState::Today;
}

bool ZelkTalvorTasks::CalTurning() const
{
    // With a day end of 1000 this holds from 1000 to 1089. From 1090 on the old calendar counts
    // again, so a missing new one does not block claims forever.
    return Cal && Cal->DayEndUnix > 0 && ServerNow() >= Cal->DayEndUnix && ServerNow() - Cal->DayEndUnix < TurnGraceSeconds;
}

int32_t ZelkTalvorTasks::ChestsClaimable() const
{
    int32_t count = 0;
    // Chest returns null past the last index, which ends the loop. While the week turns nothing
    // counts, just as ClaimChest refuses then.
    if (HasWeekly() && !WeekTurning())
        for (int32_t i = 0; Chest(i); i++)
            count += ChestState(i) == TalvorTaskState::Claimable && !IsChestClaiming(i);
    return count;
}

// LoginClaimable adds 1 or 0: three tasks, one chest and today's login reward make 5.
int32_t ZelkTalvorTasks::Pending() const { return Enabled() ? Claimable(0) + ChestsClaimable() + LoginClaimable() : 0; }

int64_t ZelkTalvorTasks::DayLeft() const
{
    // The board's day end goes first; the calendar's serves only while the board is absent or
    // gives none.
    const int64_t end = Board && Board->DayEndUnix > 0 ? Board->DayEndUnix : Cal ? Cal->DayEndUnix : 0;
    return TalvorTaskRules::Until(end, ServerNow());
}

int64_t ZelkTalvorTasks::WeekLeft() const { return Board ? TalvorTaskRules::Until(Board->WeekEndUnix, ServerNow()) : 0; }

// ---- The server

void ZelkTalvorTasks::OnMessage(const SPackMessage& m)
{
    switch (m.Cmd) {
    case ZELK_STOC_TASKS: return OnBoard(m);
    case ZELK_STOC_TASK_PROGRESS: return OnProgress(m);
    case ZELK_STOC_LOGIN_CAL: return OnCalendar(m);
    case ZELK_STOC_REWARD: return OnReward(m);
    }
}

void ZelkTalvorTasks::OnBroken(const SPackMessage& m)
{
    if (m.Cmd != ZELK_STOC_TASKS)
        return;
    if (!Cal)
        ProbeFailed();
    Raise();    // a claim may have got its result
}

void ZelkTalvorTasks::OnBoard(const SPackMessage& m)
{
    _boardReq.AnsweredBy(m);
    if (m.Para1 == TalvorTaskResult::Unavailable) {
        // Cleared by hand, because DropAll, which GoOff calls, leaves the board and calendar
        // requests alone.
        _boardReq = {};
        return GoOff("14930 {1}");
    }
    const bool chestAnswer = _chestReq.AnsweredBy(m);
    // Para3 names the task and Para2 the request, 0 for a push. With task 12 pending under request
    // 5, a board for task 12 settles it when Para2 is 5 or 0, but not when it is 4.
    const auto claim = m.Para3 != 0 ? _taskPending.find(m.Para3) : _taskPending.end();
    if (chestAnswer) {
        ChestResult = {_chestAsked, m.Para1};
    } else if (claim != _taskPending.end() && (m.Para2 == 0 || m.Para2 == claim->second.Id)) {
        _taskPending.erase(claim);
        TaskResult = {m.Para3, m.Para1};
    }

    std::optional<TalvorBoardInfo> board = TalvorTaskMessages::ParseBoard(m);
    // The claim's result is already kept at this point, so it survives an unreadable board. The
    // previous Board stays as it was.
    if (!board) {
        Unreadable(m);
        if (!Cal)
            ProbeFailed();
        return Raise();
    }
    const std::optional<TalvorBoardInfo> old = std::exchange(Board, std::move(board));
    BoardFailed = false;
    Avail = TalvorAvail::Enabled;
    Version++;
    SetClock(Board->ServerNowUnix);
    // Must follow the exchange, since ChestState reads the new Board. ForgetOldResults later
    // compares against this state.
    if (chestAnswer)
        _chestResultState = ChestState(_chestAsked);
    // A first board is compared with itself, so it never looks like a new day or week.
    ForgetOldResults(old ? *old : *Board, m, chestAnswer);
    LogBoard(m, chestAnswer);
    if (old && old->DayKey != Board->DayKey && !_calReq)
        RequestCalendar();
    // Nothing is announced for a first board, or everything already claimable would be reported as
    // just finished. This comes late because subscribers may replace Board.
    if (old)
        TellWhatIsReady(*old, m.Para2 == 0);
    Raise();
}

void ZelkTalvorTasks::ForgetOldResults(const TalvorBoardInfo& old, const SPackMessage& m, bool chestAnswer)
{
    // On a new day the task result goes, unless this very board is about a task and may have just
    // brought it.
    if (old.DayKey != Board->DayKey && m.Para3 == 0)
        TaskResult.reset();
    if (chestAnswer || !ChestResult)
        return;
    // The result of a chest stays while the chest keeps the state it had when the result came. If
    // a claim timed out at Claimable and a later board shows another state, the NoAnswer result is
    // dropped.
    const bool chestChanged = Chest(ChestResult->Of) && ChestState(ChestResult->Of) != _chestResultState;
    if (old.WeekKey != Board->WeekKey || chestChanged)
        ChestResult.reset();
}

void ZelkTalvorTasks::LogBoard(const SPackMessage& m, bool chestAnswer)
{
    const auto describe = [](const TalvorWeeklyChestInfo& chest) { return Format("{0}:{1}", chest.Points, chest.State); };
    const std::string chests = Base::Listed(Board->Chests, describe, ",");
    Ev(Format("14930 sonuç {0} (istek {1}, {2} {3}): {4} görev, gün {5}, hafta {6}", m.Para1, m.Para2,
              chestAnswer ? "sandık" : "görev", m.Para3, Board->Tasks.size(), Board->DayKey, Board->WeekKey)
       + (chests.empty() ? ", haftalık blok yok" : Format(", haftalık puan {0}, sandıklar [{1}]", Board->WeeklyPoints, chests)));
}

void ZelkTalvorTasks::TellWhatIsReady(const TalvorBoardInfo& old, bool pushed)
{
    const TalvorBoardInfo board = *Board;    // a subscriber may bring another
    for (size_t i = 0; board.WeekKey == old.WeekKey && i < board.Chests.size(); i++) {
        // A chest that the old board did not have counts as locked, so it is announced if it
        // arrives claimable.
        const bool wasLocked = i >= old.Chests.size() || old.Chests[i].State == TalvorTaskState::InProgress;
        if (wasLocked && board.Chests[i].State == TalvorTaskState::Claimable)
            ChestReady.RaiseGuarded("ZelkTalvorTasks.ChestReady", board.Chests[i]);
    }
    // Chests are announced for answers too, tasks only for pushed boards of the same day.
    if (!pushed || board.DayKey != old.DayKey)
        return;
    for (const TalvorTaskInfo& task : board.Tasks) {
        // Matched by id, not by position. A task that is new on the board has no earlier state and
        // is not announced.
        const auto before = std::ranges::find(old.Tasks, task.Id, &TalvorTaskInfo::Id);
        if (task.State == TalvorTaskState::Claimable && before != old.Tasks.end() && before->State == TalvorTaskState::InProgress)
            TellReady(task);
    }
}

// Taken by value: OnProgress passes a task inside Board, which a subscriber may replace while the
// event runs.
void ZelkTalvorTasks::TellReady(TalvorTaskInfo task)
{
    Ev(Format("görev {0} tamamlandı → ödül alınabilir", task.Id));
    TaskReady.RaiseGuarded("ZelkTalvorTasks.TaskReady", task);
}

void ZelkTalvorTasks::OnProgress(const SPackMessage& m)
{
    // Progress and target take four bytes each, so anything under eight is logged and dropped
    // before reading.
    if (m.Data.size() < 2 * sizeof(uint32_t))
        return Ev("14931 kısa", /*warn*/ true);
    ArchiveReader reader(m.Data);
    const uint32_t progress = reader.U32(), target = reader.U32();
    const uint8_t state = uint8_t(m.Para2);
    Ev(Format("14931 görev {0}: {1}/{2} durum {3}", m.Para1, progress, target, state));

    // Progress for an unknown task means that the board here is out of date or absent, so a whole
    // one is requested instead.
    if (!Task(m.Para1)) {
        if (Enabled() && !_boardReq)
            RequestBoard();
        return;
    }
    TalvorTaskInfo& task = *std::ranges::find(Board->Tasks, m.Para1, &TalvorTaskInfo::Id);
    task.Progress = progress;
    // A target of 0 keeps the known one.
    if (target != 0)
        task.Target = target;
    Version++;
    // Only the step from InProgress to Claimable is announced, so a repeated message stays silent.
    // Don't use task after this call, as a subscriber may have replaced Board.
    if (std::exchange(task.State, state) == TalvorTaskState::InProgress && state == TalvorTaskState::Claimable)
        TellReady(task);
    Raise();
}

void ZelkTalvorTasks::OnCalendar(const SPackMessage& m)
{
    _calReq.AnsweredBy(m);
    if (m.Para1 == TalvorLoginResult::Unavailable) {
        _calReq = {};
        return GoOff("14932 {1}");
    }
    const bool pushed = m.Para2 == 0;
    // A push can settle the claim as well, if it names the day asked for. For day 5 under request
    // 8, either Para2 8 or Para2 0 with Para3 5 will do.
    if (_loginReq && (m.Para2 == _loginReq.Id || (pushed && m.Para3 == _loginAsked))) {
        _loginReq = {};
        LoginResult = {_loginAsked, m.Para1};
    }

    const std::optional<TalvorLoginInfo> cal = TalvorTaskMessages::ParseCalendar(m);
    if (!cal) {
        Unreadable(m);
        if (!Board)
            ProbeFailed();
        return Raise();
    }
    // A new day or cycle makes the old login result stale, but a message that names a day may have
    // just brought it.
    if (Cal && (Cal->Today != cal->Today || Cal->Cycle != cal->Cycle) && m.Para3 == 0)
        LoginResult.reset();
    Cal = cal;
    CalFailed = false;
    Avail = TalvorAvail::Enabled;
    Version++;
    SetClock(cal->ServerNowUnix);
    Ev(Format("14932 sonuç {0} (istek {1}, gün {2}): döngü {3}, bugün {4}/{5}, alınan {6}, plat {7}", m.Para1, m.Para2, m.Para3,
              cal->Cycle, cal->Today, cal->Length, TalvorTaskRules::Binary(cal->Claimed), cal->Plat));

    // The popup is only for a pushed calendar whose reward for today is still open, not for
    // answers to our own requests.
    if (pushed && m.Para1 == TalvorLoginResult::Ok
        && TalvorTaskRules::DayState(&*cal, cal->Today, false) == TalvorDayState::Today) {
        PopupPending = true;
        CalendarPushed.RaiseGuarded("ZelkTalvorTasks.CalendarPushed");
    }
    // A pushed calendar shows that the server has this feature, so a missing board is fetched: at
    // once in the world, otherwise by a probe unless one is already planned.
    if (pushed && !Board && !_boardReq) {
        if (Link.InWorld)
            RequestBoard();
        else if (_probeAt < 0)
            PlanProbe(ProbeDelay);
    }
    Raise();
}

void ZelkTalvorTasks::OnReward(const SPackMessage& m)
{
    constexpr size_t mostKept = 20;
    const std::optional<TalvorReward> reward = TalvorReward::Parse(m.Data);
    if (!reward)
        return Unreadable(m);
    Rewards.insert(Rewards.begin(), *reward);
    // One reward is added per message, so removing one is enough to stay at 20.
    if (Rewards.size() > mostKept)
        Rewards.pop_back();
    Ev(Format("14970 ödül {0}: para {1}, deneyim {2}, {3} eşya ({4} kutuya)", reward->Source, reward->Money, reward->Exp,
              reward->Items.size(), reward->Boxed()));
    RewardGiven.RaiseGuarded("ZelkTalvorTasks.RewardGiven", *reward);
    Raise();
}

// ---- Time

void ZelkTalvorTasks::Tick(double)
{
    if (ProbeDue()) {
        if (!Board)
            RequestBoard();
        if (!Cal)
            RequestCalendar();
    }
    // Expiry runs before FollowDayTurn, which asks only when no request of that kind is out.
    const bool expired = ExpireRequests();
    if (Enabled())
        FollowDayTurn();
    if (expired)
        Raise();
}

bool ZelkTalvorTasks::ExpireRequests()
{
    bool any = false;
    for (const auto& [request, failed] : {std::pair{&_boardReq, &BoardFailed}, {&_calReq, &CalFailed}}) {
        if (!TimedOut(*request))
            continue;
        any = true;
        // The feature counts as off only when both requests are done and neither brought anything.
        // If both go unanswered, the first to expire just sets its failed flag and the second
        // disables the module.
        if (Avail == TalvorAvail::Probing && !_boardReq && !_calReq && !Board && !Cal) {
            Avail = TalvorAvail::Disabled;
            Ev("14930 / 14932 cevapsız → görev panosu bu sunucuda kapalı sayıldı (yeni öğe yok)");
        } else {
            *failed = true;
        }
    }
    for (auto claim = _taskPending.begin(); claim != _taskPending.end(); ++claim)
        if (TimedOut(claim->second)) {    // one a frame, so that each result is seen
            TaskResult = {claim->first, NoAnswer};
            // Erasing invalidates the iterator, so the loop must be left before it advances.
            _taskPending.erase(claim);
            any = true;
            break;
        }
    if (TimedOut(_loginReq)) {
        LoginResult = {_loginAsked, NoAnswer};
        any = true;
    }
    if (TimedOut(_chestReq)) {
        ChestResult = {_chestAsked, NoAnswer};
        _chestResultState = ChestState(_chestAsked);
        any = true;
    }
    return any;
}

void ZelkTalvorTasks::FollowDayTurn()
{
    if (Board && !_boardReq && _boardTurn.Due(Board->DayEndUnix, ServerNow())) {
        RequestBoard();
        if (!_calReq)
            RequestCalendar();
    }
    // If the board's turn has just requested the calendar, _calReq keeps this from asking twice.
    if (Cal && !_calReq && _calTurn.Due(Cal->DayEndUnix, ServerNow()))
        RequestCalendar();
}

void ZelkTalvorTasks::OnEnteredWorld()
{
    // Probes when nothing is known yet, or when the feature is on but one half is missing. A
    // server found to be without it is not probed here.
    if (Avail == TalvorAvail::Unknown || (Enabled() && (!Board || !Cal)))
        PlanProbe(ProbeDelay);
}

void ZelkTalvorTasks::OnLeftWorld()
{
    _boardReq = _calReq = {};
    ForgetServer();
    DropAll();
    Raise();
}

void ZelkTalvorTasks::GoOff(std::string_view reason)
{
    Avail = TalvorAvail::Disabled;
    ChestResult.reset();
    DropAll();
    Ev(std::string(reason) + " → görev panosu / giriş takvimi bu sunucuda kapalı (eski davranış)");
    Raise();
}

// Pending claims vanish without a result. The board and calendar requests are left to the callers.
void ZelkTalvorTasks::DropAll()
{
    Board.reset();
    Cal.reset();
    _taskPending.clear();
    _loginReq = _chestReq = {};
    PopupPending = false;
    Version++;
}

}
