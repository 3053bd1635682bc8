/*
 * Holds what the client knows of the season's events: the list, the player's place in the queue,
 * the ready check, and the notices and news made from them. Operations such as Join only send a
 * request and mark it pending; the state itself moves when the server's message comes in through
 * OnMessage, and Raise then tells the listeners. Tick covers what no message reports: lost
 * requests, events that have run out and ready checks nobody answered. Times count as server time,
 * which is unknown until the first list, so cooldowns and declines taken earlier are moved into
 * place by TakeServerTime.
 */
#include "Features/Season/ZelkTalvorEvents.h"

#include "Base/Find.h"
#include "Features/Season/TalvorRules.h"
#include "Game/Modules/ZelkServerClock.h"

namespace Zelk::Talvor {

using Base::Format;
using namespace Protocol::Game;
using namespace TalvorCmd;
using ArchiveExtensions::Pack;
using Game::ZelkServerClock;
using Kind = TalvorNoticeKind;

namespace {

constexpr size_t MostNews = 50;
constexpr float SameAnnouncementSeconds = 90;
constexpr uint16_t UsualReadySeconds = 30;

// The announcement's number is the index, so the order of the table is part of the protocol: 1
// gives Starting, 4 gives ExtraEnded. 0, and 5 or more, give None, for which OnAnnounce says
// nothing.
Kind NoticeOf(uint16_t announcement)
{
    constexpr Kind kinds[] = {Kind::None, Kind::Starting, Kind::Opened, Kind::ExtraStarted, Kind::ExtraEnded};
    return announcement < std::size(kinds) ? kinds[announcement] : Kind::None;
}

}

// ---- what windows ask

const TalvorActivityInfo* ZelkTalvorEvents::Activity(uint16_t id) const
{
    return Info ? Base::FindBy(Info->Activities, &TalvorActivityInfo::Id, id) : nullptr;
}

const TalvorExtraInfo* ZelkTalvorEvents::Extra(uint16_t id) const
{
    return Info ? Base::FindBy(Info->Extras, &TalvorExtraInfo::Id, id) : nullptr;
}

void ZelkTalvorEvents::RequestList()
{
    LoadFailed = false;
    Probe(_list, TalvorEventsOp::List, "talvor: etkinlik listesi");
}

// Several causes can want a new list at once; while one request is out, the others rely on its
// answer.
void ZelkTalvorEvents::RefreshList()
{
    if (!_list)
        RequestList();
}

// Queue stays as it is until OnQueue brings the answer. PendingJoin remembers the activity,
// because a refusal may come without naming one.
bool ZelkTalvorEvents::Join(uint16_t activity)
{
    if (!Enabled() || _join)
        return false;
    Refusal.reset();
    PendingJoin = activity;
    Ask(_join, TalvorEventsOp::Join, Format("talvor: kuyruğa gir {0}", activity), Pack(activity));
    Raise();
    return true;
}

bool ZelkTalvorEvents::Leave()
{
    if (!Enabled() || _leave || !InQueue())
        return false;
    PendingLeave = true;
    Ask(_leave, TalvorEventsOp::Leave, "talvor: kuyruktan çık", Pack(Queue.Activity));
    Raise();
    return true;
}

// One answer per check. After a refusal ReadyAnswered stays true although ReadyActivity is 0, and
// that keeps SetQueue from opening the same check again when a list still reports it.
bool ZelkTalvorEvents::Answer(bool accept)
{
    if (ReadyActivity == 0 || ReadyAnswered)
        return false;
    ReadyAnswered = true;
    ReadyAccepted = accept;
    Send(TalvorEventsOp::Ready, NextId(), Pack(uint8_t(accept)), accept ? "talvor: hazır kabul" : "talvor: hazır ret");
    if (!accept)
        Decline();
    Raise();
    return true;
}

void ZelkTalvorEvents::Decline()
{
    // Before the first list this date counts from 0; _undatedAt then keeps the local moment, from
    // which TakeServerTime works out the real one.
    _declines.push_back(ServerNow());
    ReadyActivity = 0;
    if (_serverAt < 0)
        _undatedAt = Clock();
}

float ZelkTalvorEvents::ReadyLeft() const
{
    if (ReadyActivity == 0)
        return 0;
    // With a deadline of 1030, a last known server time of 1000 and 12 local seconds since then,
    // 18 are left. The subtraction is done in whole seconds first, since a float can't hold a Unix
    // time to the second.
    if (_readyDeadline > 0 && _serverAt >= 0)
        return std::max(0.0f, float(_readyDeadline - _serverNow) - float(Clock() - _serverAt));
    // Without a deadline or the server's time, the check runs for ReadySeconds from the moment it
    // arrived.
    return std::max(0.0f, float(_readyAt + ReadySeconds - Clock()));
}

int32_t ZelkTalvorEvents::RecentDeclines()
{
    // Counting also drops what is older than the window, hence no const. A decline exactly as old
    // as the window still counts.
    std::erase_if(_declines, [now = ServerNow()](int64_t at) { return now - at > TalvorRules::DeclineWindowMinutes * 60; });
    return int32_t(_declines.size());
}

int32_t ZelkTalvorEvents::Unread() const { return int32_t(std::ranges::count(News, false, &TalvorNews::Read)); }

void ZelkTalvorEvents::MarkNewsRead()
{
    if (Unread() == 0)
        return;
    for (TalvorNews& news : News)
        news.Read = true;
    Raise();
}

void ZelkTalvorEvents::AddNews(TalvorNews news)
{
    // Before the first list this can still leave 0, which TakeServerTime takes as the sign to fill
    // in the date.
    if (news.Time == 0)
        news.Time = ServerNow();
    News.insert(News.begin(), std::move(news));
    if (News.size() > MostNews)
        News.pop_back();
    Raise();
}

void ZelkTalvorEvents::Say(Kind kind, uint16_t activity, uint16_t code, int64_t arg)
{
    // Announcements are also kept as news, with arg as their minutes. The player's own queue
    // results are only raised as a notice.
    if (kind == Kind::Starting || kind == Kind::Opened || kind == Kind::ExtraStarted || kind == Kind::ExtraEnded)
        AddNews({.Kind = kind, .Activity = activity, .Minutes = int32_t(arg)});
    Notice.RaiseGuarded("Talvor.Notice", {kind, activity, code, arg});
}

// ---- what the server says

void ZelkTalvorEvents::OnMessage(const SPackMessage& m)
{
    switch (m.Cmd) {
    case ZELK_STOC_EVENTS: return OnList(m);
    case ZELK_STOC_QUEUE: return OnQueue(m);
    case ZELK_STOC_READY: return OnReady(m);
    case ZELK_STOC_ANNOUNCE: return OnAnnounce(m);
    case ZELK_STOC_ACTIVITY_COUNTS: return OnCounts(m);
    case ZELK_STOC_DUNGEONS: return OnDungeons(m);
    case ZELK_STOC_MATCH_SUMMARY: return OnMatch(m);
    }
}

void ZelkTalvorEvents::OnBroken(const SPackMessage& m)
{
    // Only a broken list during the probe matters: it fails the probe at once instead of leaving
    // it to the time-out in Tick.
    if (m.Cmd != ZELK_STOC_EVENTS || Avail != TalvorAvail::Probing)
        return;
    _list = {};
    ProbeFailed();
    Raise();
}

void ZelkTalvorEvents::OnList(const SPackMessage& m)
{
    _list.AnsweredBy(m);
    if (m.Para1 == TalvorResult::Unavailable)
        return Off("14910 {1}");
    auto info = TalvorMessages::ParseEvents(m);
    if (!info) {
        Unreadable(m);
        ProbeFailed();
        return Raise();
    }
    // A new object each time, so whoever holds the old pointer keeps a whole list. Pointers from
    // Activity and Extra last only as long as the list they came from.
    Info = std::make_shared<TalvorEventsInfo>(std::move(*info));
    LoadFailed = false;
    Avail = TalvorAvail::Enabled;
    InfoVersion++;
    // The time comes before the queue, so a ready check found by SetQueue can be measured against
    // the server's deadline.
    TakeServerTime(Info->ServerNowUnix);
    SetQueue(Info->Queue);
    Ev(Format("14910: {0} etkinlik, {1} takvim yuvası, kuyruk {2}/{3}", Info->Activities.size(), Info->Calendar.size(),
              Queue.Activity, Queue.State));
    RequestCounts();
    RequestDungeons();
    // Asked with the first list after a login only; OnLeftWorld clears the flag.
    if (!std::exchange(_matchAsked, true))
        RequestLastMatch();
    Raise();
}

// Each list sets the pair of server time and local clock from which later times are counted. The
// first one also moves older dates: a decline dated 0 at clock 100, with a list at clock 130
// saying 5000, becomes 4970.
void ZelkTalvorEvents::TakeServerTime(int64_t unix)
{
    const bool first = _serverAt < 0;
    _serverNow = ZelkServerClock::SafeUnix(unix);
    _serverAt = Clock();
    if (!first)
        return;
    // Whatever came before was dated from 0.
    const int64_t then = _serverNow - (_undatedAt < 0 ? 0 : int64_t(Clock() - _undatedAt));
    // Until now this was only the length of the cooldown, counted from 0. Adding it again on a
    // later list would prolong it, hence the return above.
    if (CooldownUntil > 0)
        CooldownUntil += then;
    for (int64_t& at : _declines)
        at += then;
    for (TalvorNews& news : News)
        if (news.Time == 0)
            news.Time = _serverNow;
}

void ZelkTalvorEvents::SetQueue(const QueueInfo& queue)
{
    Queue = queue;
    if (Queue.State != TalvorQueueState::ReadyCheck) {
        // An unanswered check outlives a change of queue state as long as the player is still
        // queued; OnReady or the time limit in Tick ends it.
        if (ReadyAnswered || Queue.Activity == 0)
            ReadyActivity = 0;
        ReadyAnswered = false;    // the next check is a new question, even if only a list tells of it
    } else if (Queue.ReadyDeadlineUnix >= 1 && ReadyActivity == 0 && !ReadyAnswered) {
        // A check known only from a queue record, without its own message. The record gives a
        // deadline but no length, so the usual length stands in, and ReadyStarted isn't raised.
        _readyDeadline = ZelkServerClock::SafeUnix(Queue.ReadyDeadlineUnix);
        ReadyActivity = Queue.Activity;
        ReadySeconds = UsualReadySeconds;
        _readyAt = Clock();
    }
}

// A push shows that the server has the events, even if an earlier probe failed or Off was called.
// The list is then asked for, as the push alone doesn't fill Info.
void ZelkTalvorEvents::SwitchOnByPush()
{
    if (Enabled())
        return;
    Avail = TalvorAvail::Enabled;
    RefreshList();
}

void ZelkTalvorEvents::OnQueue(const SPackMessage& m)
{
    const uint16_t result = m.Para1;
    if (result == TalvorQueueResult::Unavailable)
        return Off("14911 {1}");
    const auto queue = TalvorMessages::ParseQueueState(m);
    if (!queue)
        return Unreadable(m);
    SwitchOnByPush();
    const bool ownJoin = _join.AnsweredBy(m);
    const uint16_t joining = ownJoin ? std::exchange(PendingJoin, 0) : 0;
    if (_leave.AnsweredBy(m))
        PendingLeave = false;
    // Copied before SetQueue overwrites it; OnQueueMoved tells a join, entry or departure by
    // comparing the two.
    const QueueInfo before = Queue;
    SetQueue(*queue);
    if (result == TalvorQueueResult::Ok) {
        OnQueueMoved(before, joining, /*asked*/ m.Para2 != 0);
        Ev(Format("14911 ok: kuyruk {0}/{1}", Queue.Activity, Queue.State));
        return Raise();
    }

    // A declined check brings a cooldown only if it names seconds. For 120 seconds at server time
    // 5000, CooldownUntil becomes 5120.
    if (result == TalvorQueueResult::Cooldown || (result == TalvorQueueResult::Declined && queue->Extra > 0)) {
        CooldownUntil = ServerNow() + queue->Extra;
        if (_serverAt < 0)
            _undatedAt = Clock();
    }
    // The activity the player tried to join comes first, then the one in the answer, then the one
    // queued for before it.
    const uint16_t refused = joining ? joining : queue->Activity ? queue->Activity : before.Activity;
    if (result == TalvorQueueResult::Declined || result == TalvorQueueResult::Dropped)
        ReadyActivity = 0;
    // A refusal the player didn't ask for is still said as a notice, but doesn't replace the
    // result of the last join.
    if (ownJoin)
        Refusal = {result, queue->Extra, refused};
    Ev(Format("14911 sonuç {0} (ek {1}, etkinlik {2})", result, queue->Extra, refused));
    Say(Kind::Refused, refused, result, queue->Extra);
    Raise();
}

// Reports at most one change, the first that fits. Leaving is only said if the message marks it as
// asked for; otherwise the queue empties without a notice.
void ZelkTalvorEvents::OnQueueMoved(const QueueInfo& before, uint16_t joining, bool asked)
{
    if (before.Activity == 0 && Queue.Activity != 0 && Queue.State == TalvorQueueState::Queued) {
        Refusal.reset();
        Say(Kind::Joined, Queue.Activity);
    } else if (Queue.State == TalvorQueueState::Entered && before.State != TalvorQueueState::Entered) {
        Say(Kind::Entered, Queue.Activity ? Queue.Activity : joining);
    } else if (before.Activity != 0 && Queue.Activity == 0 && asked) {
        Say(Kind::Left, before.Activity);
    }
}

void ZelkTalvorEvents::OnReady(const SPackMessage& m)
{
    const uint16_t activity = m.Para1, seconds = m.Para2;
    SwitchOnByPush();
    if (m.Para3 == 1) {
        // An activity of 0 ends whichever check is open. If the player hadn't answered, it counts
        // as a decline; the end of another activity's check changes nothing here.
        if (activity == 0 || activity == ReadyActivity) {
            if (ReadyActivity != 0 && !ReadyAnswered)
                Decline();
            ReadyActivity = 0;
        }
        Ev(Format("14912 bitti: etkinlik {0}", activity));
        return Raise();
    }
    ReadyActivity = activity;
    ReadySeconds = seconds;
    // The deadline is optional: with fewer than 8 bytes it is 0, and ReadyLeft counts down from
    // the seconds instead.
    _readyDeadline = m.Data.size() < sizeof(int64_t) ? 0 : ZelkServerClock::SafeUnix(int64_t(ArchiveReader(m.Data).U64()));
    _readyAt = Clock();
    ReadyAnswered = ReadyAccepted = false;
    // The queue record has to agree with the check, because OnEnteredWorld drops a check whose
    // queue isn't in this state.
    Queue.State = TalvorQueueState::ReadyCheck;
    Queue.ReadyDeadlineUnix = _readyDeadline;
    if (Queue.Activity == 0)
        Queue.Activity = activity;
    Ev(Format("14912 hazır kontrolü: etkinlik {0}, {1} sn", activity, seconds));
    ReadyStarted.RaiseGuarded("Talvor.ReadyStarted", activity);
    Raise();
}

void ZelkTalvorEvents::OnAnnounce(const SPackMessage& m)
{
    const uint16_t kind = m.Para1, id = m.Para2, minutes = m.Para3;
    SwitchOnByPush();
    // The same kind, id and minutes within 90 seconds are one announcement. Taken at clock 100, a
    // repeat at 150 is dropped without renewing the time, and one at 190 is told again. Other
    // minutes make another announcement.
    std::erase_if(_seen, [now = Clock()](const auto& seen) { return now - seen.second >= SameAnnouncementSeconds; });
    if (!_seen.emplace(std::array{kind, id, minutes}, Clock()).second)
        return;
    Ev(Format("14913 tür {0}, etkinlik {1}, {2} dk", kind, id, minutes));
    if (NoticeOf(kind) != Kind::None)
        Say(NoticeOf(kind), id, kind, minutes);
    if (kind == TalvorAnnounceKind::ExtraStarted || kind == TalvorAnnounceKind::ExtraEnded)
        RefreshList();
    Raise();
}

// ---- time, and the ends

void ZelkTalvorEvents::Tick(double)
{
    if (ProbeDue())
        RequestList();
    if (TimedOut(_list)) {
        if (Avail == TalvorAvail::Probing)
            Ev("14910 cevapsız → Talvor bu sunucuda kapalı sayıldı (yeni öğe yok)");
        // Only a lost refresh counts as a failed load; a lost first probe means the feature is
        // taken as absent. Read before ProbeFailed, so it judges the state the request was sent
        // in.
        LoadFailed = Enabled();
        ProbeFailed();
        Raise();
    }
    // Both are checked before the if, so one lost request can't hide the other. Whether the server
    // acted on either is unknown, so a new list settles the queue.
    const bool joinLost = TimedOut(_join), leaveLost = TimedOut(_leave);
    if (joinLost || leaveLost) {
        if (joinLost)
            PendingJoin = 0;
        if (leaveLost)
            PendingLeave = false;
        Ev("14911 cevapsız → bekleyen katıl / ayrıl düştü, liste yeniden");
        RefreshList();
        Raise();
    }
    if (SomethingHasEnded())
        RefreshList();
    TickFeeds();
    if (ReadyActivity != 0 && !ReadyAnswered && ReadyLeft() <= 0) {
        Decline();
        Raise();
    }
}

// Each end triggers one refresh. With ends at 1000 and 1600, the call at 1005 is true and sets
// _endsSeen to 1005; the next true one comes at 1600. While a list is on its way _endsSeen stays
// put, so no end is lost.
bool ZelkTalvorEvents::SomethingHasEnded()
{
    const int64_t now = ServerNow();
    if (!Link.InWorld || !Enabled() || !Info || _list
        || std::ranges::none_of(Info->Activities,
                                [&](const TalvorActivityInfo& each) { return each.EndUnix > _endsSeen && each.EndUnix <= now; }))
        return false;
    _endsSeen = now;
    return true;
}

void ZelkTalvorEvents::DropQueue()
{
    // Emptied requests no longer wait for an answer or a time-out. The list's own request is left
    // alone here.
    _join = _leave = _counts = _dungeons = _match = {};
    Queue = {};
    PendingJoin = ReadyActivity = 0;
    PendingLeave = ReadyAnswered = false;
    LastMatch.reset();
}

void ZelkTalvorEvents::Off(std::string_view reason)
{
    Avail = TalvorAvail::Disabled;
    Info.reset();
    DropQueue();
    Counts.clear();
    Dungeons.clear();
    CountsDayEnd = DungeonsDayEnd = 0;
    _dungeonsGood = false;
    Ev(Format("{0} → Talvor bu sunucuda kapalı (eski davranış)", reason));
    Raise();
}

void ZelkTalvorEvents::OnEnteredWorld()
{
    // The first list sets _matchAsked and OnLeftWorld clears it, so entering the world again
    // without leaving it doesn't probe an enabled server twice.
    const bool isNewLogin = !_matchAsked;    // and nothing of the last one is left
    if (Avail == TalvorAvail::Unknown || (Enabled() && isNewLogin))
        PlanProbe(ProbeDelay);
    if (ReadyActivity != 0 && Queue.State != TalvorQueueState::ReadyCheck) {
        ReadyActivity = 0;
        ReadyAnswered = false;
    }
}

// Cooldown, declines and refusal belong to the player who leaves, so they go too. Info and News
// are not cleared here.
void ZelkTalvorEvents::OnLeftWorld()
{
    _list = {};
    DropQueue();
    ForgetServer();
    CooldownUntil = 0;
    _declines.clear();
    Refusal.reset();
    NewDayForCounts();
    NewDayForDungeons();
    _countsTurn = _dungeonsTurn = {};
    _matchAsked = false;
    Raise();
}

}
