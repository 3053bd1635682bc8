/*
 * Moves walkers over the map and tells those who see them. A walk is announced once with its goal,
 * and Step then carries the position there in slices of time until StandAt ends it. Goals and
 * positions pass through OnTheMap, so they stay within 1600 of the middle on both axes.
 */
#include "Server/Core/Walker.h"

#include "Protocol/Game/Core/GsMessages.h"
#include "Server/Core/GameWorld.h"

#include <cmath>
#include <limits>

namespace Server {

using namespace Zelk::Protocol::Game;

float OnTheMap(float place)
{
    constexpr float Edge = 1600;
    return std::clamp(place, -Edge, Edge);
}

float WorldObject::DistanceTo(float x, float z) const { return std::hypot(x - X, z - Z); }

float WorldObject::DistanceTo(const WorldObject& other) const
{
    // Infinity fails each "near enough" test, so callers needn't compare scenes themselves.
    return other.Scene == Scene ? DistanceTo(other.X, other.Z) : std::numeric_limits<float>::infinity();
}

void WorldObject::TurnTo(float x, float z)
{
    // On the spot there is no direction to take, so the old one stays.
    if (DistanceTo(x, z) > 0.01f)
        Dir = std::atan2(x - X, z - Z);
}

void Walker::WalkTo(float x, float z)
{
    TurnTo(x, z);
    FromX = X;
    FromZ = Z;
    DestX = OnTheMap(x);
    DestZ = OnTheMap(z);
    Walking = true;
    World.ToOthers(*this, Way());
}

SPackMessage Walker::Way() const
{
    constexpr float FastestWalk = 3;
    return GsMessages::Move(Crid, {.PosX = X, .PosZ = Z, .DestX = DestX, .DestZ = DestZ, .IsRunning = Speed > FastestWalk});
}

void Walker::StandAt(float x, float z)
{
    X = DestX = OnTheMap(x);
    Z = DestZ = OnTheMap(z);
    Walking = false;
    World.ToOthers(*this, GsMessages::Idle(Crid, {.PosX = X, .PosZ = Z}));
}

void Walker::PutAt(float x, float z)
{
    StandAt(x, z);
    FromX = X;
    FromZ = Z;
    World.ToAll(*this, GsMessages::SetPos(Crid, {.PosX = X, .PosZ = Z}));
}

void Walker::Step(float seconds)
{
    if (!Walking)
        return;
    const float way = DistanceTo(DestX, DestZ), step = Speed * seconds;
    Covered += step;
    // Stopping here avoids overshooting, and also a division by zero below when the goal is
    // already reached.
    if (way <= step)
        return StandAt(DestX, DestZ);
    X += (DestX - X) * step / way;
    Z += (DestZ - Z) * step / way;
}

}
