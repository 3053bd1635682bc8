#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The legacy rank lists. Not built yet.
class ZelkRankUi : public Engine::Component {
public:
    static Ref<ZelkRankUi> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&) { return {}; }

    void Toggle() {}
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
