#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The legacy titles window. Not built yet.
class ZelkTitleUi : public Engine::Component {
public:
    static Ref<ZelkTitleUi> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&, const Ref<ZelkBagUi>&) { return {}; }
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
