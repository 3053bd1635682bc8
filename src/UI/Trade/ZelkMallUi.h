#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The legacy item mall. Not built yet.
class ZelkMallUi : public Engine::Component {
public:
    static Ref<ZelkMallUi> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&, const Ref<ZelkMainHud>&) { return {}; }

    void Toggle() {}
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
