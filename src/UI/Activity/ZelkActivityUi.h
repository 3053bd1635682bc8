#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The legacy activities window. Not built yet.
class ZelkActivityUi : public Engine::Component {
public:
    static Ref<ZelkActivityUi> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&, const Ref<ZelkMainHud>&) { return {}; }
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
