#pragma once

#include "Base/Refusal.h"
#include "Base/Vector.h"
#include "Game/Client/Errand.h"

#include <span>
#include <string>
#include <vector>

namespace Zelk::Game {

class ZelkGameClient;

/// Places around a target at which the own character could stand, the best first, and the walk to one of them.
///
///     NearSpots(client, monster->Pos2()).Ring(8, NearSpots::Fan).Ring(1.2f, NearSpots::Around).Walk(Errand::Attack)
///
/// However many places there are, a walk costs one search for a way at most: those that the map's areas rule out need none,
/// and where the search gives up on one place it would on its neighbours too. Only who is shut in a pocket of the map tries
/// them all, as each search is over soon.
class NearSpots {
public:
    // Degrees from the line between target and character; positive ones turn +z towards +x.
    static constexpr float Fan[] = {0, 15, -15, 30, -30, 45, -45, 60, -60};
    static constexpr float Around[] = {0, 30, 60, 90, 120, 150, 180, 210, 240, 270, 300, 330};

    NearSpots(ZelkGameClient& client, Base::Vec2 target);    // the client has its own character

    NearSpots& Ring(float radius, std::span<const float> angles);
    NearSpots& Add(Base::Vec2 spot);
    Base::Vec2 Towards() const { return _towards; }    // from the target to the character, of length 1

    Base::Refusal Walk(Errand errand) const;

private:
    ZelkGameClient& _client;
    Base::Vec2 _from, _target, _towards{0, 1};
    std::vector<Base::Vec2> _spots;
};

}
