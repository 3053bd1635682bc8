#pragma once

#include "Engine/Core/Component.h"

namespace Zelk::UI {

/// The box of the player's lock. Not built yet.
class ZelkW5PlayerLockUi : public Engine::Component {
public:
    static inline Engine::Ref<ZelkW5PlayerLockUi> Instance;
    bool Open() const { return false; }
};

}
