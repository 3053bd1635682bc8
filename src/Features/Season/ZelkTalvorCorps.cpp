/*
 * Keeps the server's last state of the guild's weekly goal and daily board in Info, and sends the
 * player's actions on it. A whole state comes in through OnInfo and Accept, while OnProgress
 * changes single values of it in between. Take, Deliver, ClaimTier and Refresh go through Act;
 * their answers arrive in the same message as the state, and TakeOutcome tells them apart by
 * request. Tick watches for a change of guild, for lost requests and for the end of the day or
 * week, and asks anew where needed.
 */
#include "Features/Season/ZelkTalvorCorps.h"

#include "Base/Find.h"
#include "Features/Season/ZelkTalvorTasks.h"
#include "Features/Social/ZelkGuild.h"

namespace Zelk::Talvor {

using namespace Protocol::Game;
using namespace TalvorCmd;
using Base::Format;
namespace Rules = TalvorCorpsRules;

namespace {

ZelkTalvorCorps::Membership OfRunningGuild()
{
    // Without a running guild module the player counts as in no guild, with id 0 and rank 9.
    const Systems::ZelkSystemSet* const running = Systems::ZelkSystems::Modules();
    if (!running || !running->Guild)
        return {};
    return {running->Guild->InGuild(), running->Guild->CorpsId, running->Guild->RankLevel()};
}

}

ZelkTalvorCorps::ZelkTalvorCorps(Systems::ZelkLink& link)
    : TalvorModuleOf(link, ZELK_CTOS_CORPS_TASKS), GuildState(&OfRunningGuild)
{}

// ---- Requests

bool ZelkTalvorCorps::RequestInfo()
{
    // FollowGuild relies on this refusing without a guild.
    if (_infoReq || !InGuild())
        return false;
    Failed = false;
    Probe(_infoReq, TalvorCorpsOp::Info, "talvor: veldran hedefi + tahta");
    return true;
}

bool ZelkTalvorCorps::RequestFresh()
{
    constexpr float pause = 3;
    // An old result is cleared even when the ask below is held back.
    if (!IsBusy())
        SetLastResult({});
    if (!Enabled() || Clock() - _freshAt < pause)
        return false;
    _freshAt = Clock();
    return RequestInfo();
}

bool ZelkTalvorCorps::Take(uint8_t slot)
{
    // The rules are checked before anything is sent. Without Info they get null for both the state
    // and the slot.
    return Rules::CanTake(Info.get(), Slot(slot), SelfRole()) == TalvorCorpsResult::Ok
           && Act({TalvorCorpsOp::Take, slot}, Format("talvor: veldran yuvası al {0}", slot));
}

bool ZelkTalvorCorps::Deliver(uint8_t slot)
{
    return Rules::CanDeliver(Slot(slot), SelfRole()) == TalvorCorpsResult::Ok
           && Act({TalvorCorpsOp::Deliver, slot}, Format("talvor: veldran görevi teslim {0}", slot));
}

bool ZelkTalvorCorps::ClaimTier(uint8_t tier)
{
    // Act only checks the end of the day, so the end of the week is checked here.
    return Rules::TierState(Info.get(), tier) == TalvorTierState::Claimable && !WeekTurning()
           && Act({TalvorCorpsOp::ClaimTier, tier}, Format("talvor: veldran kademe ödülü {0}", tier));
}

bool ZelkTalvorCorps::Refresh()
{
    return Info && Info->CanRefresh && Act({TalvorCorpsOp::Refresh}, "talvor: veldran tahtası yenile");
}

bool ZelkTalvorCorps::Act(Action action, const std::string& note)
{
    // After the day's end the board held here is yesterday's, so no action is sent until a new
    // state comes.
    if (!Enabled() || !Info || IsBusy() || DayTurning())
        return false;
    // Kept after the request ends, since the outcome is built from it.
    _action = action;
    SetLastResult({});
    // Refresh sends empty data; the others send the slot or tier as one raw byte, so slot 3 is the
    // byte 3 and not the digit.
    Ask(_actionReq, action.Op, note, action.Op == TalvorCorpsOp::Refresh ? "" : std::string(1, char(action.Arg)));
    Raise();
    return true;
}

void ZelkTalvorCorps::AskIfOn()
{
    if (Enabled())
        RequestInfo();
}

void ZelkTalvorCorps::SetLastResult(std::optional<Outcome> outcome)
{
    _last = outcome;
    _resultAt = Clock();
}

// ---- What windows ask

TalvorCorpsSlotInfo* ZelkTalvorCorps::Slot(int32_t slot) const
{
    // Points into Info's board, so it must not be kept past the next state. OnProgress writes
    // through it.
    return Info ? Base::FindBy(Info->Board, &TalvorCorpsSlotInfo::Slot, slot) : nullptr;
}

std::vector<TalvorCorpsSlotInfo> ZelkTalvorCorps::MySlots() const
{
    std::vector<TalvorCorpsSlotInfo> mine;
    if (Info)
        std::ranges::copy_if(Info->Board, std::back_inserter(mine),
                             [&](const auto& slot) { return Rules::IsMine(slot, SelfRole()); });
    return mine;
}

int32_t ZelkTalvorCorps::Deliverable() const
{
    const auto ready = [&](const TalvorCorpsSlotInfo& slot) {
        return Rules::CanDeliver(&slot, SelfRole()) == TalvorCorpsResult::Ok;
    };
    return Info ? int32_t(std::ranges::count_if(Info->Board, ready)) : 0;
}

int32_t ZelkTalvorCorps::ClaimableTiers() const
{
    const auto ready = [&](const TalvorCorpsTier& tier) {
        return Rules::TierState(Info.get(), tier.Tier) == TalvorTierState::Claimable;
    };
    return Info ? int32_t(std::ranges::count_if(Info->Tiers, ready)) : 0;
}

int32_t ZelkTalvorCorps::Pending() const
{
    // With 2 slots to deliver and 1 tier to claim this is 3, only 2 while the week is turning, and
    // 0 while the day is.
    return Info && Shows() && !DayTurning() ? Deliverable() + (WeekTurning() ? 0 : ClaimableTiers()) : 0;
}

// ---- Time

void ZelkTalvorCorps::Tick(double)
{
    // Comes first, so that the state of a guild just left is gone before its turns are looked at.
    const bool dropped = FollowGuild();
    if (ProbeDue() && !Info)
        RequestInfo();
    const bool expired = ExpireRequests();
    if (Enabled() && Info && !_infoReq)
        FollowTurns();
    if (dropped || expired)
        Raise();
}

bool ZelkTalvorCorps::FollowGuild()
{
    const Membership now = Guild();
    const bool wasIn = std::exchange(_inGuild, now.InGuild);
    const uint32_t before = std::exchange(_corps, now.InGuild ? now.CorpsId : 0);
    // The first look after a start or after leaving the world only notes the guild. Later a move
    // from guild 5 to guild 7 counts as a change, though InGuild stays true.
    if (!std::exchange(_guildKnown, true) || (wasIn == _inGuild && before == _corps))
        return false;

    // NoCorps has to be dropped as well, or Shows would stay false for a player who has just
    // joined until the next state.
    const bool held = Info != nullptr, drops = held || NoCorps;
    if (drops) {
        Info.reset();
        NoCorps = false;
        SetLastResult({});
        _actionReq = {};
        Version++;
    }
    if (wasIn && held) {
        Ev("veldran değişti / ayrıldı → eski veldranın hedefi ve tahtası düştü (katkı orada kalır, ödül hakkı yok)");
        RightsLost.RaiseGuarded("ZelkTalvorCorps.RightsLost");
    }
    if (!_inGuild || (Avail != TalvorAvail::Disabled && Link.InWorld && AutoProbe)) {
        // RequestInfo refuses while a request waits, and the waiting one was asked for the old
        // guild.
        _infoReq = {};
        RequestInfo();    // which asks nothing without a guild
    }
    return drops;
}

bool ZelkTalvorCorps::ExpireRequests()
{
    const bool infoLost = TimedOut(_infoReq);
    // Silence while still probing turns the feature off; a later lost request only marks Failed.
    if (infoLost && Avail == TalvorAvail::Probing && !Info) {
        Avail = TalvorAvail::Disabled;
        Ev("14940 cevapsız → veldran görevleri bu sunucuda kapalı sayıldı (yeni öğe yok)");
    } else if (infoLost) {
        Failed = true;
    }
    // Read before the timeout check, so that the id is at hand for _lateReq whatever the check
    // does to the request.
    const uint16_t waiting = _actionReq.Id;
    if (!TimedOut(_actionReq))
        return infoLost;
    SetLastResult(Outcome{_action.Op, _action.Arg, NoAnswer});
    _lateReq = waiting;
    return true;
}

void ZelkTalvorCorps::FollowTurns()
{
    const int64_t weekEnd = Info->WeekEndUnix, now = ServerNow();
    const bool weekOver = WeekTurning() && now - weekEnd >= TalvorTurnAsks::FirstAfter;
    // One request serves both turns. When the day is due the right side does not run, so
    // _weekAskedFor stays as it was and the week can still ask once on a later tick.
    if (_dayTurn.Due(Info->DayEndUnix, now) || (weekOver && std::exchange(_weekAskedFor, weekEnd) != weekEnd))
        RequestInfo();
}

void ZelkTalvorCorps::OnEnteredWorld()
{
    if (Avail == TalvorAvail::Unknown || (Enabled() && !Info))
        PlanProbe(ProbeDelay);
}

void ZelkTalvorCorps::OnLeftWorld()
{
    _infoReq = _actionReq = {};
    // With _guildKnown false the next tick notes the guild afresh instead of reporting a change.
    _guildKnown = NoCorps = false;
    Info.reset();
    Version++;
    ForgetServer();
    Raise();
}

// ---- The server

void ZelkTalvorCorps::OnMessage(const SPackMessage& m)
{
    switch (m.Cmd) {
    case ZELK_STOC_CORPS_TASKS: return OnInfo(m);
    case ZELK_STOC_CORPS_PROGRESS: return OnProgress(m);
    case ZELK_STOC_REWARD: return OnReward(m);
    }
}

void ZelkTalvorCorps::OnBroken(const SPackMessage& m)
{
    if (m.Cmd != ZELK_STOC_CORPS_TASKS)
        return;
    if (!Info)
        ProbeFailed();    // its request waits no more, so nothing else would end the probing
    Raise();
}

void ZelkTalvorCorps::OnInfo(const SPackMessage& m)
{
    _infoReq.AnsweredBy(m);
    // Runs before the branches, since an action can be refused with any of these codes and its
    // wait must end all the same.
    const bool answered = TakeOutcome(m);
    // Only the bare code means no guild; with data it goes on to the parser.
    if (m.Para1 == TalvorCorpsResult::NoCorps && m.Data.empty()) {
        Avail = TalvorAvail::Enabled;
        Info.reset();
        NoCorps = true;
        Failed = false;
        Version++;
        Ev("14940 {2} → loncan yok (sekme / kart gizli)");
    } else if (m.Para1 == TalvorCorpsResult::Unavailable) {
        _infoReq = _actionReq = {};
        Avail = TalvorAvail::Disabled;
        Info.reset();
        Version++;
        Ev("14940 {1} → veldran görevleri bu sunucuda kapalı (eski davranış)");
    } else if (std::optional<TalvorCorpsInfo> info = TalvorCorpsMessages::ParseInfo(m); !info) {
        Ev(Format("14940 {0} verisiz / çözülemedi", m.Para1), /*warn*/ true);
        if (!Info)
            ProbeFailed();
    } else if (InGuild() && _corps != 0 && _corps != info->CorpsId) {
        // The state may have been sent before a change of guild, so it is not taken over. While
        // _corps is 0 there is nothing to compare and the state is accepted.
        Ev(Format("14940 başka veldranın durumu ({0} ≠ {1}) → yeniden sorulacak", info->CorpsId, _corps), /*warn*/ true);
        PlanProbe(ProbeDelay);
    } else {
        Accept(std::move(*info), m, answered);
    }
    Raise();
}

bool ZelkTalvorCorps::TakeOutcome(const SPackMessage& m)
{
    // If request 12 was given up, _last holds NoAnswer and _lateReq is 12; a message with Para2 12
    // then puts the real result in its place. Once another action has started, _last no longer
    // holds that NoAnswer and the late result is let go. The test for 0 keeps pushed states from
    // matching.
    const bool late = _lateReq != 0 && _lateReq == m.Para2;
    if (late)
        _lateReq = 0;
    if (_actionReq.AnsweredBy(m))
        SetLastResult(Outcome{_action.Op, _action.Arg, m.Para1});
    else if (late && _last && _last->Result == NoAnswer)
        SetLastResult(Outcome{_last->Op, _last->Arg, m.Para1});
    else
        return false;
    return true;
}

void ZelkTalvorCorps::Accept(TalvorCorpsInfo info, const SPackMessage& m, bool answered)
{
    // Para2 is the id of the request answered, or 0 when the server sends the state by itself.
    const bool pushed = m.Para2 == 0;
    const std::shared_ptr<const TalvorCorpsInfo> old = Info;
    const bool sameGuild = old && old->CorpsId == info.CorpsId;
    if (sameGuild && pushed && old->DayKey != info.DayKey)
        SetLastResult({});
    // The week has turned when its key changed, or when the points fell after OnReward noted the
    // handing out, say from 900 to 0 under the same key.
    if (sameGuild && (old->WeekKey != info.WeekKey || (_distributed && info.Points < old->Points))) {
        _distributed = false;
        // If answered, the result was set from this very message and must stay.
        if (!answered)
            SetLastResult({});
        Ev(Format("hafta döndü {0} → {1}", old->WeekKey, info.WeekKey));
        // Raised before Info is replaced, so listeners still see the old week there.
        WeekTurned.RaiseGuarded("ZelkTalvorCorps.WeekTurned");
    }

    Info = std::make_shared<TalvorCorpsInfo>(info);
    NoCorps = Failed = false;
    Avail = TalvorAvail::Enabled;
    Version++;
    SetClock(info.ServerNowUnix);
    Ev(Format("14940 sonuç {0} (istek {1}, arg {2}): veldran {3}, hafta {4} puan {5} kademe {6}, katkım {7}, tahta {8} (bugün "
              "{9}/{10}), yenile {11}",
              m.Para1, m.Para2, uint8_t(m.Para3), info.CorpsId, info.WeekKey, info.Points, TalvorTaskRules::Binary(info.Reached),
              info.MyContribution, info.Board.size(), info.MyTakenToday, info.PerMember, info.CanRefresh));

    // Finished slots are told only for a push within the same day, as there must be an earlier
    // board to compare with.
    if (!old || !pushed || old->DayKey != info.DayKey)
        return;
    for (const TalvorCorpsSlotInfo& slot : MySlots()) {
        const auto before = std::ranges::find(old->Board, slot.Slot, &TalvorCorpsSlotInfo::Slot);
        if (slot.State == TalvorCorpsSlotState::Done && before != old->Board.end() && before->Task == slot.Task
            && before->State == TalvorCorpsSlotState::Taken)
            TellReady(slot);
    }
}

// Takes a copy, because a listener may cause the board that holds the slot to be replaced.
void ZelkTalvorCorps::TellReady(TalvorCorpsSlotInfo slot)
{
    Ev(Format("veldran yuvası {0} (görev {1}) bitti → teslim edilebilir", slot.Slot, slot.Task));
    SlotReady.RaiseGuarded("ZelkTalvorCorps.SlotReady", slot);
}

void ZelkTalvorCorps::OnProgress(const SPackMessage& m)
{
    if (m.Data.size() < sizeof(uint32_t))
        return Ev("14941 kısa", /*warn*/ true);
    const uint32_t value = ArchiveReader(m.Data).U32();
    Ev(Format("14941 tür {0} a {1} b {2} değer {3}", m.Para1, m.Para2, m.Para3, value));
    if (!Info)
        return AskIfOn();

    switch (m.Para1) {
    case TalvorCorpsProgressKind::TierReached: OnTier(m.Para2, value); break;
    // Para2 has one bit for each reached tier, so 5 means tiers 1 and 3.
    case TalvorCorpsProgressKind::Goal:
        Info->Points = value;
        Info->Reached = uint8_t(m.Para2);
        Version++;
        break;
    case TalvorCorpsProgressKind::Slot: {
        // Para2 names the slot and Para3 its new state. A slot that is not on the board means the
        // board is out of date, so all of it is asked for.
        TalvorCorpsSlotInfo* const slot = Slot(m.Para2);
        if (!slot)
            return void(RequestInfo());
        slot->Progress = value;
        // Only a slot that was Taken until now is told as ready, so further progress on a finished
        // one stays quiet.
        const bool wasTaken = std::exchange(slot->State, uint8_t(m.Para3)) == TalvorCorpsSlotState::Taken;
        Version++;
        if (wasTaken && Rules::CanDeliver(slot, SelfRole()) == TalvorCorpsResult::Ok)
            TellReady(*slot);
        break;
    }
    default: return;
    }
    Raise();
}

void ZelkTalvorCorps::OnTier(uint16_t tier, uint32_t points)
{
    // Read before the bit is set below, or each tier would look known and never be announced.
    const bool known = Rules::Bit(Info->Reached, tier);
    // A Goal message may have brought a higher number already, so the points never go down here.
    Info->Points = std::max(Info->Points, points);
    // Tier 3 sets 1 << 2 = 4; a tier outside 1 to 8 has no bit in the byte.
    if (tier >= 1 && tier <= 8)
        Info->Reached |= uint8_t(1 << (tier - 1));
    Version++;
    if (known)
        return;
    RequestInfo();
    TierReached.RaiseGuarded("ZelkTalvorCorps.TierReached", uint8_t(tier), points);
}

void ZelkTalvorCorps::OnReward(const SPackMessage& m)
{
    const std::optional<TalvorReward> reward = TalvorReward::Parse(m.Data);
    // While a claim waits, such a reward is taken for its result and not for the week's handing
    // out.
    if (!reward || !reward->Source.starts_with("ct:") || (IsBusy() && _action.Op == TalvorCorpsOp::ClaimTier))
        return;
    Ev("14970 " + reward->Source + ": hafta sonu dağıtımı → yeni hafta soruldu");
    _distributed = true;
    AskIfOn();
}

}
