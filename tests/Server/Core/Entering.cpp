/*
 * Answers what a client asks for on its way into a scene, and its pings. The Arrival flag stays
 * with the player: it is set in the last step of the first scene, so later scenes get a shorter
 * answer to loading and don't tell the areas again that someone has entered.
 */
#include "Protocol/Game/Core/EnterRoomInfo.h"
#include "Protocol/Game/Core/GsMessages.h"
#include "Protocol/Game/World/PlayerObjectBuilder.h"
#include "Server/Core/Area.h"

/// Coming into a scene. The client loads it, is given its own character, loads the model, asks for the character again,
/// and only then for the others.
namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

struct Arrival {
    bool IsInGame = false;
};

void OnSceneLoaded(Player& player, const HPackMessage&)
{
    player.Send(PlayerObjectBuilder::BuildCreateObj(player.Spawn(), EnterRoomType::FromLocalRoom));
    if (player.More.Get<Arrival>().IsInGame)
        player.Send(GsMessages::Idle(player.Crid, {.PosX = player.X, .PosZ = player.Z}));    // back on its feet
    else
        player.Send(GsMessages::InitPlayerData(PlayerObjectBuilder::BuildPlayerData(player.Spawn())));
}

void OnObjectWanted(Player& player, const HPackMessage& request)
{
    const uint32_t crid = ArchiveReader(request.Data).U32();
    // Only the player itself and what it has in Seen are sent; a request for another crid gets no
    // answer.
    if (const WorldObject* const object = player.World.Find(crid); object && (object == &player || player.Seen.contains(crid)))
        player.Send(object->Appear());
}

void OnOthersWanted(Player& player, const HPackMessage&)
{
    player.LooksAround = true;
    // exchange sets the flag and gives its old value, so Entered is called once for a player, and
    // for all areas before the first Arrived.
    if (!std::exchange(player.More.Get<Arrival>().IsInGame, true))
        for (const auto& [_, area] : Area::All())
            if (area.Entered)
                area.Entered(player);
    for (const auto& [_, area] : Area::All())
        if (area.Arrived)
            area.Arrived(player);
    // Comes after the areas have had their turn, so what they change is in place when the player
    // looks around.
    player.LookAround();
}

void OnPing(Player& player, const HPackMessage& request)
{
    player.Send(GsMessages::PingTestReturn(PingTest::Parse(request.Data).Tick));
}

const Area entering("Entering", {.Requests = {{FmiCmd::FMI_CTOS_GS_ENTERROOM_RETURN, OnSceneLoaded},
                                              {FmiCmd::FMI_CTOS_GS_GET_CREATE_OBJ_DATA, OnObjectWanted},
                                              {FmiCmd::FMI_CTOS_GS_QUERY_OTHER_ACTIVE_OBJ, OnOthersWanted},
                                              {FmiCmd::FMI_CTOS_PING_TEST, OnPing}}});

}

}
