/*
 * Tells where one can stand and how high the ground is there; without a walk grid every place is
 * walkable, without paths none is a pocket.
 */
#include "Game/Client/ZelkGameClient.h"
#include "Engine/Core/Node.h"
#include "Engine/Terrain/Terrain.h"
#include "Game/Map/ZelkPathFinder.h"
#include "Game/Map/ZelkWalkGrid.h"
#include "Game/Map/ZelkWalkSurface.h"

// The ground that everybody stands on.
namespace Zelk::Game {

bool ZelkGameClient::IsWalkable(float x, float z) const { return !Walk || Walk->IsWalkable({x, 0, z}); }

bool ZelkGameClient::InWalkPocket(float x, float z) const { return Paths && Paths->InPocket({x, z}); }

float ZelkGameClient::TerrainHeightAt(float x, float z) const
{
    return _terrain ? _terrain->SampleHeight({x, 0, z}) + _terrain->MyNode().WorldPosition().Y : 0;
}

float ZelkGameClient::HeightAt(float x, float z) const
{
    const float ground = TerrainHeightAt(x, z);
    // A surface below the terrain doesn't count: terrain 5 and surface 3 give 5.
    return WalkSurface ? std::max(ground, WalkSurface->TryHeight(x, z).value_or(ground)) : ground;
}

}
