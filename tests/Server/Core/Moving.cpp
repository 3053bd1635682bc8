#include "Server/Combat/Fighting.h"
#include "Server/Core/Area.h"

/// Players walk where they like; the server only follows.
namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

void OnMove(Player& player, const ObjCmd& command)
{
    if (const std::optional<MoveCommand> move = command.TryGetMove(); move && !player.Dead) {
        Stances::StandUp(player);
        player.WalkTo(move->TargetX, move->TargetZ);
    }
}

void OnStop(Player& player, const ObjCmd& command)
{
    if (const std::optional<MoveCommand> move = command.TryGetMove(); move && !player.Dead)
        player.StandAt(move->TargetX, move->TargetZ);
}

const Area moving("Moving", {.Commands = {{CmdUnit::CMD_UNIT_MOVE, OnMove}, {CmdUnit::CMD_UNIT_STOP, OnStop}}});

}

}
