/*
 * Sets monsters out at the world's spots and has each roam, chase, strike and die by itself. Tick
 * chooses between Fight and the pair Roam and LookForPrey by the enemy's id, which OnHit and
 * LookForPrey set and Tick clears. The id is looked up anew in each Tick, so the enemy may leave
 * the world at any moment. Fight and Roam share _nextMove as the time of the next step.
 */
#include "Server/Combat/Monster.h"

#include "Protocol/Game/World/NpcObjectBuilder.h"
#include "Protocol/Game/World/TaskMessages.h"
#include "Server/Combat/Fighting.h"
#include "Server/Core/Area.h"
#include "Server/Core/Npc.h"
#include "Server/Skills/States.h"

namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

constexpr float WalkSpeed = 2, RunSpeed = 5;
constexpr float RoamRange = 4, ChaseRange = 25, AttackRange = 2;
constexpr int64_t LeastRestMs = 4000, MostRestMs = 10'000, AttackEveryMs = 2000, FollowEveryMs = 500, LookEveryMs = 500;
constexpr float SightRange = 6;
constexpr float BodyStays = 5, ReturnsAfter = 12;    // seconds
constexpr uint32_t AttackUnit = 10;
constexpr uint32_t Warden = 20049, FireDancer = 12021, Shout = 50030370;

void Settle(GameWorld& world)
{
    constexpr int Pack = 3;
    for (const Spot& spot : world.Rows.Spots)
        if (const Kind* const kind = world.Rows.FindKind(spot.ExcelId); kind && kind->Fights)
            for (int i = 0; i < Pack; i++) {
                // The first stands on the spot itself, the second at X + 2.7 and Z - 1.8. A place
                // that can't be walked to from the spot stays empty, so a pack may be smaller.
                const float x = spot.X + 2.7f * float(i), z = spot.Z - 1.8f * float(i);
                if (world.Rows.CanWalk(spot.Scene, spot.X, spot.Z, x, z))
                    world.Add<Monster>(spot.Scene, x, z, *kind);
            }
}

const Area monsters("Monsters", {.Begin = Settle});

}

Monster::Monster(GameWorld& world, uint32_t crid, uint8_t scene, float x, float z, const Kind& what, bool returns)
    : Fighter(world, crid, scene, x, z), What(what), _homeX(x), _homeZ(z), _returns(returns)
{
    Hp = MaxHp();
    Dir = South;
}

SPackMessage Monster::Appear() const
{
    return NpcObjectBuilder::BuildCreateObj({.Crid = Crid,
                                             .ExcelId = What.ExcelId,
                                             .ActorId = What.ActorId,
                                             .Kind = NpcKind::Monster,
                                             .Scene = SceneId(),
                                             .X = X,
                                             .Z = Z,
                                             .Dir = Dir,
                                             .GameSide = What.Side,
                                             .Scaling = What.Scale,
                                             .MoveMode = 1,
                                             .RunSpeed = RunSpeed,
                                             .WalkSpeed = WalkSpeed,
                                             .Hp = Hp});
}

void Monster::Tick(float seconds)
{
    if (Dead || States::Holds(*this))
        return;
    Step(seconds);
    Fighter* const enemy = World.Find<Fighter>(_enemy);
    // The second distance is a leash: even an enemy 3 away is given up once the monster stands 25
    // or more from home.
    if (enemy && !enemy->Dead && DistanceTo(*enemy) < ChaseRange && DistanceTo(_homeX, _homeZ) < ChaseRange)
        return Fight(*enemy);
    _enemy = 0;
    Roam();
    LookForPrey();
}

void Monster::OnHit(Fighter& by)
{
    // Without this return each blow of the same enemy would clear the wait between steps and
    // repeat the shout. A blow from somebody else turns the monster on him.
    if (std::exchange(_enemy, by.Crid) == by.Crid)
        return;
    _nextMove = World.Now;    // its rest is over
    if (What.ExcelId == Warden || What.ExcelId == FireDancer)
        World.ToAll(*this, TaskMessages::NpcSay(Crid, Shout));
}

void Monster::Fight(Fighter& enemy)
{
    Speed = RunSpeed;
    if (DistanceTo(enemy) > AttackRange) {
        if (!What.Stands && World.Now >= _nextMove) {
            _nextMove = World.Now + FollowEveryMs;
            // It stops 1.5 short of the enemy, inside AttackRange: from 10 away the share is 0.85,
            // so it walks 8.5. The distance is above 2 here, so the division can't fail.
            const float share = 1 - (AttackRange - 0.5f) / DistanceTo(enemy);
            WalkTo(X + (enemy.X - X) * share, Z + (enemy.Z - Z) * share);
        }
        return;
    }
    if (World.Now < _nextAttack)
        return;
    // Set before the check for reading, so a reader puts the blow off by a full two seconds.
    _nextAttack = World.Now + AttackEveryMs;
    if (Player* const player = dynamic_cast<Player*>(&enemy); player && Talks::IsReading(*player))
        return;    // he couldn't help himself: his potions rest while he reads
    Swing(enemy, 0, AttackUnit, -1);
    if (!Misses(enemy))
        Hit(enemy, 4 + 2 * float(What.Level));
}

/// Some wait for nobody's blow.
void Monster::LookForPrey()
{
    if (!What.AttacksFirst || World.Now < _nextLook)
        return;
    _nextLook = World.Now + LookEveryMs;
    const Player* const prey = World.Nearest<Player>(*this, [](const Player& player) {
        return player.LooksAround && !player.Dead && !player.Flies && !Killing::IsSafe(player);
    });
    if (prey && DistanceTo(*prey) < SightRange)
        _enemy = prey->Crid;
}

void Monster::Roam()
{
    if (What.Stands || Walking || World.Now < _nextMove)
        return;
    const bool first = _nextMove == 0;    // they don't all set out together
    _nextMove = World.Now + World.Dice.Range(int32_t(LeastRestMs), int32_t(MostRestMs));
    Speed = WalkSpeed;
    // Around home and not around where it stands, so its walks don't drift away and lead it back
    // after a chase. If the way is barred, it rests again before it tries another place.
    const float x = _homeX + World.Dice.Range(-RoamRange, RoamRange), z = _homeZ + World.Dice.Range(-RoamRange, RoamRange);
    if (!first && World.Rows.CanWalk(Scene, X, Z, x, z))
        WalkTo(x, z);
}

void Monster::OnDeath(Fighter& by)
{
    for (const auto& [_, area] : Area::All())
        if (area.Killed)
            area.Killed(*this, by);
    World.After(BodyStays, [&world = World, crid = Crid] {
        if (Monster* const body = world.Find<Monster>(crid))
            world.Remove(*body);
    });
    // The timer holds copies and not this monster, whose body is removed seven seconds earlier.
    // The new one stands at home, not where this one fell, and returns in its turn by the
    // constructor's default.
    if (_returns)
        World.After(ReturnsAfter, [&world = World, scene = Scene, x = _homeX, z = _homeZ, what = What] {
            world.Add<Monster>(scene, x, z, what);
        });
}

}
