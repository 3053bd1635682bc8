/*
 * Gathers standing places in the order in which they are added and has the character walk to the
 * first that is accepted. The constructor copies the character's position once; directions and
 * walk lengths are measured from that copy, so build the object and call Walk before the character
 * moves on.
 */
#include "Game/Client/NearSpots.h"

#include "Game/Client/ZelkGameClient.h"
#include "Game/Map/ZelkPathFinder.h"
#include "Game/Units/ZelkAvatar.h"

#include <numbers>

namespace Zelk::Game {

using Base::Refusal;
using Base::Vec2;

NearSpots::NearSpots(ZelkGameClient& client, Vec2 target) : _client(client), _from(client.Self->Pos2()), _target(target)
{
    // On top of the target there is no direction to take: the default (0, 1) stays, and nothing is
    // divided by zero.
    constexpr float samePlace = 0.01f;
    if (const float distance = (_from - target).Length(); distance > samePlace)
        _towards = (_from - target) / distance;
}

NearSpots& NearSpots::Ring(float radius, std::span<const float> angles)
{
    for (const float degrees : angles) {
        // With _towards (0, 1), a radius of 8 and 90 degrees the spot lies 8 m along +x from the
        // target.
        const float turn = degrees * std::numbers::pi_v<float> / 180, sin = std::sin(turn), cos = std::cos(turn);
        Add(_target + Vec2{_towards.X * cos + _towards.Y * sin, _towards.Y * cos - _towards.X * sin} * radius);
    }
    return *this;
}

NearSpots& NearSpots::Add(Vec2 spot)
{
    _spots.push_back(spot);
    return *this;
}

Refusal NearSpots::Walk(Errand errand) const
{
    constexpr float shortestWalk = 0.1f;
    Refusal refusal{"yanında durulacak yer yok", ZelkGameClient::CannotWalkThere};
    for (const Vec2 spot : _spots) {
        if (!_client.IsWalkable(spot.X, spot.Y) || (spot - _from).Length() < shortestWalk
            || (_client.Paths && _client.Paths->InGate(spot)))
            continue;
        if (_client.Paths && !_client.Paths->MayReach(_from, spot)) {
            refusal = {"yol bulunamadı", ZelkGameClient::CannotWalkThere};
            continue;
        }
        // An empty refusal means that the walk was accepted. Otherwise the caller gets the reason
        // of the latest spot that set one.
        refusal = _client.RequestMoveTo(errand, {spot.X, _client.HeightAt(spot.X, spot.Y), spot.Y});
        if (!refusal || !_client.InWalkPocket(_from.X, _from.Y))    // who is shut in may still get out to another place
            break;
    }
    return refusal;
}

}
