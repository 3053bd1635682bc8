#pragma once

#include "Engine/Core/Component.h"

#include <cstdint>

namespace Zelk::Game {

/// Puts a player's character on a mount. Not built yet: nobody rides.
class ZelkRideVisual : public Engine::Component {
public:
    bool Mounted() const { return false; }
    int32_t riderActor = -1;    // whose height the rider has; -1: its own
};

}
