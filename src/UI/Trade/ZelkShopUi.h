#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The legacy window of NPC shops. Not built yet.
class ZelkShopUi : public Engine::Component {
public:
    static Ref<ZelkShopUi> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&, const Ref<ZelkBagUi>&) { return {}; }

    Ref<ZelkUiWindow> Win;
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
