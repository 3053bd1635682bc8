#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// The depot, whose keypad also takes the password of the player's lock. Not built yet.
class ZelkW5DepotUi : public Engine::Component {
public:
    static inline Ref<ZelkW5DepotUi> Instance;
    void ShowLockPin(int32_t /*operation*/) {}
    void CloseOnUnlock() {}
};

}
