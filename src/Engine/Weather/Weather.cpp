/*
 * Works out light, sky, fog and clouds for a time of day and passes them to the lights, the
 * scene's environment and the global shader values. The clock moves the time on; Rebuild turns it
 * into daylight, builds an Atmosphere from that, lets listeners in, then calls Shine and Publish.
 * Only the current Weather does so, the one enabled last, since the globals it writes exist once.
 */
#include "Engine/Weather/Weather.h"

#include "Base/Numbers.h"
#include "Engine/Assets/KnownComponent.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Environment.h"
#include "Engine/Render/Shader.h"
#include "Engine/Weather/WeatherSettings.h"

#include <numbers>

namespace Zelk::Engine {

namespace {

const KnownComponent<Weather> weather;
const KnownComponent<WeatherAtmosphere> atmosphere;
const KnownComponent<WeatherClock> clock;
const KnownComponent<WindZone> wind;

Ref<Weather> current;

/// The names in Shaders/Weather.values.
const struct {
    Property On{"_WeatherOn"}, Zenith{"_WeatherZenith"}, Horizon{"_WeatherHorizon"}, Ground{"_WeatherGround"};
    Property FogColors[5]{"_WeatherFog0", "_WeatherFog1", "_WeatherFog2", "_WeatherFog3", "_WeatherFog4"};
    Property FogStarts{"_WeatherFogStarts"}, Ceiling{"_WeatherFogCeiling"}, Flare{"_WeatherFlare"};
    Property SunSide{"_WeatherSunSide"}, FarSide{"_WeatherFarSide"}, MistColor{"_WeatherMistColor"}, Mist{"_WeatherMist"};
    Property Volume{"_WeatherVolume"}, Cumulus{"_WeatherCumulus"}, Altocumulus{"_WeatherAltocumulus"}, Cirrus{"_WeatherCirrus"};
    Property Shafts{"_WeatherShafts"}, Drift{"_WeatherDrift"}, Look{"_WeatherLook"};
} ids;

// A light that isn't set is passed over, so a scene may do without a sun or moon.
void Give(const Ref<Light>& light, const Atmosphere::Lamp& lamp, const Quat& rotation)
{
    if (!light)
        return;
    light->Color = lamp.Color;
    light->Intensity = lamp.Intensity;
    light->ShadowMode = lamp.Shadows;
    light->ShadowStrength = lamp.ShadowStrength;
    light->MyNode().SetWorldRotation(rotation);
}

}

// Blends from night at 0 to day at 1. The lamps cross over on the way: at 0.5 the sun has 0.6 and
// the moon 0.3.
Atmosphere Atmosphere::At(float daylight)
{
    const auto between = [&](const Color& night, const Color& day) { return Lerp(night, day, daylight); };
    // Serves the horizon, the distance fog and the height fog alike, so that far things fade into
    // the sky behind them.
    const Color fog = between({0.06f, 0.08f, 0.15f}, {0.76f, 0.83f, 0.89f});
    const Color cloud = between({0.25f, 0.3f, 0.44f}, {1.06f, 1.05f, 1.03f}), veil = between({0.17f, 0.21f, 0.33f}, {1, 1, 1});
    return {
        .Sun = {{1, 0.95f, 0.85f}, 1.2f * daylight},
        .Moon = {{0.6f, 0.7f, 0.95f}, 0.6f * (1 - daylight)},
        .Ambient = {between({0.25f, 0.3f, 0.5f}, {0.58f, 0.68f, 0.84f}), between({0.2f, 0.24f, 0.4f}, {0.55f, 0.58f, 0.62f}),
                    between({0.14f, 0.16f, 0.26f}, {0.4f, 0.38f, 0.33f})},
        .Sky = {between({0.02f, 0.035f, 0.09f}, {0.27f, 0.48f, 0.8f}), fog, between({0.03f, 0.04f, 0.06f}, {0.5f, 0.5f, 0.48f})},
        .Fog = {{{fog, 0, 0}, {fog, 0, 60}, {fog, 0.3f, 250}, {fog, 0.7f, 500}, {fog, 1, 900}}},
        .SunFlare = between({0.2f, 0.25f, 0.4f}, {1, 0.95f, 0.85f}),
        .HeightFog = {.Color = fog},
        .Clouds = {cloud, cloud, veil, veil},
        .Sunshafts = between({0.2f, 0.26f, 0.42f}, {1, 0.95f, 0.85f}),
    };
}

// Now is a share of the day, with midnight at 0. The factor 3 and the clamp make long days and
// nights with short twilights: 0 gives 0, 0.25 gives 0.5, 0.5 gives 1, and the change runs from
// about 0.223 to 0.277.
float WeatherClock::Daylight() const { return Base::Clamp01(0.5f - 3 * std::cos(Now * 2 * std::numbers::pi_v<float>)); }

void WeatherClock::Update()
{
    if (!Paused)
        Now = std::fmod(Now + Speed * Time::Delta(), 1.0f);
}

Ref<Weather> Weather::Current() { return current; }

void Weather::Enable() { current = this; }

void Weather::Disable()
{
    // If another Weather has taken over, it goes on using the globals, and switching them off here
    // would darken its work.
    if (current != this)
        return;
    current = {};
    Shader::Globals().SetFloat(ids.On, 0);
}

void Weather::ResetQuality()
{
    // Without settings the present values stay.
    if (const WeatherSettings* settings = WeatherSettings::Instance())
        _cloudDownsampling = settings->CloudDownsampling, _fogDownsampling = settings->FogDownsampling;
}

void Weather::Rebuild()
{
    const Ref<WeatherAtmosphere> air = MyNode().Find<WeatherAtmosphere>();
    // Shine and Publish dereference the settings unchecked and rely on this test.
    if (!air || current != this || !WeatherSettings::Instance())
        return;
    const Ref<WeatherClock> time = MyNode().Find<WeatherClock>();
    // Without a clock it is full day, with the sun at noon.
    const float daylight = time ? time->Daylight() : 1;
    air->Now = Atmosphere::At(daylight);
    // Raised before anything reads air->Now, so what a listener changes there reaches lights and
    // shaders. Updating comes after the lights, and changes made to Cover then still reach
    // Publish.
    air->Blended.Raise(air->Now);
    Shine(air->Now, time ? time->Now : WeatherClock::Noon);
    Updating.Raise();
    Publish(air->Now, daylight);
}

void Weather::Shine(const Atmosphere& air, float time) const
{
    const WeatherSettings& settings = *WeatherSettings::Instance();
    const auto rotationAt = [&](float share) {
        // The pitch is -90 at midnight, 0 at a quarter of the day and 90 at noon. Angles repeat,
        // so the moon's time, half a day ahead, may pass 1 without wrapping. Static lighting gives
        // both lamps the same rotation.
        return Quat::Euler(settings.StaticLighting ? settings.StaticRotation : Vec3{share * 360 - 90, 90, 0});
    };
    Give(Sun, air.Sun, rotationAt(time));
    Give(Moon, air.Moon, rotationAt(time + 0.5f));
    // The two lamps are set either way; only the environment is left alone.
    if (!settings.LightsTheScene)
        return;
    Environment& scene = Environment::Active();
    scene.AmbientMode = Environment::Ambient::Gradient;
    scene.AmbientSky = air.Ambient.Zenith, scene.AmbientEquator = air.Ambient.Horizon, scene.AmbientGround = air.Ambient.Ground;
    scene.AmbientIntensity = air.AmbientIntensity;
    // The brighter lamp counts as the sun, and a tie goes to Sun. With the values from
    // Atmosphere::At the moon leads below a daylight of one third, where 1.2 * d equals 0.6 * (1 -
    // d).
    scene.Sun = air.Moon.Intensity > air.Sun.Intensity ? Moon : Sun;
    scene.Sky = nullptr;
}

void Weather::Publish(const Atmosphere& air, float daylight) const
{
    const WeatherSettings& settings = *WeatherSettings::Instance();
    PropertyBlock& values = Shader::Globals();
    values.SetFloat(ids.On, 1);
    values.SetColor(ids.Zenith, air.Sky.Zenith);
    values.SetColor(ids.Horizon, air.Sky.Horizon);
    values.SetColor(ids.Ground, air.Sky.Ground);

    // Density travels in the colour's alpha, scaled by Cover. FogColors has five names, so Fog may
    // have no more entries than that.
    for (size_t i = 0; i < air.Fog.size(); i++)
        values.SetColor(ids.FogColors[i], air.Fog[i].Color.WithAlpha(air.Fog[i].Density * Cover.Fog));
    // A vector holds four numbers, so the first start travels as the last one of Ceiling.
    values.SetVector(ids.FogStarts, {air.Fog[1].Start, air.Fog[2].Start, air.Fog[3].Start, air.Fog[4].Start});
    values.SetVector(ids.Ceiling, {air.BaseFog.Density, air.BaseFog.Height, air.BaseFog.Smoothness, air.Fog[0].Start});
    values.SetColor(ids.Flare, air.SunFlare);
    values.SetColor(ids.SunSide, air.SunSide.Color.WithAlpha(air.SunSide.Density));
    values.SetColor(ids.FarSide, air.FarSide.Color.WithAlpha(air.FarSide.Density));
    values.SetColor(ids.MistColor, air.HeightFog.Color);
    // Falloff is sent as its reciprocal; the floor of 0.01 avoids a division by zero and caps the
    // result at 100.
    values.SetVector(
        ids.Mist, {air.HeightFog.Density * Cover.HeightFog, 1 / std::max(air.HeightFog.Falloff, 0.01f), air.HeightFog.Base, 0});

    values.SetColor(ids.Volume, air.Clouds.Volume.WithAlpha(Cover.Cumulus));
    values.SetColor(ids.Cumulus, air.Clouds.Cumulus.WithAlpha(Cover.Cumulus));
    values.SetColor(ids.Altocumulus, air.Clouds.Altocumulus.WithAlpha(Cover.Altocumulus));
    values.SetColor(ids.Cirrus, air.Clouds.Cirrus.WithAlpha(Cover.Cirrus));
    values.SetColor(ids.Shafts, air.Sunshafts);
    // Adds up the active wind zones below this node, and only the horizontal part is sent. Speed 3
    // along X and 4 along Z give a drift of 3 and 4, while equal opposite winds cancel out.
    Vec3 drift;
    for (const Component* each : TypeOf<WindZone>().Living)
        if (const Node& node = each->MyNode(); node.Active() && node.IsBelow(MyNode()))
            drift += node.Forward() * static_cast<const WindZone*>(each)->Speed;
    values.SetVector(ids.Drift, {drift.X, drift.Z, air.CloudHeight, Cover.Contrails});
    // The first number is the share of night: 1 at midnight, 0 at noon.
    values.SetVector(ids.Look, {1 - daylight, settings.SkyFog, settings.CloudFog, Mountains});
}

}
