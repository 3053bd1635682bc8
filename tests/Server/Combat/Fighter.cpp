/*
 * Settles what a blow does to a fighter and tells those around. An attacker calls Misses first and
 * Hit only when that says false; Hit lowers the life through SetHp or hands over to Fall when too
 * little would be left. OnHit and OnDeath let the derived classes react once the life has changed.
 */
#include "Server/Combat/Fighter.h"

#include "Protocol/Game/World/CombatMessages.h"
#include "Protocol/Game/World/Nupl.h"
#include "Server/Combat/Fighting.h"
#include "Server/Core/GameWorld.h"
#include "Server/Core/Player.h"
#include "Server/Skills/States.h"
#include "Server/Travel/GatherBox.h"

namespace Server {

using namespace Zelk::Protocol::Game;

namespace {
// These values are sent as BeHitState.
enum : int8_t { Killed = -1, Missed = 0, Struck = 1, Lucky = 7 };    // how a blow ended

/// Nobody rests or gathers on under blows.
void Startle(Fighter& target)
{
    Player* const player = dynamic_cast<Player*>(&target);
    if (!player)
        return;
    Stances::StandUp(*player);
    GatherBox::Disturb(*player);
}
}

// Only the show of an attack: it turns the fighter and announces the blow, but takes no life.
void Fighter::Swing(Fighter& target, uint32_t skillId, uint32_t unit, int32_t erid)
{
    TurnTo(target.X, target.Z);
    World.ToAll(*this, CombatMessages::DoAttack(Crid, {.AttackerX = X,
                                                       .AttackerZ = Z,
                                                       .TargetX = target.X,
                                                       .TargetZ = target.Z,
                                                       .SkillId = skillId,
                                                       .SkillUnitId = unit,
                                                       .TargetCrid = target.Crid,
                                                       .Erid = erid}));
}

bool Fighter::Misses(Fighter& target)
{
    constexpr int32_t OneIn = 12;
    if (target.Dead)
        return false;
    // Rolled even when NextBlowMisses decides. The exchange uses that wish up, so it holds for one
    // blow; a dead target returns earlier and leaves it in place.
    const bool byChance = World.Dice.Range(0, OneIn) == 0;
    if (!std::exchange(NextBlowMisses, std::nullopt).value_or(byChance))
        return false;
    World.ToAll(target, CombatMessages::Damage(target.Crid, {.BeHitState = Missed, .AttackerCrid = Crid}));
    Startle(target);
    target.OnHit(*this);    // it is an attack all the same
    return true;
}

void Fighter::Hit(Fighter& target, float damage, bool lucky)
{
    if (target.Dead)
        return;
    damage *= target.Immortal ? 0 : States::DamageShare(*this, target);
    // With 30.5 life a blow of 30 would leave 0.5, so the target falls; a blow of 29 leaves 1.5
    // and it lives. Fall sends its own damage message, hence the return.
    if (target.Hp - damage < 1)    // below one is nothing
        return target.Fall(Crid, damage, *this);
    World.ToAll(target, CombatMessages::Damage(target.Crid,
                                               {.BeHitState = lucky ? Lucky : Struck, .AttackerCrid = Crid, .Value = -damage}));
    target.SetHp(target.Hp - damage);
    Startle(target);
    // Comes last, so that the target reacts with its new life already set.
    target.OnHit(*this);
}

void Fighter::Fall(uint32_t striker, float damage, Fighter& beatenBy)
{
    World.ToAll(*this, CombatMessages::Damage(Crid, {.BeHitState = Killed, .AttackerCrid = striker, .Value = -damage}));
    // OnDeath runs at the end, when life, Dead and the states already show a dead fighter. Dead
    // isn't tested here; Hit does that before.
    SetHp(0);
    Dead = true;
    Walking = false;
    States::Clear(*this);
    OnDeath(beatenBy);
}

void Fighter::SetHp(float hp)
{
    // Healing beyond the maximum is cut: 95 + 10 of 100 gives 100. Dead isn't touched, so raising
    // the life doesn't revive.
    Hp = std::clamp(hp, 0.0f, MaxHp());
    World.ToAll(*this, CombatMessages::UpdateObj({PropBlock{ActorId(), Crid, SceneId().Raw}.F32(Nupl::HP, Hp)}));
}

}
