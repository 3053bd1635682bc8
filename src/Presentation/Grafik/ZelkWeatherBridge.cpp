/*
 * Lays a map's sun, fog, sky and cloud values over those of the engine's weather. Uygula stores
 * the map, selects a quality style, fixes the sun's direction and the clock, and subscribes to two
 * events of the weather. Atmosfer and Efekt answer these events by writing the stored values, as
 * long as _aktif is set. Birak clears that flag but keeps the subscriptions, so applying a map to
 * the same weather again needs no new binding. Kaydol reads the switches and registers the bridge
 * at the start.
 */
#include "Presentation/Grafik/ZelkWeatherBridge.h"

#include "Base/EnumName.h"
#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Switch.h"
#include "Base/Text.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Render/Environment.h"
#include "Engine/Render/Material.h"
#include "Engine/Weather/WeatherSettings.h"
#include "Presentation/Grafik/Shades.h"
#include "Presentation/Grafik/ZelkGrafik.h"

namespace Zelk::Grafik::Weather {

using Base::Format;
using Engine::Atmosphere;
using Engine::Color;
using Engine::Light;
using Engine::Node;
using Engine::Ref;
using Engine::Vec3;
using Engine::WeatherClock;
using Engine::WeatherSettings;

namespace {

const Engine::StartHook weatherBridgeHook("ZelkWeatherBridge", Engine::Wave::Earliest, &ZelkWeatherBridge::Kaydol);

constexpr float DarkSun = 0.35f;    // a map whose sun is darker gets the sky of the night
constexpr int ReportAfter = 30;     // updates

// The night's direction counts only if the map is a night map and has one. A vector shorter than
// 0.01 has no usable direction to normalize, so the usual sun stands in.
Vec3 LightDirection(const Kopru::ZelkHavaHarita& map)
{
    const Vec3 direction = map.gece && map.geceVar ? map.geceYon : map.gunesYon;
    return (direction.LengthSquared() < 0.0001f ? Shades::UsualSun : direction).Normalized();
}

void ReportLights()
{
    std::string line = "WEATHER tanı: ışıklar:";
    // The dashes and "ForcePixel" are fixed words that fill their fields; they are not read from
    // the light.
    for (const Ref<Light>& light : Engine::FindAll<Light>())
        if (light->Active())
            line += Format(" [{0} {1} i={2:0.###} gölge={3} çerez={4} mod={5} maske={6}]", light->MyNode().Name,
                           Base::EnumName(light->Kind), light->Intensity, Base::EnumName(light->ShadowMode), "-", "ForcePixel",
                           int32_t(light->LayerMask));
    const Engine::Environment& air = Engine::Environment::Active();
    // The engine has neither reflection probes nor keywords for all shaders.
    ZelkGrafik::Log(line
                    + Format(" | güneş {0}, ortam {1}, yansıma -, gök {2}", air.Sun ? air.Sun->MyNode().Name : "-",
                             Base::EnumName(air.AmbientMode), air.Sky ? air.Sky->Name : "-")
                    + " | global anahtar kelimeler: ");
}

}

const Base::Switch weatherTrials("-zelkWeatherDeney", "parts of the weather that are tried out, with commas between", "NAMES");
const Base::Switch weatherTells("-zelkWeatherTani", "the weather tells in the log what it does");

void ZelkWeatherBridge::Kaydol()
{
    const std::string words = weatherTrials.Value();
    const auto parts = Base::Split(words, ',', true);
    Deney.assign(parts.begin(), parts.end());
    Tani = weatherTells.IsGiven();
    Kopru::ZelkHaricHava::Aktif = std::make_shared<ZelkWeatherBridge>();
}

// Compares whole words: "bulutgolge" is not found when only "bulutgolgeac" was given.
bool ZelkWeatherBridge::DeneyVar(std::string_view word) { return std::ranges::count(Deney, word) > 0; }

bool ZelkWeatherBridge::ShaderVar()
{
    const WeatherSettings* const settings = WeatherSettings::Instance();
    return settings && settings->Materials.Sky && settings->Materials.Sky->Shader()->Supported();
}

bool ZelkWeatherBridge::Uygula(const Ref<Node>& object, const Kopru::ZelkHavaHarita& map)
{
    const Ref<Engine::Weather> weather = object ? object->FindBelow<Engine::Weather>(true) : nullptr;
    if (!weather || !ShaderVar())
        return false;
    // Must be stored before SelectStyle, which reads the level from _h.
    _h = map;
    _aktif = true;
    object->SetActive(true);

    WeatherSettings& settings = *WeatherSettings::Instance();
    // The result is an index into Stil and BulutOrnek, whose entry 0 is only a filler: level 0
    // becomes 1 (ZELK_Orta) and level 5 becomes 3 (ZELK_Ultra).
    const int style = std::clamp(map.kademe, 1, 3);
    if (style != _stil || weather != _bagli)    // each weather has a quality of its own
        SelectStyle(settings, *weather, style);
    settings.StaticLighting = settings.LightsTheScene = true;
    settings.StaticRotation = Engine::Quat::Look(LightDirection(map)).EulerAngles();
    settings.SkyFog = 0.2f;
    settings.CloudFog = 0.5f;

    // The map's own sun may lie below the object too, and is then left out.
    for (const Ref<Light>& light : object->All<Light>(true))
        if (map.haritaGunes && light->Kind == Light::Kind::Directional && light != map.haritaGunes)
            GolgeKopyala(*map.haritaGunes, *light);
    // The clock stands still, so the time of day is the one chosen here. A day map whose sun has a
    // luminance of 0.3 gets midnight as well, yet Atmosfer goes by gece alone and still lights it
    // with its sun.
    if (const Ref<WeatherClock> clock = weather->MyNode().Find<WeatherClock>()) {
        clock->Speed = 0;
        clock->Paused = true;
        clock->Now = map.gece || Shades::Luminance(map.gunesRenk) < DarkSun ? WeatherClock::Midnight : WeatherClock::Noon;
    }
    if (weather != _bagli && !Bind(weather))
        return false;
    weather->Rebuild();
    // Starts the count for the report on the lights anew, so each applied map can have one.
    _taniKare = 0;

    const Color& sun = map.gunesRenk;
    ZelkGrafik::Log(Format("WEATHER: {0} kademe {1} ({2}), {3}, güneş {4} x{5:0.##}, sis {6:0}-{7:0} m", map.harita, map.kademe,
                           Stil[size_t(style)], map.gece ? "gece" : "gündüz",
                           Format("RGBA({0:0.000}, {1:0.000}, {2:0.000}, {3:0.000})", sun.R, sun.G, sun.B, sun.A),
                           map.gunesSiddet, map.sisBaslangic, map.sisBitis));
    return true;
}

void ZelkWeatherBridge::SelectStyle(WeatherSettings& settings, Engine::Weather& weather, int index)
{
    const std::string_view name = Stil[size_t(index)];
    settings.Select(name);
    Engine::WeatherStyle* const style = settings.Style();
    // "bulutgolge" alone turns the shadows of the clouds off at every level; "bulutgolgeac" turns
    // them on, but alone only from level 3. With neither word the style keeps its own setting.
    if (style && (DeneyVar("bulutgolge") || (DeneyVar("bulutgolgeac") && _h.kademe >= 3)))
        style->CloudShadows = DeneyVar("bulutgolgeac");
    if (!style || style->Name != name)
        Uyar(Format("WEATHER stili yok: {0} (KurulumCli çalıştırılmamış)", name));
    // "hacim1" wins over "hacim4" if both are given.
    settings.CloudDownsampling = DeneyVar("hacim1") ? 1 : DeneyVar("hacim4") ? 4 : BulutOrnek[size_t(index)];
    settings.FogDownsampling = 2;
    weather.ResetQuality();
    _stil = index;
}

// Subscribes only once the atmosphere is found. On failure _bagli stays as it was, so the next
// Uygula for this weather tries again.
bool ZelkWeatherBridge::Bind(const Ref<Engine::Weather>& weather)
{
    const auto atmosphere = weather->MyNode().Find<Engine::WeatherAtmosphere>();
    if (!atmosphere) {
        Uyar("WEATHER: Atmosphere modülü yok");
        return false;
    }
    _blended = atmosphere->Blended.Subscribe([this](Atmosphere& air) { Atmosfer(air); });
    _updating = weather->Updating.Subscribe([this] { Efekt(); });
    _bagli = weather;
    return true;
}

void ZelkWeatherBridge::Birak(const Ref<Node>& object)
{
    _aktif = false;
    if (object)
        object->SetActive(false);
}

// Copies only how shadows fall and which layers are lit. Colour, power and the kind of shadow are
// set on the atmosphere by Atmosfer.
void ZelkWeatherBridge::GolgeKopyala(const Light& source, Light& target)
{
    if (Tani)    // near plane, resolution and softness belong to the quality level, not to a light
        ZelkGrafik::Log(Format("WEATHER ışık {0} ← harita güneşi {1}: güç {2:0.##}←{3:0.##}, bias {4:0.###}←{5:0.###}, "
                               "normal {6:0.###}←{7:0.###}, yakın ←, çöz ←, maske {8}←{9}, yumuşak ←",
                               target.MyNode().Name, source.MyNode().Name, target.ShadowStrength, source.ShadowStrength,
                               target.ShadowBias, source.ShadowBias, target.ShadowNormalBias, source.ShadowNormalBias,
                               int32_t(target.LayerMask), int32_t(source.LayerMask)));
    target.ShadowStrength = source.ShadowStrength;
    target.ShadowBias = source.ShadowBias;
    target.ShadowNormalBias = source.ShadowNormalBias;
    target.LayerMask = source.LayerMask;
}

// Most values are replaced, but the cloud colours are multiplied and the cloud height is added to.
// It therefore needs freshly blended values at each call; a second run over the same ones would
// tint and lift the clouds twice.
void ZelkWeatherBridge::Atmosfer(Atmosphere& air) const
{
    if (!_aktif)
        return;
    if (_h.gece) {
        air.Sun.Intensity = 0;
        air.Moon = {_h.geceIsik, Shades::Moonlight, Light::Shadows::Soft};
    } else {
        air.Sun = {_h.gunesRenk, _h.gunesSiddet, _h.golge ? Light::Shadows::Soft : Light::Shadows::None};
        air.Moon.Intensity = 0;
        // Dividing by the brightest channel leaves the hue without the power, and half of that is
        // mixed with white. A sun of (2, 1, 0.5) becomes (1, 0.5, 0.25) and tints with (1, 0.75,
        // 0.625). The 0.001 prevents a division by zero for a black sun.
        const float brightest = std::max({_h.gunesRenk.R, _h.gunesRenk.G, _h.gunesRenk.B, 0.001f});
        const Color tint = Lerp(Color{1, 1, 1, 1}, Shades::Times(_h.gunesRenk, 1 / brightest), 0.5f);
        for (Color* cloud : {&air.Clouds.Volume, &air.Clouds.Cumulus, &air.Clouds.Altocumulus, &air.Clouds.Cirrus})
            *cloud = *cloud * tint;
        air.Sunshafts = _h.gunesRenk;
    }
    // Has to follow the branches above, which replace a whole light at once.
    if (_h.haritaGunes)
        air.Sun.ShadowStrength = air.Moon.ShadowStrength = _h.haritaGunes->ShadowStrength;
    air.Ambient = {_h.ortamUst, _h.ortamOrta, _h.ortamAlt};
    air.AmbientIntensity = 1;
    air.Sky = {_h.gokUst, _h.gokUfuk, _h.gokYer};

    // Without fog the ramp moves out to 5000 and 6000. The end lies at least 1 beyond the start,
    // so the ramp can't be empty or run backwards. A fog from 100 to 400 gets the shares 0, 1/3,
    // 2/3 and 1 at 100, 200, 300 and 400, with the last two keys leaning towards the colour of the
    // horizon.
    const float start = _h.sis ? std::max(_h.sisBaslangic, 0.0f) : 5000, end = _h.sis ? std::max(_h.sisBitis, start + 1) : 6000;
    const Color& fog = _h.sisRenk;
    air.Fog = {{{fog, 0, 0},
                {fog, 0, start},
                {fog, 1.0f / 3, start + (end - start) / 3},
                {Lerp(fog, _h.gokUfuk, 0.125f), 2.0f / 3, start + 2 * (end - start) / 3},
                {Lerp(fog, _h.gokUfuk, 0.25f), 1, end}}};
    air.SunFlare = _h.gunesRenk;
    air.SunSide = air.FarSide = {Color{1, 1, 1, 1}, 1};
    // The map's falloff is turned into its inverse: 0.05 gives 20. One too near zero to divide by
    // gives 16.
    air.HeightFog = {fog, _h.yukSisDusus > 0.0001f ? 1 / _h.yukSisDusus : 16, _h.yukSisTaban, _h.yukSisYogunluk};
    air.BaseFog = {.Density = 1, .Height = _h.yukSisTaban + 120, .Smoothness = 120};
    // A base below zero doesn't lower the clouds.
    air.CloudHeight += std::max(_h.yukSisTaban, 0.0f);
}

void ZelkWeatherBridge::Efekt()
{
    if (!_aktif || !_bagli)
        return;
    if (!Deney.empty() || Tani)
        DeneyUygula();
    Engine::Weather::Coverage& cover = _bagli->Cover;
    // A value of 0.8 gives 0.8 cumulus, 0.4 cirrus and 0.48 altocumulus; anything above 1 counts
    // as 1.
    cover.Cumulus = Base::Clamp01(_h.bulut);
    cover.Cirrus = cover.Cumulus * 0.5f;
    cover.Altocumulus = cover.Cumulus * 0.6f;
    cover.Fog = cover.HeightFog = 1;
}

void ZelkWeatherBridge::DeneyUygula()
{
    Node& object = _bagli->MyNode();
    for (const Ref<Light>& light : object.All<Light>(true)) {
        if (DeneyVar("isik") && light->Intensity <= 0.0001f)
            light->SetEnabled(false);
        if (DeneyVar("golge"))
            light->ShadowMode = Light::Shadows::None;
    }
    if (DeneyVar("ruzgar"))
        for (const auto& zone : object.All<Engine::WindZone>())
            zone->MyNode().SetActive(false);
    // The count starts at -1 and stands still until a map is applied. It runs on past ReportAfter,
    // so the equality holds once for each applied map.
    if (Tani && _taniKare >= 0 && ++_taniKare == ReportAfter)
        ReportLights();
}

// One flag serves all texts: after a warning about a missing style, one about a missing atmosphere
// is not logged.
void ZelkWeatherBridge::Uyar(std::string_view text)
{
    if (!std::exchange(_uyarildi, true))
        Base::Log::Warning("[ZELK-GRAFIK] {0}", text);
}

}
