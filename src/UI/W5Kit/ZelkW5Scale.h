#pragma once

#include "Game/Start/ZelkMobileMode.h"

#include <algorithm>

namespace Zelk::UI {

/// How large the interface is drawn. Only the rule for a screen's height stands here; themes and fitting are not built yet.
class ZelkW5Scale {
public:
    static float PxPerRef(float px)    // pixels that a unit of the layouts takes
    {
        constexpr float refHeight = 1080, smallestText = 12, smallestPixels = 10;
        if (px <= 1)
            return 1;
        const float plain = px / refHeight;
        const float boost = Game::ZelkMobileMode::On() ? 1 : std::max(1.0f, smallestPixels / (smallestText * plain));
        return plain * boost * Game::ZelkMobileMode::UiMul();
    }
};

}
