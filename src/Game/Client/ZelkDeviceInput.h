#pragma once

#include "Game/Client/IZelkPointerInput.h"

#include <cstdint>
#include <functional>
#include <map>
#include <set>

namespace Zelk::Engine {
struct Touch;
}

namespace Zelk::Game {

/// Tells whether a press is the second of two: soon after the first, and at its place.
class ZelkDoubleClick {
public:
    static constexpr float MaxGap = 0.5f;    // seconds
    static constexpr float Box = 4;          // pixels, around the first press

    bool Press(Base::Vec2 p, double now);

private:
    double _t = 0;
    Base::Vec2 _p;
    bool _armed = false;    // a first press waits for its second
};

/// The player's own hands: mouse and keyboard, or fingers.
class ZelkDeviceInput : public IZelkPointerInput, public IZelkUiKeys, public IZelkDoubleTap {
public:
    static constexpr float TouchTurnScale = 0.45f;
    static constexpr float TapMovePx = 24;    // a finger that has moved further turns the camera
    static constexpr float PitchPerPixel = 0.003f;
    static constexpr float ZoomPerWheelUnit = 0.006f;
    static constexpr float DeadZonePixels = 4;
    static float YawPerPixel();    // as the player has set it

    std::function<bool(Base::Vec2 screen)> IsOverUi;
    bool Dragging() const { return _drag; }    // the camera, by the mouse
    void EndDrag();                            // once its buttons are up

    std::optional<Base::Vec2> TryGetTap() override;
    ZelkCameraDelta GetCameraDelta() override;
    bool DispatchUiTaps() const override { return false; }    // the UI hears of them itself
    bool ChatKeyPressed() override;
    bool CancelPressed() override;
    bool LastTapDouble() const override { return _lastTapDouble; }

private:
    struct Finger {
        Base::Vec2 Start;
        double Since = 0;
        bool Moved = false;
    };

    struct Tap {
        Base::Vec2 Place;
        double At = 0;    // when the hand made it
    };

    bool OverUi(Base::Vec2 screen) const { return IsOverUi && IsOverUi(screen); }
    Base::Vec2 Tapped(const Tap& tap);
    bool IsForClosedWindow(const Tap& tap, bool isOnUi, float reach);
    void Follow(const Engine::Touch& touch);
    void FollowFingers();    // once a frame
    std::optional<Base::Vec2> SingleTouchTap();
    ZelkCameraDelta FingersOnCamera();
    ZelkCameraDelta MouseOnCamera();

    ZelkDoubleClick _double;
    bool _lastTapDouble = false;
    Tap _lastQuick{{}, -1};    // of those that began on the UI
    double _lastOnUi = -1;
    Finger _only;    // without the mobile controls one finger counts

    std::map<int, Finger> _world;    // fingers that went down outside of the UI
    std::set<int> _onUi;
    int64_t _followed = -1;    // frame
    std::optional<Tap> _tap;

    bool _drag = false, _isUnseen = false;    // the pointer, while it turns the camera
};

}
