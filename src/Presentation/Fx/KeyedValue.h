/*
 * Mixes the values of a track at a given moment: Seg finds the two keys around it, and KeyedValue
 * blends their values. Times must rise, and there must be a value for each time.
 */
#pragma once

#include "Base/Numbers.h"
#include "Engine/Core/Math.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace Zelk::Fx {

/// Two neighbouring keys, and how far a moment lies between them.
struct KeySegment {
    size_t a = 0, b = 0;
    float fraction = 0;
};

inline KeySegment Seg(const std::vector<float>& times, float x, bool loop)
{
    if (times.size() < 2)
        return {};
    // Wraps into the track: with a last key at 2, -0.5 becomes 1.5. A last key at zero leaves no
    // length to divide by.
    if (const float last = times.back(); loop && last > 1e-4f) {
        x = std::fmod(x, last);
        x += x < 0 ? last : 0;
    }
    if (x <= times[0])
        return {};
    // With keys at 0, 1 and 3, a moment of 2 gives keys 1 and 2 and the fraction 0.5.
    for (size_t i = 0; i + 1 < times.size(); i++)
        if (x < times[i + 1])
            return {i, i + 1, std::clamp((x - times[i]) / std::max(times[i + 1] - times[i], 1e-6f), 0.0f, 1.0f)};
    return {times.size() - 1, times.size() - 1, 0};
}

/// Straight between the keys; the first and the last hold outside of them.
template <typename Value>
Value KeyedValue(const std::vector<float>& times, const std::vector<Value>& values, float x, bool loop, const Value& withoutKeys)
{
    using Base::Lerp;
    if (values.empty())
        return withoutKeys;
    const KeySegment at = Seg(times, x, loop);
    return Lerp(values[at.a], values[at.b], at.fraction);
}

inline Engine::Color ColorOfArgb(uint32_t argb)
{
    return Engine::Color::Of(argb >> 16 & 0xFF, argb >> 8 & 0xFF, argb & 0xFF, int(argb >> 24));
}

}
