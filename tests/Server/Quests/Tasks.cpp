#include "Server/Core/Area.h"

/// Nobody has a task for the players yet.
namespace Server {

namespace {

void OnListWanted(Player& player, const HPackMessage&)
{
    player.Send({FmiCmd::FMI_STOC_UPDATE_TASK_LIST, 0, 0, Zelk::Protocol::Game::NoPara});
}

const Area tasks("Tasks", {.Requests = {{FmiCmd::FMI_CTOS_QUERY_TASKLIST, OnListWanted}}});

}

}
