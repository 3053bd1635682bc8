#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::World {
struct ZelkCollection;
}

namespace Zelk::UI {

/// The legacy menu of who may be attacked, and the mount panel. Not built yet.
class ZelkK7Ui : public Engine::Component {
public:
    static inline std::function<std::string(const World::ZelkCollection&)> GatherLabel;

    static Ref<ZelkK7Ui> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&, const Ref<ZelkMainHud>&, const Ref<ZelkBagUi>&)
    {
        return {};
    }
    static uint16_t ShownModeOf(uint16_t wire) { return wire & 0x3F ? uint16_t(wire & -wire) : uint16_t(1); }    // its lowest
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
