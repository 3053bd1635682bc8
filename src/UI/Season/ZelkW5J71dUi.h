#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The result of a match. Not built yet.
class ZelkW5J71dUi : public Engine::Component {
public:
    static inline Ref<ZelkW5J71dUi> Instance;
    static bool TryOpenHell(int32_t /*campType*/) { return false; }    // its own entry window takes the choice of a camp
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
