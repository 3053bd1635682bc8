#pragma once

#include "Engine/Core/Component.h"

#include <cstdint>

namespace Zelk::Game {

/// Who flies. Not built yet: nobody does.
class ZelkFlight : public Engine::Component {
public:
    static inline Engine::Ref<ZelkFlight> Instance;

    bool SelfFlying() const { return false; }
    bool IsFlying(uint32_t) const { return false; }    // another character
};

}
