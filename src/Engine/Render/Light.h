#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"

#include <cstdint>

namespace Zelk::Engine {

/// Light from far away along its node's +z, or from a point. The strongest directional light with shadows is the one that
/// casts them.
class Light : public Component {
public:
    enum class Kind : uint8_t { Directional, Point };
    enum class Shadows : uint8_t { None, Hard, Soft };

    Light::Kind Kind = Kind::Directional;
    Engine::Color Color;
    float Intensity = 1;
    float Range = 10;                   // of a point light: nothing beyond
    uint32_t LayerMask = 0xFFFFFFFF;    // which nodes it lights
    Light::Shadows ShadowMode = Shadows::None;
    float ShadowStrength = 1;
    float ShadowBias = 0.05f,
          ShadowNormalBias = 0.4f;    // towards the light and along the surface, against things that shade themselves

    void Enable() override;
    void Disable() override;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("kind", &Light::Kind);
        visit("color", &Light::Color);
        visit("intensity", &Light::Intensity);
        visit("range", &Light::Range);
        visit("layerMask", &Light::LayerMask);
        visit("shadows", &Light::ShadowMode);
        visit("shadowStrength", &Light::ShadowStrength);
        visit("shadowBias", &Light::ShadowBias);
        visit("shadowNormalBias", &Light::ShadowNormalBias);
    }
};

}
