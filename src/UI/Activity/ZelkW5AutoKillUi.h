#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The window of hunting by itself. Not built yet.
class ZelkW5AutoKillUi : public Engine::Component {
public:
    static inline Ref<ZelkW5AutoKillUi> Instance;

    void Toggle() {}
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
