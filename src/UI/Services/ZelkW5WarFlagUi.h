#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// The window of the war flag. Not built yet.
class ZelkW5WarFlagUi : public Engine::Component {
public:
    static inline Ref<ZelkW5WarFlagUi> Instance;

    void Toggle() {}
};

}
