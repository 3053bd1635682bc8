#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// The HUD of the last stand. Not built yet.
class ZelkW5LastStandUi : public Engine::Component {
public:
    static inline Ref<ZelkW5LastStandUi> Instance;

    bool Visible() const { return false; }
};

}
