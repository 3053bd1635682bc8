#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The legacy window of the own stall. Not built yet.
class ZelkStallSellUi : public Engine::Component {
public:
    static Ref<ZelkStallSellUi> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&, const Ref<ZelkBagUi>&) { return {}; }
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
