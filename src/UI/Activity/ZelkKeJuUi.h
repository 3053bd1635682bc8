#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The exam window. Not built yet.
class ZelkKeJuUi : public Engine::Component {
public:
    static Ref<ZelkKeJuUi> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&) { return {}; }
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
