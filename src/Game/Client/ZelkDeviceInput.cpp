/*
 * Turns the state of mouse and fingers into taps and camera turns. With the mobile controls,
 * FollowFingers sorts the fingers once a frame into those on the UI and those on the world; taps
 * and camera both draw on that, so either may be asked first. Without them a single finger taps,
 * two fingers pinch, and the mouse does the rest. Each tap that is returned has passed through
 * Tapped, which settles whether it was a double one. A mouse drag that has hidden the pointer
 * keeps clicks from counting as taps.
 */
#include "Game/Client/ZelkDeviceInput.h"

#include "Engine/Core/Input.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/Time.h"
#include "Engine/Debug/DebugGui.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Start/ZelkMobileMode.h"

namespace Zelk::Game {

using Base::Vec2;
using Engine::Touch;
using Engine::TouchPhase;
namespace Input = Engine::Input;

namespace {

constexpr float LongestTap = 0.5f;    // seconds

bool HasEnded(const Touch& touch) { return touch.Phase == TouchPhase::Ended || touch.Phase == TouchPhase::Cancelled; }

/// Two fingers that turn around each other, or move apart.
ZelkCameraDelta Pinch(const Touch& a, const Touch& b)
{
    constexpr float zoomPerPixel = -0.03f, together = 1e-15f;
    // Taking this frame's movement back gives the line between the fingers one frame ago. From 100
    // to 120 pixels apart, the zoom is 20 * -0.03 = -0.6 m, which is inwards.
    const Vec2 now = a.Position - b.Position, before = now - (a.Delta - b.Delta);
    ZelkCameraDelta delta{.Zoom = (now.Length() - before.Length()) * zoomPerPixel};
    const float lengths = now.Length() * before.Length();
    if (lengths >= together) {
        // Rounding can push the cosine slightly past 1, where acos gives NaN.
        const float angle = std::acos(std::clamp((now.X * before.X + now.Y * before.Y) / lengths, -1.0f, 1.0f));
        // The cross product tells the direction, which acos can't: from (100, 0) to (0, 100) it is
        // positive, and the yaw is minus a quarter turn.
        delta.Yaw = before.X * now.Y - before.Y * now.X >= 0 ? -angle : angle;
    }
    return delta;
}

}

bool ZelkDoubleClick::Press(Vec2 p, double now)
{
    // Half the box to each side: after a press at x = 100, one from 98 to 102 is at the same
    // place.
    const bool isSecond = _armed && now - _t <= MaxGap && std::abs(p.X - _p.X) <= Box / 2 && std::abs(p.Y - _p.Y) <= Box / 2;
    _t = now;
    _p = p;
    // A second press uses up the first. Four quick ones at one place give no, yes, no, yes, so a
    // third click never makes another double with the second.
    _armed = !isSecond;
    return isSecond;
}

// A negative setting would reverse the turning; it counts as 0.
float ZelkDeviceInput::YawPerPixel() { return std::max(Settings::ZelkSettings::GetFloat("ui_TurnSpeedYawM"), 0.0f); }

// Call it once for each tap: a repeated call with the same tap would count as its second press.
Vec2 ZelkDeviceInput::Tapped(const Tap& tap)
{
    _lastTapDouble = _double.Press(tap.Place, tap.At);
    return tap.Place;
}

std::optional<Vec2> ZelkDeviceInput::TryGetTap()
{
    if (!Input::Touches().empty()) {
        if (!ZelkMobileMode::On())
            return SingleTouchTap();
        FollowFingers();
        // The tap is taken out, so a second question in the same frame gets none.
        const auto tap = std::exchange(_tap, std::nullopt);
        return tap ? std::optional(Tapped(*tap)) : std::nullopt;
    }
    if (!Input::MouseDown(0) || _isUnseen || Engine::DebugGui::IsActive())
        return std::nullopt;
    constexpr float samePlace = 10;    // pixels: a quick hand isn't still
    const Tap click{Input::Mouse(), Input::MouseDownAt(0)};
    // Counted before the check for closed windows, so clicks that are then swallowed still take
    // part in double clicks.
    const Vec2 at = Tapped(click);
    // A click on the UI is itself returned; what is held back are the quick ones beside the UI
    // that follow it.
    return IsForClosedWindow(click, OverUi(at), samePlace) ? std::nullopt : std::optional(at);
}

/// Quick clicks go on for a moment where the first ones have closed a window: whoever makes them doesn't want to walk.
bool ZelkDeviceInput::IsForClosedWindow(const Tap& tap, bool isOnUi, float reach)
{
    constexpr float longest = 1;    // second: from then on he means what he sees
    // Each swallowed tap renews _lastQuick but not _lastOnUi. After a UI click at 10.0 s, clicks
    // on the same spot at 10.3, 10.6 and 10.9 are swallowed, and one at 11.2 goes through.
    const bool isNext = !isOnUi && (tap.Place - _lastQuick.Place).Length() < reach && tap.At - _lastQuick.At < LongestTap
                        && tap.At - _lastOnUi < longest;
    if (isOnUi)
        _lastOnUi = tap.At;
    if (isOnUi || isNext)
        _lastQuick = tap;
    return isNext;
}

std::optional<Vec2> ZelkDeviceInput::SingleTouchTap()
{
    constexpr float mostPixels = 20;
    const std::vector<Touch>& touches = Input::Touches();
    if (touches.size() > 1) {
        // Spoils the touch for good, so the last finger to lift after a pinch makes no tap. The
        // next Began starts afresh.
        _only.Moved = true;
        return std::nullopt;
    }
    const Touch& touch = touches.front();
    if (touch.Phase == TouchPhase::Began)
        _only = {touch.Position, touch.At, false};
    else if (touch.Phase == TouchPhase::Moved)
        _only.Moved |= (touch.Position - _only.Start).Length() > mostPixels;
    else if (touch.Phase == TouchPhase::Ended && !_only.Moved && touch.At - _only.Since < LongestTap)
        return Tapped({touch.Position, touch.At});
    return std::nullopt;
}

void ZelkDeviceInput::FollowFingers()
{
    // A second pass in the same frame would reset _tap, and its finger is already gone from
    // _world: the tap would be lost.
    if (std::exchange(_followed, Engine::Time::Frame()) == Engine::Time::Frame())
        return;
    _tap.reset();
    for (const Touch& touch : Input::Touches())
        Follow(touch);
    if (Input::Touches().empty()) {
        _world.clear();
        _onUi.clear();
    }
}

void ZelkDeviceInput::Follow(const Touch& touch)
{
    if (touch.Phase == TouchPhase::Began) {
        const bool isOnUi = OverUi(touch.Position);
        // A touch meant for the closed window starts as moved: it can't become a tap, but may turn
        // the camera at once.
        const bool isForWindow = IsForClosedWindow({touch.Position, touch.At}, isOnUi, TapMovePx);
        // A finger number may come back without its end having been seen, so it leaves both groups
        // first.
        _onUi.erase(touch.Finger);
        _world.erase(touch.Finger);
        if (isOnUi)
            _onUi.insert(touch.Finger);
        else
            _world[touch.Finger] = {touch.Position, touch.At, /*Moved*/ isForWindow};
        return;
    }
    const auto finger = _world.find(touch.Finger);
    if (finger == _world.end()) {
        if (HasEnded(touch))
            _onUi.erase(touch.Finger);
        return;
    }
    auto& [start, since, moved] = finger->second;
    moved |= (touch.Position - start).Length() > TapMovePx;
    // The finger is still in _world here, so a size of 1 means that no other is down outside the
    // UI. One resting on the UI doesn't spoil the tap. Hence the erasing comes last.
    if (touch.Phase == TouchPhase::Ended && !moved && touch.At - since < LongestTap && _world.size() == 1)
        _tap = {touch.Position, touch.At};
    if (HasEnded(touch))
        _world.erase(finger);
}

ZelkCameraDelta ZelkDeviceInput::GetCameraDelta()
{
    const std::vector<Touch>& touches = Input::Touches();
    if (ZelkMobileMode::On() && !touches.empty())
        return FingersOnCamera();
    if (touches.size() == 2)
        return Pinch(touches[0], touches[1]);
    return MouseOnCamera();
}

ZelkCameraDelta ZelkDeviceInput::FingersOnCamera()
{
    FollowFingers();
    std::vector<const Touch*> fingers;    // those that went down on the UI never turn the camera
    for (const Touch& touch : Input::Touches())
        if (touch.Phase != TouchPhase::Began && _world.contains(touch.Finger))
            fingers.push_back(&touch);
    if (fingers.size() >= 2)
        return Pinch(*fingers[0], *fingers[1]);
    // Below TapMovePx the finger may still become a tap, and the view holds still until that is
    // settled.
    if (fingers.size() == 1 && _world[fingers[0]->Finger].Moved)
        return {.Yaw = fingers[0]->Delta.X * YawPerPixel() * TouchTurnScale,
                .Pitch = -fingers[0]->Delta.Y * PitchPerPixel * TouchTurnScale};
    return {};
}

void ZelkDeviceInput::EndDrag()
{
    if (!_drag || Input::MouseHeld(1) || Input::MouseHeld(2))    // the window lets go of them when it loses the focus
        return;
    _drag = _isUnseen = false;
    Engine::Screen::SetCursorVisible(true);
}

ZelkCameraDelta ZelkDeviceInput::MouseOnCamera()
{
    // The old drag is ended first, so that a new press can begin one in the same frame. Begun
    // outside the UI, a drag goes on across it.
    EndDrag();
    if (!_drag && (Input::MouseDown(1) || Input::MouseDown(2)) && !OverUi(Input::Mouse()))
        _drag = true;

    ZelkCameraDelta delta;
    if (_drag) {
        // At a higher frame rate the same hand moves less in a frame.
        const float deadZone = DeadZonePixels * std::min(1.0f, Engine::Time::UnscaledDelta() * 60);
        const auto beyond = [deadZone](float pixels) { return std::abs(pixels) < deadZone ? 0 : pixels; };
        const Vec2 moved{beyond(Input::MouseDelta().X), beyond(Input::MouseDelta().Y)};
        // The pointer vanishes with the first real movement, so a mere press of the button leaves
        // it visible.
        if (moved != Vec2()) {
            Engine::Screen::SetCursorVisible(false);
            Engine::Screen::HoldPointer();
            _isUnseen = true;
        }
        delta.Yaw = moved.X * YawPerPixel();
        delta.Pitch = -moved.Y * PitchPerPixel;
    }
    constexpr float wheelUnits = -120;
    // A wheel value of 1 gives 1 * -120 * 0.006 = -0.72 m, which is inwards.
    if (Input::Wheel() != 0 && !OverUi(Input::Mouse()))
        delta.Zoom = Input::Wheel() * wheelUnits * ZoomPerWheelUnit;
    return delta;
}

bool ZelkDeviceInput::ChatKeyPressed() { return Settings::ZelkKeyBindings::ChatDown(); }

bool ZelkDeviceInput::CancelPressed() { return Settings::ZelkKeyBindings::EscDown(); }

}
