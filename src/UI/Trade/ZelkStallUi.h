#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The legacy window of buying at a stall. Not built yet.
class ZelkStallUi : public Engine::Component {
public:
    static Ref<ZelkStallUi> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&, const Ref<ZelkBagUi>&) { return {}; }
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
