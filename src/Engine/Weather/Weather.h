#pragma once

#include "Engine/Core/Node.h"
#include "Engine/Render/Light.h"

#include <array>
#include <optional>

namespace Zelk::Engine {

/// Light, sky, fog and clouds at one moment. Colours are as displayed, lengths in metres.
struct Atmosphere {
    struct Lamp {
        Engine::Color Color;
        float Intensity = 0;
        Light::Shadows Shadows = Light::Shadows::Soft;
        float ShadowStrength = 1;
    };
    struct Gradient {
        Color Zenith, Horizon, Ground;
    };
    struct FogStop {
        Engine::Color Color;
        float Density = 0, Start = 0;    // how much it hides at that distance
    };
    struct FogTone {
        Engine::Color Color;
        float Density = 1;
    };
    struct LowFog {
        Engine::Color Color;
        float Falloff = 16, Base = 0, Density = 0;    // each Falloff above the base leaves a third of the density
    };
    struct FogCeiling {
        float Density = 1, Height = 120, Smoothness = 120;    // what lies above it stands clear of the fog
    };
    struct CloudColors {
        Color Volume, Cumulus, Altocumulus, Cirrus;    // where the light falls on them
    };

    Lamp Sun, Moon;
    Gradient Ambient, Sky;
    float AmbientIntensity = 1;
    std::array<FogStop, 5> Fog;    // from near to far
    Color SunFlare;
    FogTone SunSide, FarSide;    // multiply the fog towards the light, and away from it
    LowFog HeightFog;
    FogCeiling BaseFog;
    CloudColors Clouds;
    float CloudHeight = 600;    // of the bottom of volume clouds
    Color Sunshafts;

    static Atmosphere At(float daylight);    // the weather's own: 0 by night, 1 by day
};

/// The part of a Weather that makes its atmosphere anew in each frame, for others to change before it is used.
class WeatherAtmosphere : public Component {
public:
    Atmosphere Now;
    Base::Event<Atmosphere&> Blended;
};

/// The part of a Weather that knows the time of day.
class WeatherClock : public Component {
public:
    static constexpr float Midnight = 0, Noon = 0.5f;

    float Now = Noon;            // share of the day
    float Speed = 1 / 1200.f;    // days a second
    bool Paused = false;

    float Daylight() const;    // 0 .. 1
    void Update() override;
};

/// Below a Weather: the clouds drift along its node's +z.
class WindZone : public Component {
public:
    float Speed = 6;    // metres a second

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("speed", &WindZone::Speed);
    }
};

/// Beside a camera.
class WeatherCamera : public Component {
public:
    bool Exclude = true;    // it draws no weather
};

/// Sky, clouds, fog, sun and moon for the whole world, while it is active. It lights the active scene and tells the shaders how
/// the air looks; the layers themselves are drawn by passes (WeatherPasses.h).
class Weather : public Component {
public:
    static constexpr int Order = 9000;

    struct Coverage {    // each 0 .. 1
        float Cumulus = 0.4f, Altocumulus = 0.2f, Cirrus = 0.2f, Contrails = 0.3f, Fog = 1, HeightFog = 1;
    };

    Ref<Light> Sun, Moon;
    float Mountains = 0.2f;    // how high they reach over the horizon; 0: there are none
    Coverage Cover;
    Base::Event<> Updating;    // in each frame: the lights are set, the cover is not yet used

    static Ref<Weather> Current();

    void ResetQuality();    // takes over the settings' downsampling
    int CloudDownsampling() const { return _cloudDownsampling; }
    int FogDownsampling() const { return _fogDownsampling; }

    void Rebuild();    // now, rather than at the end of the updates

    void Enable() override;
    void Disable() override;
    void LateUpdate() override { Rebuild(); }

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("sun", &Weather::Sun);
        visit("moon", &Weather::Moon);
        visit("mountains", &Weather::Mountains);
    }

private:
    void Shine(const Atmosphere& air, float time) const;
    void Publish(const Atmosphere& air, float daylight) const;

    int _cloudDownsampling = 2, _fogDownsampling = 2;
};

}
