#pragma once

#include "Engine/Core/Component.h"

namespace Zelk::Character {

/// Whether characters hold their weapons. Not built yet.
class ZelkWeaponStance : public Engine::Component {
public:
    static inline Engine::Ref<ZelkWeaponStance> Instance;

    bool ToggleOwn() { return false; }    // draws the own weapon, or puts it away
};

}
