#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// The finder of ways. Not built yet.
class ZelkW5FindPathUi : public Engine::Component {
public:
    static inline Ref<ZelkW5FindPathUi> Instance;

    Ref<Box> panel;
    bool Shown() const { return false; }
};

}
