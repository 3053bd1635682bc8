/*
 * Keeps a snapshot of the last stand's state from server messages while the player is in the
 * battle scene. Entering the scene plans a probe, Tick sends it, and the answer goes through
 * OnState to Apply, which replaces the snapshot. Flag messages go through OnFlag to ApplyFlag,
 * which changes a copy of it. StateVersion rises with each replacement or drop, and names seen on
 * the field are kept so that players out of view can still be named.
 */
#include "Features/Season/ZelkTalvorBattle.h"

#include "Base/EnumName.h"
#include "Features/Combat/ZelkBattleScenes.h"
#include "Features/Season/ZelkTalvorEvents.h"
#include "Game/Modules/Requests.h"

namespace Zelk::Talvor {

using namespace Protocol::Game;
using namespace TalvorCmd;
using Base::Format;

namespace {

int64_t TimeOfEvents()
{
    // Falls back to this machine's UTC clock until the module of events knows the server's time.
    const ZelkTalvorEvents* const events = ZelkTalvorEvents::Get();
    return events && events->ServerNow() > 0 ? events->ServerNow() : Base::DateTime::UtcNow().UnixSeconds();
}

int64_t EndOfRunningBattle()
{
    // Goes by the times alone: the start is included, the end is not, and 0 means that no battle
    // is running.
    if (const ZelkTalvorEvents* const events = ZelkTalvorEvents::Get(); events && events->Info)
        for (const TalvorActivityInfo& each : events->Info->Activities)
            if (each.Kind == TalvorActivityKind::Battlefield && each.StartUnix <= events->ServerNow()
                && events->ServerNow() < each.EndUnix)
                return each.EndUnix;    // its state may be older than its start
    return 0;
}

void MoveFlag(LastStandState& s, const FlagEvent& e)
{
    using enum FlagEventKind;
    if (e.Kind < Spawned || e.Kind > Removed)
        return;
    // Indexed by the event's kind, so the entries must follow the order of FlagEventKind; the
    // range check above keeps the index inside the table.
    constexpr FlagState after[] = {FlagState::None,      FlagState::Center, FlagState::Carried, FlagState::Dropped,
                                   FlagState::Delivered, FlagState::Center, FlagState::Gone};
    const bool byCamp = e.Kind == Picked || e.Kind == Delivered;
    s.Flag = after[size_t(e.Kind)];
    // Only Picked leaves a carrier id. A delivery clears the id but keeps the name and camp of
    // whoever delivered.
    s.Carrier = e.Kind == Picked ? e.Crid : 0;
    s.CarrierName = byCamp ? e.Name : "";
    if (byCamp)
        s.CarrierCamp = e.Camp;
    // Delivered and Removed leave the flag's last position as it was.
    if (e.Kind != Delivered && e.Kind != Removed) {
        s.Fx = e.X;
        s.Fz = e.Z;
    }
    if (e.Kind == Dropped || e.Kind == Delivered)
        s.FlagTimeUnix = e.TimeUnix;
    // Points for a camp other than Red or Blue change neither score.
    if (e.Kind == Delivered && (e.Camp == LastStandCamp::Red || e.Camp == LastStandCamp::Blue))
        (e.Camp == LastStandCamp::Red ? s.ScoreRed : s.ScoreBlue) += e.Points;
}

}

ZelkTalvorBattle::ZelkTalvorBattle(Systems::ZelkLink& link)
    : TalvorModuleOf(link, ZELK_CTOS_BATTLE), NowSource(&TimeOfEvents), SessionEnd(&EndOfRunningBattle)
{}

bool ZelkTalvorBattle::InBattleScene() const { return Scene() >= 0 && Scene() == Game::ZelkBattleScenes::ABattleScene(); }

// Tries the player himself, then those in view now, then those remembered from earlier in the
// battle.
std::string ZelkTalvorBattle::NameOf(uint32_t crid) const
{
    if (crid == Link.SelfCrid)
        return Link.SelfName();
    if (const auto player = Link.Players.Find(crid); player && *player)
        return (*player)->PlayerName;
    return _names.contains(crid) ? _names.at(crid) : "";
}

/// Whoever was seen on the field is known by name when he carries the flag elsewhere.
void ZelkTalvorBattle::LearnNames()
{
    for (const auto& [crid, player] : Link.Players)
        if (player)
            _names[crid] = player->PlayerName;
}

void ZelkTalvorBattle::RequestState()
{
    _req = {NextId(), Clock()};
    // Only an unknown server moves to Probing; asking again later leaves an availability already
    // settled as it is.
    if (Avail == TalvorAvail::Unknown)
        Avail = TalvorAvail::Probing;
    Link.Raw(ZELK_CTOS_BATTLE, TalvorBattleOp::State, _req.Id, 0, {}, "talvor: savaş alanı durumu (19911)");
    Raise();
}

void ZelkTalvorBattle::OnEnteredWorld()
{
    // The state survives entering the world again only when the scene is the battle scene it was
    // received in.
    if (State && (!InBattleScene() || Scene() != _stateScene))
        DropState();
    if (!State) {
        FlagSeen = false;
        PhaseCount = LastStandAdapter::DefaultPhaseCount;
    }
    if (InBattleScene() && Avail != TalvorAvail::Disabled)
        PlanProbe(ProbeDelay);
}

void ZelkTalvorBattle::OnLeftWorld()
{
    _req = {};
    PhaseCount = LastStandAdapter::DefaultPhaseCount;
    ForgetServer();
    DropState();
}

void ZelkTalvorBattle::DropState()
{
    State.reset();
    _names.clear();
    StateVersion++;
    Raise();
}

void ZelkTalvorBattle::Tick(double)
{
    if (_probeAt >= 0 && Clock() >= _probeAt) {
        _probeAt = -1;
        // Checked when the probe falls due, not when it was planned, since the player may have
        // left the scene in between. The plan is used up either way.
        if (AutoProbe && Link.InWorld && InBattleScene())
            RequestState();
    }
    if (TimedOut(_req)) {
        if (Avail == TalvorAvail::Probing)
            Ev("14920 cevapsız → Son Çatışma bu sunucuda kapalı sayıldı (orijinal savaş alanı)");
        ProbeFailed();
        Raise();
    }
    // Catches a change of scene that reaches this module without OnEnteredWorld or OnLeftWorld.
    if (State && !InBattleScene())
        DropState();
}

void ZelkTalvorBattle::OnMessage(const SPackMessage& m)
{
    if (m.Cmd == ZELK_STOC_BATTLE_STATE)
        OnState(m);
    else if (m.Cmd == ZELK_STOC_FLAG)
        OnFlag(m);
}

void ZelkTalvorBattle::OnBroken(const SPackMessage& m)
{
    // A broken message fails the probe only if it is the state answer being waited for; other
    // broken messages are ignored.
    if (m.Cmd != ZELK_STOC_BATTLE_STATE || !_req.AnsweredBy(m))
        return;
    ProbeFailed();
    Raise();
}

void ZelkTalvorBattle::OnState(const SPackMessage& m)
{
    const std::optional<TalvorBattleState> sent = TalvorMessages::ParseBattleState(m);
    if (!sent)
        return Ev(Format("14920 boy {0} ≠ 55 → yutuldu", m.Data.size()), /*warn*/ true);
    // Comes before the scene check, so that an answer ignored for its scene does not leave the
    // request waiting.
    _req.AnsweredBy(m);
    // Must precede the conversion below, which looks up names through NameOf.
    LearnNames();
    if (!InBattleScene())
        return Ev("14920 sahne 57 dışında → yok sayıldı");
    // A final phase of 6 means 5 counted phases, and this sets the count even if it was higher.
    // Before the final, the count only grows: 5 becomes 7 when phase 7 arrives.
    if (sent->Phase != LastStandPhase::Over)    // which is no number to count by
        PhaseCount = LastStandAdapter::IsFinal(*sent) ? std::max(1, sent->Phase - 1) : std::max<int32_t>(PhaseCount, sent->Phase);
    const auto state =
        LastStandAdapter::From(*sent, NowSource(), PhaseCount, [this](uint32_t crid) { return NameOf(crid); }).Clone();
    // Filled in before Apply publishes the state as const.
    state->BattleEndUnix = SessionEnd ? SessionEnd() : 0;
    Apply(state);
}

void ZelkTalvorBattle::Apply(std::shared_ptr<const LastStandState> s)
{
    if (!s)
        return;
    Avail = TalvorAvail::Enabled;
    // Once set it stays set for the visit, even if later states show no flag.
    FlagSeen |= s->Flag != FlagState::None;
    SetClock(s->ServerNowUnix >= 1 ? s->ServerNowUnix : NowSource());
    const std::shared_ptr<const LastStandState> old = std::exchange(State, s);
    StateVersion++;
    // OnEnteredWorld compares this with the new scene to decide whether the state still holds.
    _stateScene = Scene();
    if (!old) {
        Ev(Format("14920: evre {0}/{1}, alan ({2:0},{3:0}) r {4:0} → {5:0}, bayrak {6}", s->Phase, s->PhaseCount, s->Cx, s->Cz,
                  s->R, s->Nr, Base::EnumName(s->Flag)));
    } else if (old->Phase != s->Phase) {
        Ev(Format("14920 evre {0} → {1}", old->Phase, s->Phase));
        // Raised only when an earlier state existed; the first state after a drop is no change of
        // phase. State is already the new one when handlers run.
        PhaseChanged.RaiseGuarded("ZelkTalvorBattle.PhaseChanged", old->Phase, s->Phase);
    }
    Raise();
}

void ZelkTalvorBattle::OnFlag(const SPackMessage& m)
{
    LearnNames();
    const std::optional<FlagEvent> event = LastStandAdapter::Flag(m, [this](uint32_t crid) { return NameOf(crid); });
    if (!event)
        Ev(Format("14921 tür {0} / boy {1} → yutuldu", m.Para1, m.Data.size()));
    else if (InBattleScene())
        ApplyFlag(*event);
}

void ZelkTalvorBattle::ApplyFlag(const FlagEvent& e)
{
    FlagSeen = true;
    // A flag message proves that the server has the feature. If it comes before any state and none
    // is being asked for, the state is requested now.
    if (std::exchange(Avail, TalvorAvail::Enabled) != TalvorAvail::Enabled && !State && !_req)
        RequestState();
    if (State) {
        // Changes a copy, so whoever still holds the old pointer keeps an unchanged snapshot.
        const std::shared_ptr<LastStandState> next = State->Clone();
        MoveFlag(*next, e);
        State = next;
        StateVersion++;
    }
    // Done even without a state, and before the event is raised, so handlers find this notice in
    // the list.
    Systems::Remember(Notices, e);
    Ev(Format("14921 {0}: {1} kamp {2} ({3:0},{4:0}) {5} puan", Base::EnumName(e.Kind), e.Name, e.Camp, e.X, e.Z, e.Points));
    Flag.RaiseGuarded("ZelkTalvorBattle.Flag", e);
    Raise();
}

}
