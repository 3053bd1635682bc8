#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The frames of the team. Not built yet.
class ZelkW5TeamUi : public Engine::Component {
public:
    static inline Ref<ZelkW5TeamUi> Instance;
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
