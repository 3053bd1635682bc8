/*
 * Fills a contest scene with server-driven players for two camps and steers them. Muster clears
 * the scene's earlier troop, enlists idle company and makes recruits for the places left, then
 * starts CommandTroop, which books its own next step until the scene holds nobody but soldiers or
 * the troop is replaced. Each step runs Command on every soldier, who revives, rests, walks or
 * fights. What is shared lies in two places: a Soldier record on each character, and the world's
 * Army, which owns the recruits and the orders by scene.
 */
#include "Server/Contest/Soldiers.h"

#include "Protocol/Game/World/PlayerObjectBuilder.h"
#include "Server/Contest/Contests.h"
#include "Server/Core/Company.h"
#include "Server/Guild/Teams.h"
#include "Server/Skills/States.h"
#include "Server/Trade/Stalls.h"

#include <list>

namespace Server {

using Contests::CampOf;
using Zelk::Base::Vec2;
using namespace Zelk::Protocol::Game;

namespace {

constexpr float CommandEvery = 0.5f, Notice = 9, ArmsLength = 2.5f;
constexpr int64_t StrikeEveryMs = 2000, ReviveAfterMs = 20'000, SetOutAfterMs = 16'000;
constexpr float StrikeShare = 0.06f;    // of the other's life
constexpr uint32_t StrikeUnit = 10;

struct Soldier {
    uint8_t Scene = 0;    // of his contest; 0: he is none
    std::optional<uint32_t> Guild = {};
    // Both are points on the world.Now clock. RestsUntil serves twice: for the wait before setting
    // out and for the pause after each blow.
    int64_t RestsUntil = 0, RevivesAt = 0;
    Vec2 Aside = {};    // so that they don't all stand on one spot
};

struct Troop {
    Soldiers::Orders Orders;
    int32_t Number = 0;                    // so that the steps of one that is dismissed end
    // A list, because its elements keep their address while others are added: world.Enter is
    // handed a reference to each one.
    std::list<Character> Recruits = {};    // made for this contest
};

struct Army {
    std::map<uint8_t, Troop> Troops;    // by scene
    int32_t Mustered = 0, Recruited = 0;
};

Soldier& SoldierOf(const Player& player) { return player.Who.More.Get<Soldier>(); }

void Enlist(Player& player, uint8_t scene, const Soldiers::Camp& camp)
{
    GameWorld& world = player.World;
    const Vec2 aside{world.Dice.Range(-5.0f, 5.0f), world.Dice.Range(-5.0f, 5.0f)};
    SoldierOf(player) = {scene, camp.Guild, world.Now + SetOutAfterMs, 0, aside};
    Contests::Visit(player, scene, camp.Number, SceneStart{scene, camp.At.X + aside.X, camp.At.Z + aside.Y});
    player.LooksAround = true;    // he has no scene to load
}

Player& Recruit(GameWorld& world, Troop& troop, int32_t level)
{
    constexpr int32_t firstRival = 40, rivals = 100;
    // Recruited runs on across all scenes: the first recruit takes rival 40, the hundredth 139,
    // and the next starts at 40 again.
    const Contests::Rival rival = Contests::RivalAt(firstRival + world.More.Get<Army>().Recruited++ % rivals);
    Character& recruit = troop.Recruits.emplace_back(std::move(*world.NewCharacter(rival.Name, Profession(rival.Profession))));
    recruit.Level = level;
    return world.Enter(recruit, [](const SPackMessage&) {});
}

void Head(Player& player, Vec2 to)
{
    // Orders come every half second, so a walk that already ends within 1 of the goal is left
    // alone instead of being started afresh.
    if (player.DistanceTo(to.X, to.Y) > 1 && (!player.Walking || std::hypot(player.DestX - to.X, player.DestZ - to.Y) > 1))
        player.WalkTo(to.X, to.Y);
}

void Fight(Player& player, Player& enemy)
{
    if (const float way = player.DistanceTo(enemy); way > ArmsLength) {
        // From 10 away the share is 1 - 2 / 10 = 0.8, which ends 2 from the enemy and so within
        // ArmsLength. The division is sound because way is above 2.5 here.
        const float share = 1 - (ArmsLength - 0.5f) / way;    // inside his figure nobody could be selected
        return player.WalkTo(player.X + (enemy.X - player.X) * share, player.Z + (enemy.Z - player.Z) * share);
    }
    if (player.Walking)
        player.StandAt(player.X, player.Z);
    SoldierOf(player).RestsUntil = player.World.Now + StrikeEveryMs;
    player.Swing(enemy, 0, StrikeUnit, -1);
    player.Hit(enemy, enemy.MaxHp() * StrikeShare);
}

Vec2 PlaceOf(const Soldiers::Camp& camp) { return {camp.At.X, camp.At.Z}; }

/// Not far from the fight, or he would hardly come back to it.
void Revive(Player& player, Vec2 camp, Vec2 middle)
{
    constexpr float farthest = 60;
    const Soldier& soldier = SoldierOf(player);
    const float away = (camp - middle).Length();
    // A camp 100 from the middle gives 60 / 100, so he returns 60 from it; one 30 away gives 1,
    // the camp itself. The lower bound of 1 avoids dividing by zero when both camps share a spot.
    const Vec2 place = middle + (camp - middle) * (std::min(away, farthest) / std::max(away, 1.0f)) + soldier.Aside;
    player.Dead = false;
    player.SetHp(player.MaxHp());
    player.GoTo(soldier.Scene, place.X, place.Y);
    player.LooksAround = true;
}

void Command(Player& player, const Soldiers::Orders& orders)
{
    GameWorld& world = player.World;
    const Soldier& soldier = SoldierOf(player);
    const auto& [first, second] = orders.Camps;
    const Vec2 middle = (PlaceOf(first) + PlaceOf(second)) / 2;
    if (player.Dead && world.Now >= soldier.RevivesAt)
        Revive(player, PlaceOf(CampOf(player) == first.Number ? first : second), middle);
    // Whoever has just been revived passes this and can act in the same step.
    if (player.Dead || world.Now < soldier.RestsUntil || States::Holds(player))
        return;
    Player* enemy = world.Nearest<Player>(
        player, [&](const Player& other) { return !other.Dead && CampOf(other) > 0 && CampOf(other) != CampOf(player); });
    // An enemy out of notice counts as none, also for GoalOf, which gets the pointer as a bool.
    if (enemy && player.DistanceTo(*enemy) > Notice)
        enemy = nullptr;
    const auto goal = orders.GoalOf ? orders.GoalOf(player, enemy)
                      : enemy       ? std::nullopt
                                    : std::optional<Soldiers::Goal>({middle});
    // A goal goes before an enemy, even one within reach. With neither, which only GoalOf can
    // bring about, he gets no new order.
    if (goal)
        Head(player, goal->At + soldier.Aside * goal->Apart);
    else if (enemy)
        Fight(player, *enemy);
}

void CommandTroop(GameWorld& world, uint8_t scene, int32_t number)
{
    const auto& troops = world.More.Get<Army>().Troops;
    const auto troop = troops.find(scene);
    // If scene 5 is mustered twice, as troops 1 and 2, the step still booked for 1 finds number 2
    // and ends. Otherwise two chains would command the same soldiers.
    if (troop == troops.end() || troop->second.Number != number)
        return;
    if (std::ranges::none_of(world.Players(), [=](Player* each) { return each->Scene == scene && !Soldiers::Is(*each); }))
        return Soldiers::Dismiss(world, scene);
    // The orders are read from the map entry throughout this loop, so nothing called from Command
    // may dismiss this scene's troop.
    for (Player* const soldier : Soldiers::In(world, scene))
        Command(*soldier, troop->second.Orders);
    world.After(CommandEvery, [=, &world] { CommandTroop(world, scene, number); });
}

void OnSoldierDied(Player& player)
{
    if (Soldiers::Is(player))
        SoldierOf(player).RevivesAt = player.World.Now + ReviveAfterMs;
}

void DescribeSoldier(const Player& player, PlayerSpawn& spawn)
{
    spawn.CorpsId = SoldierOf(player).Guild.value_or(spawn.CorpsId);
}

const Area soldiers("Soldiers", {.Describe = DescribeSoldier, .Died = OnSoldierDied});

}

bool Soldiers::Is(const Player& player) { return SoldierOf(player).Scene != 0; }

bool Soldiers::Exist(GameWorld& world)
{
    return std::ranges::any_of(world.Players(), [](Player* each) { return IsCompany(*each); });
}

std::vector<Player*> Soldiers::In(GameWorld& world, uint8_t scene)
{
    std::vector<Player*> all = world.Players();
    std::erase_if(all, [=](const Player* each) { return SoldierOf(*each).Scene != scene; });
    return all;
}

void Soldiers::Muster(Player& first, const Orders& orders)
{
    GameWorld& world = first.World;
    const uint8_t scene = first.Scene;
    Dismiss(world, scene);
    if (!Exist(world))
        return;
    Army& army = world.More.Get<Army>();
    Troop& troop = army.Troops[scene] = {orders, ++army.Mustered};
    std::vector<Player*> company = world.Players();
    // Soldiers of other scenes and keepers of stalls stay where they are. Those of this scene were
    // released by Dismiss above and can be chosen again.
    std::erase_if(company, [](Player* each) { return !IsCompany(*each) || Is(*each) || Stalls::IsKeeping(*each); });
    const std::vector<Player*> team = Teams::Of(first);
    for (const Soldiers::Camp& camp : orders.Camps)
        for (int32_t i = 0; i < camp.Soldiers; i++) {
            // The first player must already have his camp. A camp of 5 with two of his team among
            // the company gets those two and three recruits of his level; team members left over
            // never fill the other camp.
            const bool isOwn = camp.Number == CampOf(first);    // his team stands by him, and the others against him
            const auto known =
                std::ranges::find_if(company, [&](Player* each) { return isOwn == (std::ranges::count(team, each) > 0); });
            if (known == company.end()) {
                Enlist(Recruit(world, troop, first.Who.Level), scene, camp);
            } else {
                Enlist(**known, scene, camp);
                company.erase(known);
            }
        }
    CommandTroop(world, scene, troop.Number);
}

void Soldiers::Dismiss(GameWorld& world, uint8_t scene)
{
    for (Player* const player : In(world, scene)) {
        SoldierOf(*player) = {};
        if (!IsCompany(*player)) {
            world.Leave(*player);
            continue;
        }
        player->Dead = false;
        player->SetHp(player->MaxHp());
        Contests::Return(*player);
        player->LooksAround = true;
    }
    // Has to come last: it destroys the recruits' characters, which must have left the world by
    // then.
    world.More.Get<Army>().Troops.erase(scene);
}

}
