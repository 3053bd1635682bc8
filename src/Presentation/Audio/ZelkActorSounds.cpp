/*
 * Units are heard for two reasons: OnNet turns damage, attacks and used items into hurt, death and
 * attack sounds, while Update counts down idle timers and takes running avatars through their
 * footstep cycles. Both ways look up the unit's actor in ZelkActorSoundLib and end in Play, which
 * hands the box to ZelkAudio. Update also finds the client and subscribes OnNet to it. Timers and
 * steps are kept per unit and cleared on entering a room.
 */
#include "Presentation/Audio/ZelkActorSounds.h"

#include "Engine/Core/SceneSearch.h"
#include "Engine/Core/Time.h"
#include "Features/Travel/ZelkK7Logic.h"
#include "Features/Travel/ZelkRide.h"
#include "Game/Client/UnitInView.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkClassCatalog.h"
#include "Game/Units/ZelkNpc.h"
#include "Net/NetEvent.h"
#include "Presentation/Audio/ZelkActorSoundLib.h"
#include "Presentation/Audio/ZelkAudio.h"

#include <cmath>

namespace Zelk::Audio {

using Engine::Ref;
using Game::ZelkAvatar;
using Game::ZelkClassCatalog;
using Game::ZelkRide;
namespace Time = Engine::Time;

namespace {

constexpr int32_t Killed = -1;    // a state of who is hit
// Rolls run from 0 to 100, as the upper bound is left out: 76 to 100 shout, 25 of 101 values, and
// 91 to 100 neigh, 10 of 101.
constexpr int32_t RollValues = 101, LeastShoutRoll = 76, LeastNeighRoll = 91;
constexpr size_t MostIdleTimers = 4096;

uint32_t ActorOf(const ZelkAvatar& avatar)
{
    const ZelkClassCatalog::Entry* entry = ZelkClassCatalog::Get(avatar.profession);
    return uint32_t(entry ? std::max(entry->artModelId, -1) : -1);
}

/// Nobody is heard in the first frame that he is seen in, but a little later.
void Prepare(const ZelkActorSound& sounds)
{
    for (const int32_t box : {sounds.Die, sounds.BeHit, sounds.Attack, sounds.Idle, sounds.Shoes})
        ZelkSoundLib::Prepare(box);
}

bool Rides(uint32_t crid) { return ZelkRide::Instance && ZelkRide::Instance->RideStateOf(crid) != 0; }

}

bool ZelkActorSounds::Play(const Vec3& pos, int32_t box, std::string_view what, uint32_t actor)
{
    const Ref<ZelkAudio>& audio = ZelkAudio::Instance;
    if (box < 0 || !audio)
        return false;
    // Only a refusal by ZelkAudio counts as skipped, such as a unit too far off; a box below 0
    // does not.
    if (!audio->PlayInScene(pos, box, false, false)) {
        Skipped++;
        return false;
    }
    audio->Trace(Base::Format("aktör sesi ({0}): aktör {1}, kutu {2}", what, actor, box));
    return true;
}

bool ZelkActorSounds::Resolve(uint32_t crid, uint32_t& actor, Vec3& pos, bool& player) const
{
    if (!_client)
        return false;
    const auto unit = Game::UnitInView::Find(*_client, crid);
    player = bool(unit.Avatar);
    if (!unit.Node())
        return false;
    actor = player ? ActorOf(*unit.Avatar) : unit.Npc->artModelId;
    pos = unit.Node()->WorldPosition();
    return true;
}

int32_t ZelkActorSounds::MountKind(uint32_t crid)
{
    const int32_t whip = Rides(crid) ? int32_t(ZelkRide::Instance->RideWhipOf(crid)) : -1;
    // A warhorse is kind 0, so being on foot must give -1 and not 0.
    if (whip == -1)
        return -1;
    const auto mount = Game::ZelkK7Logic::Ride(whip);
    return mount ? mount->kind : -1;
}

// ---- what the server tells

void ZelkActorSounds::OnNet(const Net::NetEvent& e)
{
    // One's own avatar shouts when it uses an item, everybody else on the attack event.
    const auto isSelf = [&](uint32_t crid) { return _client && _client->Self && _client->Self->crid == crid; };
    if (const auto* damage = e.As<Net::DamageEvent>()) {
        OnDamage(*damage);
    } else if (const auto* attack = e.As<Net::AttackEvent>(); attack && !isSelf(attack->Crid)) {
        Shout(attack->Crid);
    } else if (const auto* use = e.As<Net::UseErItemEvent>(); use && isSelf(use->Crid)) {
        Shout(use->Crid);
    } else if (e.As<Net::EnterRoomEvent>()) {
        _idleTimer.Clear();
        _steps.Clear();
    }
}

void ZelkActorSounds::OnDamage(const Net::DamageEvent& damage)
{
    uint32_t actor;
    Vec3 pos;
    bool player;
    const ZelkActorSound* sounds = Resolve(damage.TargetCrid, actor, pos, player) ? ZelkActorSoundLib::Find(actor) : nullptr;
    if (!sounds)
        return;
    const int32_t type = damage.Info.DamageType;
    const bool onWarhorse = player && MountKind(damage.TargetCrid) == RideKindWarhorse;
    // Toxin makes no hurt sound, and the mount can neigh only where the rider's hurt sound was
    // played.
    if (type != DamageTypeToxin && Play(pos, sounds->BeHit, "vuruluş", actor)) {
        BeHitSounds++;
        LastBeHitActor = actor;
        if (onWarhorse && Dice.Range(0, RollValues) >= LeastNeighRoll)
            MountHurtSounds += Play(pos, MountHurtBox, "binek darbe", actor);
    }
    if (damage.Info.BeHitState != Killed)
        return;
    // Magic and toxin kill players without a cry, but not npcs. A warhorse is heard dying either
    // way.
    const bool diesSilently = player && (type == DamageTypeMagic || type == DamageTypeToxin);
    if (!diesSilently && Play(pos, sounds->Die, "ölüm", actor)) {
        DieSounds++;
        LastDieActor = actor;
    }
    if (onWarhorse)
        MountDeathSounds += Play(pos, MountDeathBox, "binek ölüm", actor);
}

void ZelkActorSounds::Shout(uint32_t crid)
{
    uint32_t actor;
    Vec3 pos;
    bool player;
    const ZelkActorSound* sounds = Resolve(crid, actor, pos, player) ? ZelkActorSoundLib::Find(actor) : nullptr;
    if (!sounds || sounds->Attack < 0)
        return;
    AttackRolls++;
    if (Dice.Range(0, RollValues) >= LeastShoutRoll && Play(pos, sounds->Attack, "saldırı naraşı", actor)) {
        AttackShouts++;
        LastAttackActor = actor;
    }
}

// ---- every frame

void ZelkActorSounds::Update()
{
    if (!_client && Time::Unscaled() >= _clientCheck) {
        _clientCheck = Time::Unscaled() + 1;
        if ((_client = Engine::FindAny<Game::ZelkGameClient>()))
            _client->NetEventSeen.Subscribe<&ZelkActorSounds::OnNet>(this);
    }
    if (!_client || _client->Phase != Net::NetPhase::InWorld || !_client->MapLoaded)
        return;

    // Npcs and other avatars are ticked only when they have their turn, with the seconds that
    // _turns names; one's own avatar is ticked every frame.
    _turns.Next(_client->Npcs.Count() + _client->Others.Count());
    for (const auto& [crid, node] : _client->Npcs)
        if (const Ref<Game::ZelkNpc> npc = node && _turns.Has(crid) ? node->Find<Game::ZelkNpc>() : nullptr; npc && !npc->dead)
            if (const ZelkActorSound* sounds = ZelkActorSoundLib::Find(npc->artModelId))
                TickIdle(crid, *sounds, *node, _turns.Seconds());
    const Ref<ZelkAvatar>& self = _client->Self;
    if (self)
        TickAvatar(*self, Time::Delta());
    for (const auto& [crid, other] : _client->Others)
        if (other && _turns.Has(crid))
            TickAvatar(*other, _turns.Seconds());

    if (_idleTimer.Count() > MostIdleTimers)
        _idleTimer.Clear();
    // Everybody in view needs at most one entry, and so does one's own avatar: with 3 others, a
    // fifth entry is one too many.
    if (_steps.Count() > _client->Others.Count() + 1)    // somebody has left
        _steps.RemoveIf(
            [&](const auto& each) { return !_client->Others.Has(each.first) && !(self && self->crid == each.first); });
}

// The first wait is 10 to 50 seconds, later ones 0.5 to 10. The timer is set again even where
// nothing could be played, so a unit out of earshot does not try at every tick.
void ZelkActorSounds::TickIdle(uint32_t crid, const ZelkActorSound& sounds, const Engine::Node& unit, float seconds)
{
    float* left = _idleTimer.Find(crid);
    if (!left) {
        left = &(_idleTimer[crid] = Dice.Range(IdleFirstMin, IdleFirstMax));
        Prepare(sounds);
    }
    if (sounds.Idle < 0 || (*left -= seconds) > 0)
        return;
    *left = Dice.Range(IdleTimeOff, IdleFirstMin);
    if (Play(unit.WorldPosition(), sounds.Idle, "bekleme", sounds.ActorId)) {
        IdleSounds++;
        LastIdleActor = sounds.ActorId;
    }
}

void ZelkActorSounds::TickAvatar(const ZelkAvatar& avatar, float seconds)
{
    const ZelkActorSound* sounds = avatar.Dead() ? nullptr : ZelkActorSoundLib::Find(ActorOf(avatar));
    if (!sounds)
        return;
    TickIdle(avatar.crid, *sounds, avatar.MyNode(), seconds);
    Step& step = _steps[avatar.crid];
    // Others make steps on their mounts, too.
    const bool rides = _client->Self.Get() == &avatar && ZelkRide::Instance && ZelkRide::Instance->IsRiding();
    const bool runs = avatar.Moving() && !avatar.walkMode && !rides;
    const std::string* figure = runs && sounds->Shoes >= 0 ? ZelkClassCatalog::FigureOf(avatar.profession) : nullptr;
    // The cycle is looked up only when the figure changes, compared by address. Standing, walking
    // or riding gives null, which ends the cycle and sets the phase back to 0.
    if (std::exchange(step.Figure, figure) != figure)
        step.Cycle = figure ? ZelkActorSoundLib::RunCycle(*figure) : nullptr;
    const ZelkFootstepCycle* const cycle = step.Cycle;
    if (!cycle) {
        step.Phase = 0;
        return;
    }

    const float to = step.Phase + seconds;
    for (const float footfall : cycle->Times) {
        if (!Crosses(*cycle, footfall, step.Phase, to) || (step.Last >= 0 && Time::Now() - step.Last < FootstepMinInterval))
            continue;
        // The time is kept even where Play fails. Footfalls less than 0.1 seconds after it are
        // passed over.
        step.Last = Time::Now();
        if (Play(avatar.MyNode().WorldPosition(), sounds->Shoes, "ayak", sounds->ActorId)) {
            FootstepSounds++;
            LastFootstepActor = sounds->ActorId;
        }
    }
    // In a cycle of 0.8 seconds, a phase of 0.7 and a step of 0.15 leave 0.05 for the next call.
    step.Phase = std::fmod(to, cycle->Duration);
}

// The span leaves out its start, so a footfall on the border of two calls is not heard twice; one
// at 0 needs its own case, or the start of a run would miss it. The last case looks into the next
// round: with a duration of 0.8, a footfall at 0.05 also lies at 0.85 and is crossed on the way
// from 0.75 to 0.9.
bool ZelkActorSounds::Crosses(const ZelkFootstepCycle& cycle, float footfall, float from, float to)
{
    const auto within = [&](float time) { return from < time && time <= to; };
    return within(footfall) || (footfall == 0 && from == 0) || within(footfall + cycle.Duration);
}

}
