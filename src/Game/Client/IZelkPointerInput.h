#pragma once

#include "Base/Vector.h"

#include <optional>

namespace Zelk::Game {

/// Turns and zoom that the player asks of the camera: radians, and metres outwards.
struct ZelkCameraDelta {
    float Yaw = 0, Pitch = 0, Zoom = 0;
};

/// Where the game client and the camera learn what the player's hands want in the world. Screen points are pixels.
class IZelkPointerInput {
public:
    virtual ~IZelkPointerInput() = default;

    virtual std::optional<Base::Vec2> TryGetTap() = 0;    // the next one, or none
    virtual ZelkCameraDelta GetCameraDelta() = 0;         // of this frame
    virtual bool DispatchUiTaps() const = 0;              // whether the game client hands taps over the UI on
};

class IZelkUiKeys {
public:
    virtual ~IZelkUiKeys() = default;

    virtual bool ChatKeyPressed() = 0;
    virtual bool CancelPressed() = 0;
};

class IZelkDoubleTap {
public:
    virtual ~IZelkDoubleTap() = default;

    virtual bool LastTapDouble() const = 0;    // the last tap was the second of two
};

}
