#pragma once

#include "Engine/Core/Math.h"

/// What the maps' own sky and the weather both reckon with.
namespace Zelk::Grafik::Shades {

constexpr Engine::Vec3 UsualSun{0.3f, -0.8f, 0.5f};    // where the light goes on a map without a sun
constexpr float Moonlight = 0.7f;

inline float Luminance(const Engine::Color& c) { return 0.299f * c.R + 0.587f * c.G + 0.114f * c.B; }
inline Engine::Color Times(const Engine::Color& c, float factor) { return c * Engine::Color{factor, factor, factor, factor}; }

}
