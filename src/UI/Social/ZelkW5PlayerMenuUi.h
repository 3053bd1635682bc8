#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The frame of the target, and its menu. Not built yet.
class ZelkW5PlayerMenuUi : public Engine::Component {
public:
    static inline Ref<ZelkW5PlayerMenuUi> Instance;
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
