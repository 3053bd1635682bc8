#pragma once

#include "Engine/Core/Component.h"

namespace Zelk::UI {

/// The choice of how the camera follows. Not built yet.
class ZelkW5ViewModeUi : public Engine::Component {
public:
    static inline Engine::Ref<ZelkW5ViewModeUi> Instance;

    bool Shown() const { return false; }
    void Show() {}
};

}
