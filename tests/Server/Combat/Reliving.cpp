/*
 * Carries a player from death back to life. OnDied numbers the death and sets timers for it; a
 * timer, the player's own request or an accepted offer of help then leads to Relive, and whichever
 * comes first counts. Death holds the number that makes old timers void and whether help was
 * offered. Company players come back by themselves after a while, while soldiers get no timer
 * here.
 */
#include "Base/Bytes.h"
#include "GameData/Maps/GameMap.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/GsMessages.h"
#include "Protocol/Game/World/CombatMessages.h"
#include "Server/Combat/Fighting.h"
#include "Server/Contest/Contests.h"
#include "Server/Contest/Soldiers.h"
#include "Server/Core/Area.h"
#include "Server/Core/Company.h"
#include "Server/Items/Bag.h"
#include "Server/Items/Points.h"
#include "Server/Season/LastStand.h"
#include "Server/Skills/States.h"
#include "Server/Trade/Privileges.h"

/// The dead come back: at the nearest revival point, in the city, or where they fell.
namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

enum : uint16_t { AtSpot = 1, InCity = 2, OnTheSpot = 3 };

struct Death {
    int32_t Count = 0;
    bool WasOffered = false;
};

/// On a battlefield in one's own camp, not among the enemies.
SceneStart ReliveAt(const Player& player)
{
    // From the most particular place to the most general: the camp's shelter, the contest's
    // entrance, the map's nearest point, the scene's start, and at last the first start in the
    // table.
    const Catalog& rows = player.World.Rows;
    if (player.Scene == LastStand::Scene && Contests::CampOf(player) > 0)
        return LastStand::ShelterOf(player.World, Contests::CampOf(player));
    if (const auto entrance = Contests::EntranceOf(player))
        return *entrance;
    if (const auto* const map = rows.MapOf(player.Scene); map && !map->Territories().empty()) {
        const auto& nearest = *std::ranges::min_element(
            map->Territories(), {}, [&](const auto& point) { return player.DistanceTo(point.X(), point.Z()); });
        return {player.Scene, nearest.X(), nearest.Z()};
    }
    return rows.StartOf(player.Scene).value_or(rows.Starts.front());
}

void Relive(Player& player, uint16_t type)
{
    constexpr SceneStart citySquare{1, 456, 763};
    // Clears Dead and tests its old value in one step, so an offer accepted after a timer has
    // already brought him back does nothing.
    if (!std::exchange(player.Dead, false))
        return;
    player.Who.IsDead = false;
    const SceneStart start = type == OnTheSpot ? SceneStart{player.Scene, player.X, player.Z}
                             : type == InCity  ? citySquare
                                               : ReliveAt(player);
    player.Hp = player.MaxHp();
    player.World.ToAll(
        player, CombatMessages::Relive(
                    player.Crid,
                    {.PosX = start.X, .PosZ = start.Z, .ReliveTime = 0, .ReliveType = uint8_t(type == OnTheSpot ? 0 : type)}));
    if (type == OnTheSpot)
        player.World.ToAll(player, GsMessages::Idle(player.Crid, {.PosX = start.X, .PosZ = start.Z}));
    else
        player.GoTo(start.Scene, start.X, start.Z);
    player.SetHp(player.Hp);
}

/// Unless the player has come back by then.
void WhileDead(Player& player, float seconds, void (*action)(Player&))
{
    // Who dies, is back after 3 seconds and dies again at once has Count 2, so the first death's
    // help, due after 4, finds that its 1 no longer matches. He is looked up by id because he may
    // have left by then.
    player.World.After(seconds, [&world = player.World, crid = player.Crid, count = player.More.Get<Death>().Count, action] {
        if (Player* const dead = world.Find<Player>(crid); dead && dead->Dead && dead->More.Get<Death>().Count == count)
            action(*dead);
    });
}

void CompanyHelps(Player& dead)
{
    constexpr uint32_t ReliveSkill = 1001309;
    for (Player* const other : dead.World.Players())
        if (IsCompany(*other) && !Soldiers::Is(*other) && !other->Dead && dead.Seen.contains(other->Crid))
            return Reliving::Offer(dead, *other, ReliveSkill);
}

void OnDied(Player& player)
{
    constexpr float CompanyRests = 10, HelpComes = 4;
    // Takes back an old offer and counts on. It must come before WhileDead, which copies the count
    // into its timers.
    player.More.Get<Death>() = {.Count = player.More.Get<Death>().Count + 1};
    Stances::StandUp(player);
    States::Clear(player);
    if (Soldiers::Is(player))
        return;
    if (IsCompany(player))
        return WhileDead(player, CompanyRests, Reliving::InPlace);
    // Help is only offered, so the second timer runs on: who doesn't answer is brought back when
    // the time of death is up, without the fee, which OnRequest alone takes.
    WhileDead(player, HelpComes, CompanyHelps);
    WhileDead(player, float(player.World.Rows.SecondsOfDeath), [](Player& dead) { Relive(dead, AtSpot); });
}

int32_t FeeAtSpot(const Player& player)
{
    constexpr int32_t sceneColumn = 0, costColumn = 3;
    return player.World.Rows.Number("ReliveSceneID.bin", sceneColumn, player.Scene, costColumn);
}

void OnRequest(Player& player, const HPackMessage& request)
{
    constexpr int32_t PointsOnTheSpot = 100, FreeForVip = 4;
    if (!player.Dead)
        return;
    // The payment stands last in the condition, so it isn't tried for VIP level 4 or for another
    // way back. After a refusal he stays dead and his timers run on.
    if (request.Para1 == OnTheSpot && Privileges::LevelOf(player) != FreeForVip && !Points::PayAny(player, PointsOnTheSpot))
        return player.Refuse("comes back where it fell, without the points for it");
    // A fee of 500 with 200 and 100 in the two purses takes 300. The sum is made in 64 bits so
    // that it can't overflow.
    if (request.Para1 == AtSpot)    // who has less pays what he has
        Bag::Spend(player, std::min<int64_t>(FeeAtSpot(player), int64_t(player.Who.Money) + player.Who.FreeMoney));
    Relive(player, request.Para1);
}

void OnEntered(Player& player)
{
    if (player.Who.IsDead)
        player.Die();
}

void OnAccepted(Player& player, const HPackMessage&)
{
    if (player.More.Get<Death>().WasOffered)
        Reliving::InPlace(player);
}

void OnVipQuestion(Player& player, const HPackMessage&) { player.Send({.Cmd = FmiCmd::FMI_STOC_BEFORE_RELIVE_VIP_OK}); }

void OnAction(Player& player, const ObjCmd& command)
{
    constexpr int32_t Suicide = 69;
    if (Zelk::Base::LoadOr<int32_t>(command.Payload, 0, 0) == Suicide && !player.Dead)
        player.Die();
}

const Area reliving("Reliving", {.Requests = {{FmiCmd::FMI_CTOS_ER_RELIVE, OnRequest},
                                              {FmiCmd::FMI_CTOS_ER_ONRELIVE, OnAccepted},
                                              {FmiCmd::FMI_CTOS_BEFORE_RELIVE_VIP, OnVipQuestion}},
                                 .Commands = {{CmdUnit::CMD_UNIT_DO_ACTION, OnAction}},
                                 .Entered = OnEntered,
                                 .Died = OnDied});

}

void Reliving::InPlace(Player& dead) { Relive(dead, OnTheSpot); }

// Company and soldiers are raised at once without a question. Anyone else is only asked, and his
// answer comes back through OnAccepted, which needs WasOffered to be set.
void Reliving::Offer(Player& dead, const Player& by, uint32_t skillId)
{
    if (IsCompany(dead) || Soldiers::Is(dead))
        return InPlace(dead);
    dead.More.Get<Death>().WasOffered = true;
    dead.Send({.Cmd = FmiCmd::FMI_STOC_BEUSERRELIVESKILL_INFO, .Data = ArchiveExtensions::Pack(by.Crid, skillId)});
}

}
