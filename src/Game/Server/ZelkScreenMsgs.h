#pragma once

#include <array>
#include <cstdint>

namespace Zelk::Game {

/// What the server shows over the whole screen. Reading it from its messages is not built yet.
class ZelkScreenMsgs {
public:
    /// How the picture is graded for a while: red, green and blue balance, contrast, saturation, hue, brightness.
    struct HdrInfo {
        std::array<float, 7> Start{}, End{};
        uint32_t Delay = 0;    // milliseconds
        uint32_t SceneRaw = 0;
        uint32_t EndDelay = 0;
        int32_t Mode = 0;    // 1 constant, 2 from Start to End
    };
};

}
