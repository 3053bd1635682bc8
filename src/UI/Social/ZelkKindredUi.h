#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The legacy family window. Not built yet.
class ZelkKindredUi : public Engine::Component {
public:
    static Ref<ZelkKindredUi> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&) { return {}; }

    void Toggle() {}
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
