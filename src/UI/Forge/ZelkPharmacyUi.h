#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The window of making medicine. Not built yet.
class ZelkPharmacyUi : public Engine::Component {
public:
    static Ref<ZelkPharmacyUi> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&) { return {}; }
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
