#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// Hints for beginners that the server shows. Not built yet.
class ZelkW5SvGuides : public Engine::Component {
public:
    static inline Ref<ZelkW5SvGuides> Instance;
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
