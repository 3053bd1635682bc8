#include "Base/Format.h"
#include "Server/Combat/Fighting.h"
#include "Server/Core/Area.h"

/// Players walk where they like, as fast as they can and where there is ground.
namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

/// Why nobody can go there; null: the way is free. The client may be further back on its last way than the server reckons, or
/// further on.
const char* Obstacle(const Player& player, float x, float z)
{
    constexpr float LongestLeg = 48, Lag = 8, Step = 0.5f;
    if (player.DistanceTo(x, z) > LongestLeg + Lag)
        return "that is too far for one order";
    const Catalog& rows = player.World.Rows;
    if (!rows.CanWalk(player.Scene, x, z, x, z))
        return "nobody can stand there";
    const float way = std::hypot(player.DestX - player.FromX, player.DestZ - player.FromZ);
    const auto isFree = [&](float at) {
        return rows.CanWalk(player.Scene, std::lerp(player.FromX, player.DestX, at), std::lerp(player.FromZ, player.DestZ, at), x,
                            z);
    };
    bool any = rows.CanWalk(player.Scene, player.X, player.Z, x, z);
    for (float at = way; !any && at >= 0; at -= Step)
        any = isFree(at / std::max(way, Step));
    return any ? nullptr : "something is in the way";
}

void OnMove(Player& player, const ObjCmd& command)
{
    const std::optional<MoveCommand> move = command.TryGetMove();
    if (player.KnowsItIsDead())
        return player.Refuse("walks, though dead");
    if (!move || player.Dead || !player.LooksAround || player.Flies)
        return;
    if (const char* const obstacle = Obstacle(player, move->TargetX, move->TargetZ)) {
        if (player.KnowsItsPlace()) {
            player.Refuse(Zelk::Base::Format("walks from ({0:0.0}, {1:0.0}) to ({2:0.0}, {3:0.0}) in scene {4}: {5}", player.X,
                                             player.Z, move->TargetX, move->TargetZ, player.Scene, obstacle));
            player.PutAt(player.X, player.Z);
        }
        return;
    }
    Stances::StandUp(player);
    player.WalkTo(move->TargetX, move->TargetZ);
}

void OnStop(Player& player, const ObjCmd& command)
{
    if (const std::optional<MoveCommand> move = command.TryGetMove(); move && !player.Dead && player.LooksAround)
        player.ComesTo(move->TargetX, move->TargetZ);
}

const Area moving("Moving", {.Commands = {{CmdUnit::CMD_UNIT_MOVE, OnMove}, {CmdUnit::CMD_UNIT_STOP, OnStop}}});

}

}
