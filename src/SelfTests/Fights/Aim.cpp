/*
 * Picks the nearest fitting unit within a radius of the scenario's place, and tells whether a unit
 * stands well inside the camera's view.
 */
#include "SelfTests/Fights/Aim.h"

#include "Engine/Render/Camera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkNpc.h"

namespace Zelk::SelfTests::Aim {

Npc Nearest(const Scenario& by, float radius, const std::function<bool(const Npc&)>& fits)
{
    for (const Npc& npc : Scenario::NearestFirst(by.Npcs(), by.Here()))
        if (by.DistanceTo(npc) < radius && fits(npc))
            return npc;
    return {};
}

bool IsInMiddle(const Scenario& by, const Npc& npc)
{
    // Measured one unit above the node's position; Z > 0 rules out points behind the camera.
    const Base::Vec3 at = by.client->cam->WorldToViewport(npc->MyNode().WorldPosition() + Engine::Vec3{0, 1, 0});
    return at.Z > 0 && at.X > 0.15f && at.X < 0.85f && at.Y > 0.2f && at.Y < 0.8f;
}

}
