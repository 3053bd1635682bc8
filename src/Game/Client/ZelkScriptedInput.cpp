/*
 * Hands out queued taps one per call, oldest first, and camera movement that drops to zero once
 * read.
 */
#include "Game/Client/ZelkScriptedInput.h"

namespace Zelk::Game {

std::optional<Base::Vec2> ZelkScriptedInput::TryGetTap()
{
    // Set before the pop; an empty queue clears it too.
    _lastTapDouble = !_taps.empty() && _taps.front().second;
    if (_taps.empty())
        return std::nullopt;
    const Base::Vec2 at = _taps.front().first;
    _taps.pop_front();
    return at;
}

ZelkCameraDelta ZelkScriptedInput::GetCameraDelta()
{
    return {std::exchange(pendingYaw, 0), std::exchange(pendingPitch, 0), std::exchange(pendingZoom, 0)};
}

}
