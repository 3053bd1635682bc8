#pragma once

#include "Engine/Core/Time.h"

namespace Zelk::UI {

/// The legacy system menu, which opens on an Escape that nothing else has used. Not built yet.
class ZelkSystemMenuUi {
public:
    static void ConsumeEsc() { _escUsedFrame = Engine::Time::Frame(); }
    static inline int64_t _escUsedFrame = -1;
};

}
