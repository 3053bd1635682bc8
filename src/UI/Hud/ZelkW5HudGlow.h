#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// The glowing edges of the HUD. Not built yet: callers draw the ornaments of the old style.
class ZelkW5HudGlow : public Engine::Component {
public:
    enum class Kind : int32_t { BarEdge, Ring, BarBase, BarLine };

    static bool Eski() { return true; }
    static Ref<Image> Add(const Ref<Box>&, std::string_view, Kind) { return {}; }
    static Ref<Image> Base(const Ref<Box>&, float) { return {}; }
};

}
