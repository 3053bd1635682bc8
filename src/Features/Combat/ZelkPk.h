#pragma once

#include "Engine/Core/Component.h"

namespace Zelk::Game {

/// Whom the player may attack. Not built yet.
class ZelkPk : public Engine::Component {
public:
    static inline Engine::Ref<ZelkPk> Instance;

    void CycleMode() {}    // to the next one that is allowed
};

}
