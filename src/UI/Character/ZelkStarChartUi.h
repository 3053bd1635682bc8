#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The legacy star souls window. Not built yet.
class ZelkStarChartUi : public Engine::Component {
public:
    static Ref<ZelkStarChartUi> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&) { return {}; }
    void Toggle() {}
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
