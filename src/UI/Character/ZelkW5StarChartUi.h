#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The star souls window. Not built yet.
class ZelkW5StarChartUi : public Engine::Component {
public:
    static inline Ref<ZelkW5StarChartUi> Instance;
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
