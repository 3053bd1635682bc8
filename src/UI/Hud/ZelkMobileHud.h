#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The interface for fingers. Not built yet.
class ZelkMobileHud : public Engine::Component {
public:
    static Ref<ZelkMobileHud> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&) { return {}; }
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
