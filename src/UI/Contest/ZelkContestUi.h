#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The legacy windows of contests. Not built yet.
class ZelkContestUi : public Engine::Component {
public:
    static Ref<ZelkContestUi> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&) { return {}; }
    void OpenPowerMap() {}
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
