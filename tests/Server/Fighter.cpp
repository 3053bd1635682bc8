/*
 * Carries out walking and blows for players and monsters alike, and tells those who can see them.
 * WalkTo sets a goal, Step moves towards it and StandAt ends the walk. Swing merely shows an
 * attack; Hit does the harm, passes it to SetHp and then calls either OnHit or OnDeath of the
 * target.
 */
#include "Server/Fighter.h"

#include "Protocol/Game/Core/GsMessages.h"
#include "Protocol/Game/World/CombatMessages.h"
#include "Protocol/Game/World/Nupl.h"
#include "Server/GameWorld.h"

#include <cmath>
#include <limits>

namespace Server {

using namespace Zelk::Protocol::Game;

float WorldObject::DistanceTo(float x, float z) const { return std::hypot(x - X, z - Z); }

float WorldObject::DistanceTo(const WorldObject& other) const
{
    return other.Scene == Scene ? DistanceTo(other.X, other.Z) : std::numeric_limits<float>::infinity();
}

void WorldObject::TurnTo(float x, float z)
{
    if (DistanceTo(x, z) > 0.01f)
        Dir = std::atan2(x - X, z - Z);
}

// ---- walking

void Fighter::WalkTo(float x, float z)
{
    TurnTo(x, z);
    DestX = x;
    DestZ = z;
    Walking = true;
    World.ToOthers(*this, GsMessages::Move(Crid, {.PosX = X, .PosZ = Z, .DestX = x, .DestZ = z}));
}

void Fighter::StandAt(float x, float z)
{
    X = DestX = x;
    Z = DestZ = z;
    Walking = false;
    World.ToOthers(*this, GsMessages::Idle(Crid, {.PosX = x, .PosZ = z}));
}

void Fighter::Step(float seconds)
{
    if (!Walking)
        return;
    const float way = DistanceTo(DestX, DestZ), step = Speed * seconds;
    // The last step lands exactly on the goal. With 0.3 left and a step of 0.5 the fighter stands
    // there and doesn't run past.
    if (way <= step)
        return StandAt(DestX, DestZ);
    X += (DestX - X) * step / way;
    Z += (DestZ - Z) * step / way;
}

// ---- fighting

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

void Fighter::Hit(Fighter& target, float damage)
{
    enum : int8_t { Killed = -1, Struck = 1 };
    // The dead take no more blows, so OnDeath isn't called twice for one death.
    if (target.Dead)
        return;
    if (target.Immortal)
        damage = 0;
    // With 10 points, a blow of 9.5 would leave 0.5 and therefore kills.
    const bool kills = target.Hp - damage < 1;    // below one is nothing
    // The damage goes out as a negative change of the points, and the state tells a killing blow
    // from a common one.
    World.ToAll(target, CombatMessages::Damage(target.Crid,
                                               {.BeHitState = kills ? Killed : Struck, .AttackerCrid = Crid, .Value = -damage}));
    target.SetHp(kills ? 0 : target.Hp - damage);
    if (!kills)
        return target.OnHit(*this);
    // Dead is set before OnDeath runs, so a blow struck from within it is already ignored.
    target.Dead = true;
    target.Walking = false;
    target.OnDeath(this);
}

void Fighter::SetHp(float hp)
{
    // The result stays between 0 and MaxHp, so healing may ask for more than fits.
    Hp = std::clamp(hp, 0.0f, MaxHp());
    World.ToAll(*this, CombatMessages::UpdateObj({PropBlock{ActorId(), Crid, SceneId().Raw}.F32(Nupl::HP, Hp)}));
}

}
