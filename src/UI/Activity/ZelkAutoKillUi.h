#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The legacy window of hunting by itself. Not built yet.
class ZelkAutoKillUi : public Engine::Component {
public:
    static Ref<ZelkAutoKillUi> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&, const Ref<ZelkMainHud>&) { return {}; }

    void ToggleSettings() {}
    bool LoopActive() const { return false; }
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
