#pragma once

#include "Engine/Core/Node.h"

namespace Zelk::Engine {
class Camera;
}

namespace Zelk::Engine::Ui {

class Canvas;
class Graphic;

enum class PointerButton : uint8_t { Left, Right, Middle };

/// What lies under a pointer.
struct Hit {
    Ref<Node> Node;    // of the graphic; unset over nothing
    Ref<Ui::Graphic> Graphic;
    Ref<Engine::Camera> Camera;    // of its canvas
    explicit operator bool() const { return bool(Node); }
};

/// What a handler is told: where the pointer is and what it has been doing. The same record goes through a whole gesture.
struct PointerEvent {
    static constexpr int Mouse = -1;    // -2 and -3 for the right and the middle button; fingers count from 0

    int Pointer = Mouse;
    PointerButton Button = PointerButton::Left;
    Vec2 Position;    // pixels
    Vec2 Delta;       // since the last frame
    Vec2 Scroll;      // notches; up is positive

    Hit Over;           // under it now
    Hit PressedOver;    // under it at the press

    std::vector<Ref<Node>> Hovered;    // all that were entered and not left, innermost first
    Ref<Node> Pressed;                 // whose handler took the press
    Ref<Node> Dragged;                 // whose handler gets the drag
    Ref<Node> LastClicked;
    Vec2 PressPosition;
    double PressTime = 0;    // unscaled
    int64_t PressFrame = 0;
    int Clicks = 0;               // 2 for a double click
    double FirstPressTime = 0;    // of quick ones at one place, whatever they hit
    bool MayClick = false;        // a drag, or a handler, takes the click away
    bool Dragging = false;
    bool UsesThreshold = true;    // a drag begins once the pointer has moved far enough

    const Ref<Engine::Camera>& PressCamera() const { return PressedOver.Camera; }
};

}
