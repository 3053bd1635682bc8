/*
 * Plays the soldiers of a battle: Muster enlists them, CommandSoldiers gives each one an order per
 * call, and Dismiss sends them away. Company already in the world is taken first, and characters
 * made for this battle fill the remaining places. What a soldier waits for is kept with his player
 * in a Soldier, which Command reads and updates, so repeated calls carry on where the last one
 * stopped.
 */
#include "Protocol/Game/Season/TalvorMessages.h"
#include "Server/Contest/Contests.h"
#include "Server/Core/Company.h"
#include "Server/Season/LastStand.h"
#include "Server/Trade/Stalls.h"
#include "Server/Travel/GatherBox.h"

#include <list>

// Those whom nobody plays. They make for the flag, carry it home, and fight whoever of the other camp comes near.
namespace Server::LastStand {

using Contests::CampOf;
using namespace Zelk::Protocol::Game;

namespace {

constexpr int32_t Opponents = 3, Allies = 2;
constexpr float Notice = 9, ArmsLength = 2.5f;
constexpr int64_t StrikeEveryMs = 2000, ReviveAfterMs = 20'000, SetOutAfterMs = 16'000;
constexpr float StrikeShare = 0.06f;    // of the other's life
constexpr uint32_t StrikeUnit = 10;

struct Soldier {
    bool Is = false;
    int64_t RestsUntil = 0, RevivesAt = 0;
    float AsideX = 0, AsideZ = 0;    // so that they don't all stand on one spot
};

struct Recruits {
    // A list, because world.Enter is given a reference to the element, and adding more must not
    // move it.
    std::list<Character> All;    // made for this battle
};

void Enlist(Player& player, int32_t camp)
{
    GameWorld& world = player.World;
    // The first rest delays his setting out by 16 seconds, since Command does nothing before
    // RestsUntil.
    const Soldier soldier{true, world.Now + SetOutAfterMs, 0, world.Dice.Range(-5.0f, 5.0f), world.Dice.Range(-5.0f, 5.0f)};
    player.More.Get<Soldier>() = soldier;
    Contests::Visit(player, Scene, camp, SceneStart{Scene, CampAt(camp).X + soldier.AsideX, CampAt(camp).Z + soldier.AsideZ});
    player.LooksAround = true;    // he has no scene to load
}

void Revive(Player& player)
{
    player.Dead = false;
    player.SetHp(player.MaxHp());
}

void Head(Player& player, float x, float z)
{
    // Lets a walk go on while its destination is within 1 of the wanted place, so that calling
    // this again and again doesn't restart it. A target that moved by 0.5 changes nothing, one
    // that moved by 2 gives a new walk.
    if (player.DistanceTo(x, z) > 1 && (!player.Walking || std::hypot(player.DestX - x, player.DestZ - z) > 1))
        player.WalkTo(x, z);
}

void Fight(Player& player, Soldier& soldier, Player& enemy)
{
    if (player.DistanceTo(enemy) > ArmsLength)
        return Head(player, enemy.X, enemy.Z);
    if (player.Walking)
        player.StandAt(player.X, player.Z);
    // Command returns early until then, so he neither walks nor strikes for two seconds after a
    // blow.
    soldier.RestsUntil = player.World.Now + StrikeEveryMs;
    player.Swing(enemy, 0, StrikeUnit, -1);
    player.Hit(enemy, enemy.MaxHp() * StrikeShare);
}

void Command(Player& player, Soldier& soldier)
{
    GameWorld& world = player.World;
    const Flag& flag = FlagOf(world);
    const SceneStart camp = CampAt(CampOf(player)), rally = world.Rows.StartOf(Scene).value_or(camp);
    // RevivesAt 0 means that his death hasn't been noticed yet. The first call after it sets the
    // time, 20 seconds ahead, and a later one revives him and sets it back to 0 for the next
    // death.
    if (player.Dead && soldier.RevivesAt == 0) {
        soldier.RevivesAt = world.Now + ReviveAfterMs;
    } else if (player.Dead && world.Now >= soldier.RevivesAt) {
        soldier.RevivesAt = 0;
        Revive(player);
        player.GoTo(Scene, rally.X + soldier.AsideX, rally.Z + soldier.AsideZ);
        player.LooksAround = true;
    }
    if (player.Dead || world.Now < soldier.RestsUntil)
        return;
    // Comes before the search for enemies, so a carrier walks home past them without fighting.
    if (flag.Carrier == player.Crid)
        return Head(player, camp.X, camp.Z);

    Player* const enemy =
        world.Nearest<Player>(player, [&](const Player& other) { return !other.Dead && CampOf(other) != CampOf(player); });
    WorldObject* const box = world.Find(flag.Box);
    if (enemy && player.DistanceTo(*enemy) <= Notice)
        Fight(player, soldier, *enemy);
    else if (box && player.DistanceTo(*box) < GatherBox::Reach / 2)
        box->Touched(player);
    else if (box)
        Head(player, box->X + soldier.AsideX / 5, box->Z + soldier.AsideZ / 5);
    else if (flag.State == TalvorFlagState::Carried)
        Head(player, flag.X + soldier.AsideX, flag.Z + soldier.AsideZ);
    else
        Head(player, (CampAt(Red).X + CampAt(Blue).X) / 2 + soldier.AsideX,
             (CampAt(Red).Z + CampAt(Blue).Z) / 2 + soldier.AsideZ);
}

}

bool IsSoldier(Player& player) { return player.More.Get<Soldier>().Is; }

void Muster(Player& first)
{
    constexpr int32_t FirstRival = 40;
    GameWorld& world = first.World;
    // The camps are 1 and 2, so their sum less the own one is the other.
    const int32_t own = CampOf(first) == Blue ? Blue : Red, other = Red + Blue - own;
    int32_t enlisted = 0;
    for (Player* const player : world.Players())
        if (IsCompany(*player) && !Stalls::IsKeeping(*player) && enlisted < Opponents) {
            Enlist(*player, other);
            enlisted++;
        }
    // Carries on from the company's count: with one enlisted, numbers 1 and 2 join the other camp
    // and 3 and 4 the own, which makes three against two. Without any company nobody is made.
    for (; enlisted > 0 && enlisted < Opponents + Allies; enlisted++) {
        const Contests::Rival rival = Contests::RivalAt(FirstRival + enlisted);
        Character& recruit =
            world.More.Get<Recruits>().All.emplace_back(std::move(*world.NewCharacter(rival.Name, Profession(rival.Profession))));
        recruit.Level = first.Who.Level;
        Enlist(world.Enter(recruit, [](const SPackMessage&) {}), enlisted < Opponents ? other : own);
    }
}

void CommandSoldiers(GameWorld& world)
{
    for (Player* const player : world.Players())
        if (IsSoldier(*player))
            Command(*player, player->More.Get<Soldier>());
}

void Dismiss(GameWorld& world)
{
    for (Player* const player : world.Players()) {
        // Clearing the mark turns company back into ordinary players, who are revived and
        // returned; the made ones leave the world.
        if (!std::exchange(player->More.Get<Soldier>().Is, false))
            continue;
        if (!IsCompany(*player)) {
            world.Leave(*player);
            continue;
        }
        Revive(*player);
        Contests::Return(*player);
        player->LooksAround = true;
    }
    // Must follow the loop, as the players who leave there still refer to these characters.
    world.More.Get<Recruits>().All.clear();
}

}
