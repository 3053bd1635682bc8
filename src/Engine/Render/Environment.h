#pragma once

#include "Engine/Core/Math.h"
#include "Engine/Core/Ref.h"

#include <cstdint>
#include <memory>

namespace Zelk::Engine {

class Light;
class Material;
class Scene;

/// Air and light of a scene. Every scene has its own; that of the active scene is in force for all cameras.
struct Environment {
    enum class Ambient : uint8_t { Flat, Gradient };    // flat: AmbientSky alone
    enum class Fog : uint8_t { Off, Linear, Exponential, ExponentialSquared };

    Ambient AmbientMode = Ambient::Gradient;
    Color AmbientSky{0.55f, 0.6f, 0.68f, 1}, AmbientEquator{0.45f, 0.46f, 0.48f, 1}, AmbientGround{0.3f, 0.28f, 0.26f, 1};
    float AmbientIntensity = 1;

    Fog FogMode = Fog::Off;
    Color FogColor{0.6f, 0.68f, 0.76f, 1};
    float FogStart = 50, FogEnd = 400;    // linear
    float FogDensity = 0.01f;             // the others

    std::shared_ptr<Material> Sky;    // none: the camera's background
    Ref<Light> Sun;                   // unset: the strongest directional light

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("ambient", &Environment::AmbientMode);
        visit("ambientSky", &Environment::AmbientSky);
        visit("ambientEquator", &Environment::AmbientEquator);
        visit("ambientGround", &Environment::AmbientGround);
        visit("ambientIntensity", &Environment::AmbientIntensity);
        visit("fog", &Environment::FogMode);
        visit("fogColor", &Environment::FogColor);
        visit("fogStart", &Environment::FogStart);
        visit("fogEnd", &Environment::FogEnd);
        visit("fogDensity", &Environment::FogDensity);
        visit("sky", &Environment::Sky);
        visit("sun", &Environment::Sun);
    }

    static Environment& Of(Scene& scene);
    static Environment& Active();
};

}
