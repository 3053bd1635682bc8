#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The augury window. Not built yet.
class ZelkW5AuguryUi : public Engine::Component {
public:
    static inline Ref<ZelkW5AuguryUi> Instance;
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
