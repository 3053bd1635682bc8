#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The legacy world map. Not built yet.
class ZelkWorldMapUi : public Engine::Component {
public:
    static Ref<ZelkWorldMapUi> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&, const Ref<ZelkMainHud>&) { return {}; }

    void Toggle() {}
    Ref<Box> Win;
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
