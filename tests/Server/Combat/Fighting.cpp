#include "Protocol/Game/World/CombatMessages.h"
#include "Server/Combat/Monster.h"
#include "Server/Core/Area.h"

/// Players who attack, win, die and come back.
namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

constexpr float Reach = 20;

struct Blow {
    uint32_t Target = 0;    // of the swing under way
};

void OnAttack(Player& player, const ObjCmd& command)
{
    const std::optional<UseErItemCmd> use = UseErItemCmd::TryParse(command);
    if (!use)
        return;
    Fighter* const target = player.World.Find<Fighter>(use->TargetCrid);
    if (!target || target == &player || target->Dead || player.Dead || player.DistanceTo(*target) > Reach
        || !dynamic_cast<Monster*>(target))
        return player.Send(CombatMessages::UseItemReturn(use->Erid));
    constexpr uint32_t FirstUnit = 10;
    player.StandAt(use->PosX, use->PosZ);
    player.Send(CombatMessages::UseErItem(player.Crid, use->Erid));
    player.Swing(*target, use->SkillId, FirstUnit, use->Erid);
    player.More.Get<Blow>() = {target->Crid};
}

void OnHitMoment(Player& player, const ObjCmd&)
{
    const Blow blow = std::exchange(player.More.Get<Blow>(), {});
    Fighter* const target = player.World.Find<Fighter>(blow.Target);
    if (!target || player.Dead)
        return;
    player.Hit(*target, 20 + 6 * float(player.Who.Level) + float(player.World.Dice.Range(0, 10)));
}

void Reward(Fighter& dead, Fighter& by)
{
    Player* const player = dynamic_cast<Player*>(&by);
    const Monster* const monster = dynamic_cast<const Monster*>(&dead);
    if (player && monster)
        player->Gain(10 * monster->What.Level);
}

void OnRelive(Player& player, const HPackMessage& request)
{
    if (!player.Dead)
        return;
    enum : uint16_t { InCity = 2, OnTheSpot = 3 };
    constexpr int32_t City = 1;
    const uint16_t type = request.Para1;
    const Catalog& rows = player.World.Rows;
    SceneStart start = rows.StartOf(type == InCity ? City : player.Scene).value_or(rows.Starts.front());
    if (type == OnTheSpot)
        start = {player.Scene, player.X, player.Z};
    player.Dead = false;
    player.Hp = player.MaxHp();
    player.World.ToAll(
        player,
        CombatMessages::Relive(player.Crid, {.PosX = start.X, .PosZ = start.Z, .ReliveTime = 0, .ReliveType = uint8_t(type)}));
    player.GoTo(start.Scene, start.X, start.Z);
    player.SetHp(player.Hp);
}

const Area fighting("Fighting",
                    {.Requests = {{FmiCmd::FMI_CTOS_ER_RELIVE, OnRelive}},
                     .Commands = {{CmdUnit::CMD_UNIT_USE_ERITEM, OnAttack}, {CmdUnit::CMD_UNIT_ATTACK_CMD, OnHitMoment}},
                     .Killed = Reward});

}

}
