#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The window of joining gems. Not built yet.
class ZelkGemComposeUi : public Engine::Component {
public:
    static Ref<ZelkGemComposeUi> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&, const Ref<ZelkBagUi>&) { return {}; }
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
