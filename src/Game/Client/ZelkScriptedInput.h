/*
 * Lets a test play the player: it queues taps, counts key presses and sets camera movement, and
 * the game's polling uses these up.
 */
#pragma once

#include "Game/Client/IZelkPointerInput.h"

#include <deque>
#include <utility>

namespace Zelk::Game {

/// Hands that a test moves.
class ZelkScriptedInput : public IZelkPointerInput, public IZelkUiKeys, public IZelkDoubleTap {
public:
    void Tap(Base::Vec2 screen) { _taps.push_back({screen, false}); }
    // Queues two taps, so the game sees both, and LastTapDouble turns true only with the second.
    void DoubleTap(Base::Vec2 screen)
    {
        _taps.push_back({screen, false});
        _taps.push_back({screen, true});
    }
    void PressChatKey() { _chatKeys++; }
    void PressCancel() { _cancels++; }
    float pendingYaw = 0, pendingPitch = 0, pendingZoom = 0;

    std::optional<Base::Vec2> TryGetTap() override;
    ZelkCameraDelta GetCameraDelta() override;
    bool DispatchUiTaps() const override { return true; }
    bool ChatKeyPressed() override { return Take(_chatKeys); }
    bool CancelPressed() override { return Take(_cancels); }
    bool LastTapDouble() const override { return _lastTapDouble; }

private:
    // Uses up one press per call: with 2 pending, two calls return true and the third false.
    static bool Take(int& pending) { return pending > 0 && pending--; }

    std::deque<std::pair<Base::Vec2, bool>> _taps;    // and whether each ends a double one
    int _chatKeys = 0, _cancels = 0;
    bool _lastTapDouble = false;
};

}
