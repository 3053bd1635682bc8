#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The window of awakening soul boxes. Not built yet.
class ZelkJiLianUi : public Engine::Component {
public:
    static Ref<ZelkJiLianUi> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&, const Ref<ZelkBagUi>&) { return {}; }

    Ref<Box> Win;
    bool Open() const { return false; }
    void Toggle() {}
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
