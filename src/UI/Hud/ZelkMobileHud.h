#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <string>
#include <vector>

namespace Zelk::UI {

/// The interface for fingers. Not built yet, but for its pictures of the screen.
class ZelkMobileHud : public Engine::Component {
public:
    static Ref<ZelkMobileHud> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&) { return {}; }
    std::vector<Ref<Box>> HitPanels() const { return {}; }

    static Engine::Routine Capture(std::string name);    // what the screen shows, as a file in the folder "m2tur"
    static inline bool TurKesildi = false;               // the line broke while a map was entered: the tour of the screens ends
};

}
