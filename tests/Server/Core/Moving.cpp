#include "Base/Format.h"
#include "Server/Combat/Fighting.h"
#include "Server/Core/Area.h"

/// Players walk where they like, as fast as they can and where there is ground.
namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

/// A client's ways lead from cell to cell, and may cut a corner by half of one.
bool IsFree(const Player& player, float fromX, float fromZ, float toX, float toZ)
{
    constexpr float HalfACell = 0.71f;
    const float way = std::max(std::hypot(toX - fromX, toZ - fromZ), 0.001f);
    const float asideX = (fromZ - toZ) / way * HalfACell, asideZ = (toX - fromX) / way * HalfACell;
    return std::ranges::any_of(std::array{0, 1, -1}, [&](int side) {
        const float x = asideX * float(side), z = asideZ * float(side);
        return player.World.Rows.CanWalk(player.Scene, fromX + x, fromZ + z, toX + x, toZ + z);
    });
}

/// Why nobody can go there; null: the way is free. The client may be further back on its last way than the server reckons, or
/// further on.
const char* Obstacle(const Player& player, float x, float z)
{
    constexpr float LongestLeg = 48, Lag = 8, Step = 0.5f;
    if (player.DistanceTo(x, z) > LongestLeg + Lag)
        return "that is too far for one order";
    if (!player.World.Rows.CanWalk(player.Scene, x, z, x, z))
        return "nobody can stand there";
    const float way = std::hypot(player.DestX - player.FromX, player.DestZ - player.FromZ);
    bool isFree = IsFree(player, player.X, player.Z, x, z);
    for (float at = way; !isFree && at >= 0; at -= Step) {
        const float share = at / std::max(way, Step);
        isFree = IsFree(player, std::lerp(player.FromX, player.DestX, share), std::lerp(player.FromZ, player.DestZ, share), x, z);
    }
    return isFree ? nullptr : "something is in the way";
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
