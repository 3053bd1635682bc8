#pragma once

#include <array>
#include <utility>

namespace Zelk::Settings {

/// What goes with a quality, for high, medium and low.
inline constexpr std::pair<const char*, std::array<float, 3>> QualityPresets[] = {
    {"r_ParticleLevel", {2, 1, 0}},        {"r_ChaTexQualityLevel", {2, 1, 1}}, {"r_EnableHDR", {1, 1, 0}},
    {"r_SceneTexQualityLevel", {2, 1, 0}}, {"r_ShadowLevel", {2, 1, 0}},        {"r_RenderWater", {2, 2, 0}}};

}
