#pragma once

#include "Engine/Core/Time.h"

#include <array>

namespace Zelk::Game {

/// In a crowd, what needn't be noticed at once is looked for in every third frame, for each unit in another one.
///
///     _turns.Next(client->Others.Count());    // once a frame
///     if (_turns.Has(avatar.crid))
///         Look(avatar, _turns.Seconds());    // since its last turn
class Turns {
public:
    void Next(size_t units)
    {
        constexpr size_t crowd = 30;
        _every = units > crowd ? uint32_t(_passed.size()) : 1;
        _passed[++_frame % _passed.size()] = Engine::Time::Delta();
    }
    bool Has(uint32_t crid) const { return (crid + _frame) % _every == 0; }
    float Seconds() const { return _every == 1 ? _passed[_frame % _passed.size()] : _passed[0] + _passed[1] + _passed[2]; }

private:
    std::array<float, 3> _passed{};
    uint32_t _frame = 0, _every = 1;
};

}
