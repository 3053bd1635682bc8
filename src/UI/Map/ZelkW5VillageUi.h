#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The choice of a village. Not built yet.
class ZelkW5VillageUi : public Engine::Component {
public:
    static inline Ref<ZelkW5VillageUi> Instance;
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
