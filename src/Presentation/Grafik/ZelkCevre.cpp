/*
 * Records how a scene's sun, air, terrains and water came, lays a profile's look for a quality
 * tier over them and can put them back. Capture fills _o, which the other steps read. Apply offers
 * the map to the outside weather, lights it itself if that declines, then does ground and water,
 * and returns to night last if it was on. Apply works from the recorded values and not from its
 * last result, so it can be repeated. Restore keeps the record, while Forget drops it along with
 * the weather objects and the sky.
 */
#include "Presentation/Grafik/ZelkCevre.h"

#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Switch.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/SceneContents.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Terrain/Terrain.h"
#include "Presentation/Grafik/Shades.h"
#include "Presentation/Grafik/ZelkCevreProfili.h"
#include "Presentation/Grafik/ZelkCim.h"
#include "Presentation/Grafik/ZelkGrafik.h"
#include "Presentation/Grafik/ZelkMobilKalite.h"
#include "Presentation/Grafik/ZelkZemin.h"

namespace Zelk::Grafik {

using namespace Engine;
using Kopru::ZelkHaricHava;
using Shades::Times;

namespace {

constexpr const char* SkyShader = "ZELK/Gokyuzu";
constexpr Color ClearBlue{0.26f, 0.45f, 0.8f, 1};
constexpr float DarkestHorizon = 0.52f, SunFocus = 8;

Ref<Light> SunOf(Scene& scene)
{
    // The environment may name a sun of another scene. That one is passed over for the first
    // directional light found here.
    if (const Ref<Light> sun = Environment::Of(scene).Sun; sun && &sun->MyNode().Scene() == &scene)
        return sun;
    for (const Ref<Light>& light : AllIn<Light>(scene))
        if (light->Kind == Light::Kind::Directional)
            return light;
    return nullptr;
}

float MeanHeight(const Terrain& terrain)
{
    constexpr int side = 9;
    const Vec3 corner = terrain.MyNode().WorldPosition(), size = terrain.Size();
    float sum = 0;
    // Takes 81 samples in the middle of equal squares, so none lies on the border: along a side of
    // 900 they are at 50, 150 and so on to 850.
    for (int i = 0; i < side; i++)
        for (int j = 0; j < side; j++)
            sum += terrain.SampleHeight(corner + Vec3{size.X * (float(i) + 0.5f) / side, 0, size.Z * (float(j) + 0.5f) / side});
    return corner.Y + sum / (side * side);
}

void SetIf(Material& material, Property name, const Color& value)
{
    if (material.Has(name))
        material.SetColor(name, value);
}

// The number travels as the first component of a colour, so 0.5 is set as (0.5, 0, 0, 0).
void SetIf(Material& material, Property name, float value) { SetIf(material, name, Color{value, 0, 0, 0}); }

}

std::optional<ZelkCevre::Original> ZelkCevre::_o;

std::optional<std::string> ZelkCevre::Map() { return Captured() ? std::optional(_o->scene->Name) : std::nullopt; }

// ---- the map as it came

Vec3 ZelkCevre::Original::SunDirection() const { return hasSun ? sunRot * Vec3{0, 0, 1} : Shades::UsualSun; }

void ZelkCevre::Original::PutSunBack() const
{
    if (!sun)
        return;
    sun->SetEnabled(sunEnabled);
    sun->Color = sunColor;
    sun->Intensity = sunIntensity;
    sun->ShadowMode = sunShadows;
    // sunRot is a rotation in the world, but SetRotation works relative to the parent, whose own
    // rotation must be taken out first.
    sun->MyNode().SetRotation(sun->MyNode().Parent() ? sun->MyNode().Parent()->WorldRotation().Inverse() * sunRot : sunRot);
}

void ZelkCevre::Capture(const Ref<Scene>& scene)
{
    // A second capture of the same scene would record our changes as the map's own look.
    if (Captured() && _o->scene == scene)
        return;
    // The earlier map is put back while its record still exists.
    Restore();
    _o.reset();
    Night = false;
    if (!scene)
        return;

    Original map{.scene = scene, .sun = SunOf(*scene), .air = Environment::Of(*scene)};
    const auto terrains = AllIn<Terrain>(*scene);
    // A scene with neither sun nor terrain is not captured, and Apply then just switches the
    // effects off.
    if (!map.sun && terrains.empty())
        return;
    if (map.sun) {
        map.hasSun = true;
        map.sunEnabled = map.sun->Enabled();
        map.sunColor = map.sun->Color;
        map.sunIntensity = map.sun->Intensity;
        map.sunRot = map.sun->MyNode().WorldRotation();
        map.sunShadows = map.sun->ShadowMode;
    }
    for (const Ref<Terrain>& terrain : terrains) {
        map.terrains.emplace_back(terrain, terrain->Material());
        // The mean over all terrains: two at heights 10 and 20 add 5 and 10 and give 15.
        map.groundY += MeanHeight(*terrain) / float(terrains.size());
    }
    // Water is known by the prefix of its node's name alone.
    for (const Ref<MeshRenderer>& renderer : AllIn<MeshRenderer>(*scene))
        if (renderer->MyNode().Name.starts_with("Su_"))
            map.waters.emplace_back(renderer, renderer->Material());
    // Stored last, so Captured does not become true for a half-filled record.
    _o = std::move(map);
}

void ZelkCevre::Restore()
{
    // Goes before the test, since lamps and glow have to end even if no map is captured.
    EndNight();
    if (!Captured())
        return;
    _o->PutSunBack();
    Environment::Of(*_o->scene) = _o->air;    // not the active one: by now that may be the next map's
    for (const auto& [terrain, material] : _o->terrains)
        if (terrain) {
            terrain->SetMaterial(material);
            ZelkCim::Restore(terrain);
            ZelkZemin::Arazi(terrain, false);
        }
    for (const auto& [water, material] : _o->waters)
        if (water) {
            water->SetMaterial(material);
            water->SetBlock({});
            // Zero metres brings back the mesh that the water had before it was cut.
            Subdivide(water, 0);
        }
}

void ZelkCevre::Forget()
{
    // The order matters: Restore reads the record that is reset next, and HariciBirak hands the
    // weather its object, which is destroyed after that.
    Restore();
    _o.reset();
    Night = false;
    HariciBirak();
    for (const auto& [_, object] : std::exchange(_hariciler, {}))
        if (object)
            object->DestroyNow();
    _sky = nullptr;
    SuTemizle();
    Shader::Globals().SetVector(IdSisRenk, {});
}

// ---- light

std::shared_ptr<const ZelkCevreProfili> ZelkCevre::Profile()
{
    const ZelkGrafikAyar* const ayar = ZelkGrafikAyar::Instance();
    const auto profile = ayar ? ayar->ProfileFor(_o->scene->Name) : nullptr;
    // A plain default profile stands in when there are no settings or none for this map, so
    // callers need no null test.
    return profile ? profile : std::make_shared<ZelkCevreProfili>();
}

Color ZelkCevre::Brighten(const Color& color, float leastLuminance)
{
    // Scaling keeps the hue: a luminance of 0.26 with a least of 0.52 doubles the colour. Near
    // black the factor would grow without bound, so such colours stay as they are.
    const float luminance = Shades::Luminance(color);
    return luminance > 0.001f && luminance < leastLuminance ? Times(color, leastLuminance / luminance) : color;
}

ZelkCevre::SkyColors ZelkCevre::SkyOf(const Color& horizon, const Color& top)
{
    return {top, horizon, Lerp(horizon, _o->air.AmbientGround, 0.6f)};
}

Color ZelkCevre::FogOf(const ZelkCevreProfili& profile, const Color& horizon)
{
    return Lerp(_o->air.FogColor, horizon, Base::Clamp01(profile.sisRenkUyum));
}

void ZelkCevre::Apply(const Kademe& tier)
{
    // With no map the weather is let go, records of vanished waters are dropped and the fog colour
    // is zeroed.
    if (!Captured()) {
        HariciBirak();
        SuTemizle();
        return Shader::Globals().SetVector(IdSisRenk, {});
    }
    const auto profile = Profile();
    const Environment& own = _o->air;
    // Unless the profile sets its own colours, the horizon lies 55% of the way from the map's fog
    // to its ambient sky made a fifth brighter.
    const Color horizon = profile->renkleriEz ? profile->ufukRenk : Lerp(own.FogColor, Times(own.AmbientSky, 1.2f), 0.55f);
    const SkyColors sky =
        SkyOf(Brighten(horizon, DarkestHorizon), profile->renkleriEz ? profile->ustRenk : Lerp(own.AmbientSky, ClearBlue, 0.6f));

    // The flag must be set before the lines below, since the texture call, the choice of lighting
    // and SetNight go by it. A refusal also puts the weather's object away.
    if (!(HariciAktif = HandOver(*profile, tier, sky)))
        HariciBirak();
    Base::Guard::Run("ZelkMobilKalite.HavaDokulari", [] { ZelkMobilKalite::HavaDokulari(HariciAktif); });
    if (HariciAktif) {
        // The weather shines with a light of its own, and the map's would add a second. The map's
        // fog and ours go off for the same reason.
        if (_o->sun)
            _o->sun->SetEnabled(false);
        Environment::Of(*_o->scene).FogMode = Environment::Fog::Off;
        Shader::Globals().SetVector(IdSisRenk, {});
    } else
        LightByDay(*profile, tier, sky);
    ApplyGround(*profile, tier);
    ApplyWater(*profile, tier, sky);
    // Comes last because it writes over the daylight just set. SetNight does not call Apply when
    // turning night on, so the two do not go round in circles.
    if (Night)
        SetNight(true, &tier);
}

void ZelkCevre::LightByDay(const ZelkCevreProfili& profile, const Kademe& tier, const SkyColors& sky)
{
    // The whole environment goes back to its recorded state first; otherwise the factors below
    // would pile up with each call.
    Environment& air = Environment::Of(*_o->scene) = _o->air;
    if (_o->sun) {
        _o->PutSunBack();
        // Multiplies the intensity that PutSunBack has just reset. Without that the sun would
        // change at every Apply.
        _o->sun->Intensity *= profile.gunesCarpan;
        // A sun that cast no shadows gets none; any other kind becomes soft.
        _o->sun->ShadowMode = _o->sunShadows == Light::Shadows::None ? Light::Shadows::None : Light::Shadows::Soft;
        if (!air.Sun)
            air.Sun = _o->sun;
    }
    for (Color* ambient : {&air.AmbientSky, &air.AmbientEquator, &air.AmbientGround})
        *ambient = Times(*ambient, profile.ortamCarpan);
    // Without this setting the map keeps its own sky and fog colour, which were put back above.
    if (tier.gokyuzu) {
        BuildSky(profile, sky);
        if (_sky)
            air.Sky = _sky;
        air.FogColor = FogOf(profile, sky.horizon);
    }

    PropertyBlock& values = Shader::Globals();
    values.SetColor(IdSisRenk, air.FogColor.WithAlpha(tier.yukseklikSisi ? profile.sisMaks : 0));
    // The third value is the height where the fog has its base: a mean ground of 12 with a shift
    // of -2 gives 10.
    values.SetVector(IdSisParam, {tier.sisCarpan * profile.sisYogunluk, profile.sisDusus, _o->groundY + profile.sisTabanKayma,
                                  profile.sisBaslangic});
    // The alpha is not opacity here but carries SunFocus. A map without a sun gets black, and so
    // no glow.
    values.SetColor(IdSisGunes, Times(_o->sunColor, _o->hasSun ? profile.sisGunesSacilim : 0).WithAlpha(SunFocus));
}

void ZelkCevre::BuildSky(const ZelkCevreProfili& profile, const SkyColors& sky)
{
    const auto shader = profile.gokyuzu ? profile.gokyuzu->Shader() : Shader::Find(SkyShader);
    // A copy is painted, so the profile's material keeps its own values. It is made anew when the
    // shader differs, and stays null if no shader is found; then LightByDay leaves the map's sky
    // in place.
    if (!_sky || _sky->Shader() != shader)
        _sky = profile.gokyuzu ? profile.gokyuzu->Copy() : shader ? std::make_shared<Material>(shader) : nullptr;
    if (!_sky)
        return;
    PaintSky(sky, false);
    // Without a sun the material keeps the sun colour that it came with.
    if (_o->hasSun)
        SetIf(*_sky, "_GunesRenk", _o->sunColor);
    if (_sky->Has("_BulutDoku")) {
        _sky->SetTexture("_BulutDoku", profile.bulutDoku);
        SetIf(*_sky, "_BulutDokuVar", profile.bulutDoku ? 1.0f : 0.0f);
    }
    SetIf(*_sky, "_BulutKapsam", profile.bulutKapsam);
    SetIf(*_sky, "_Parlaklik", profile.gokParlaklik);
}

// Serves day and night alike. The caller must have made sure that _sky exists; names that the
// shader lacks are skipped.
void ZelkCevre::PaintSky(const SkyColors& sky, bool night)
{
    SetIf(*_sky, "_UstRenk", sky.top);
    SetIf(*_sky, "_UfukRenk", sky.horizon);
    SetIf(*_sky, "_YerRenk", sky.ground);
    SetIf(*_sky, "_Gece", night ? 1.0f : 0.0f);
}

// ---- the outside weather

Kopru::ZelkHavaHarita ZelkCevre::Veri(const ZelkCevreProfili& profile, const Kademe& tier, const Color& horizon, const Color& top)
{
    // The recorded air is used and not the live one, in which Apply switches the fog off once the
    // weather has taken over. value() throws when no map is captured.
    const Environment& air = _o.value().air;
    const SkyColors sky = Night ? NightSky : SkyOf(horizon, top);
    // The sun's fields keep the values of the day even at night, and kademe is 0 when CurrentIndex
    // is below it.
    Kopru::ZelkHavaHarita map{
        .harita = _o->scene->Name,
        .kademe = std::max(ZelkGrafik::CurrentIndex, 0),
        .gece = Night,
        .gunesYon = _o->SunDirection(),
        .gunesRenk = _o->sunColor,
        .gunesSiddet = _o->sunIntensity * profile.gunesCarpan,
        .golge = _o->sunShadows != Light::Shadows::None,
        .ortamUst = Times(air.AmbientSky, profile.ortamCarpan),
        .ortamOrta = Times(air.AmbientEquator, profile.ortamCarpan),
        .ortamAlt = Times(air.AmbientGround, profile.ortamCarpan),
        .sis = air.FogMode != Environment::Fog::Off,
        .sisRenk = Night ? NightFog : FogOf(profile, horizon),
        .sisBaslangic = air.FogStart,
        .sisBitis = air.FogEnd,
        .gokUst = sky.top,
        .gokUfuk = sky.horizon,
        .gokYer = sky.ground,
        .yukSisYogunluk = tier.yukseklikSisi ? profile.sisYogunluk * tier.sisCarpan : 0,
        .yukSisDusus = profile.sisDusus,
        .yukSisTaban = _o->groundY + profile.sisTabanKayma,
        .yukSisMaks = profile.sisMaks,
        .geceVar = Night,
        .bulut = profile.bulutKapsam,
        .haritaGunes = _o->sun,
    };
    if (Night) {
        const auto [direction, light, ambient] = Gece();
        map.geceYon = direction, map.geceIsik = light, map.geceOrtam = ambient;
        // Replaces the daylight ambient filled in above, with the same shares for the sides and
        // the ground that LightByNight uses.
        map.ortamUst = ambient, map.ortamOrta = Times(ambient, NightEquator), map.ortamAlt = Times(ambient, NightGround);
    }
    return map;
}

const Base::Switch ZelkCevre::WithoutWeather("-zelkHavaKapali", "maps have no weather of their own");

bool ZelkCevre::HandOver(const ZelkCevreProfili& profile, const Kademe& tier, const SkyColors& sky)
{
    const auto weather = WithoutWeather.IsGiven() ? nullptr : ZelkHaricHava::Aktif;
    if (!profile.haricSistem || !profile.haricKalip || !weather || !tier.haricHava)
        return false;
    // The reference points into the map, so a clone made below is stored there at once. Later
    // calls with the same template find it and use it again.
    Ref<Node>& object = _hariciler[profile.haricKalip];
    // Another template's object is let go before this one takes its place.
    if (object != _harici)
        HariciBirak();
    if (!object) {
        object = profile.haricKalip->Clone();
        object->Name = "_ZelkHariciCevre";
        // The object outlives the map it was made for; Forget destroys it.
        object->SurviveSceneLoads();
    }
    _harici = object;

    // Stays false if the call does not get as far as an answer, and the map is then lit by our own
    // sky.
    bool isTaken = false;
    Base::Guard::Run("ZelkHaricHava.Uygula",
                     [&] { isTaken = weather->Uygula(_harici, Veri(profile, tier, sky.horizon, sky.top)); });
    if (!isTaken)
        UyarBirKez("harici hava sistemi kullanılamadı (" + weather->Ad() + "): ZELK gökyüzü");
    return isTaken;
}

void ZelkCevre::HariciBirak()
{
    HariciAktif = false;
    if (!_harici)
        return;
    if (const auto weather = ZelkHaricHava::Aktif)
        Base::Guard::Run("ZelkHaricHava.Birak", [&] { weather->Birak(_harici); });
    // Put to sleep and not destroyed, as HandOver may want the same object again.
    _harici->SetActive(false);
}

void ZelkCevre::UyarBirKez(const std::string& text)
{
    static std::set<std::string> written;
    // insert reports true for a new text only, so each message is written once while the program
    // runs, however many maps or tiers repeat it.
    if (written.insert(text).second)
        Base::Log::Warning("[ZELK-GRAFIK] {0}", text);
}

// ---- the ground

void ZelkCevre::ApplyGround(const ZelkCevreProfili& profile, const Kademe& tier)
{
    const ZelkGrafikAyar* const ayar = ZelkGrafikAyar::Instance();
    // Null when the tier or the settings offer no finer material. Each terrain then gets its own
    // back, which also undoes an earlier, higher tier.
    const auto fine = tier.araziShader && ayar ? ayar->araziMalzeme : nullptr;
    Ref<Terrain> first;
    for (const auto& [terrain, own] : _o->terrains) {
        if (!terrain)
            continue;
        // The first terrain that still exists is the one that Susle gets, or null when none is
        // left.
        if (!first)
            first = terrain;
        terrain->SetMaterial(fine ? fine : own);
        // Read after SetMaterial, as it depends on the material now in use.
        terrain->DrawInstanced = terrain->Material() && terrain->Material()->Instancing;
        ZelkCim::Apply(_o->scene, terrain, &profile, tier.cimYogunluk, tier.cimMesafe);
        ZelkZemin::Arazi(terrain, fine != nullptr);
        if (!fine)
            MatTerrainLit(*terrain);
    }
    ZelkZemin::Susle(_o->scene, first);
}

/// On phones a layer without a mask would mirror the sky in blotches.
void ZelkCevre::MatTerrainLit(Terrain& terrain)
{
    if (!Application::IsMobile() || !terrain.Data())
        return;
    // Made once and shared by the layers. It is held by a reference to a heap object that is not
    // deleted, so no destructor runs for it when the program ends.
    static const auto& mask = *new auto(std::make_shared<Texture>(Picture(2, 2, {0, 255, 0, 0})));
    mask->Name = "U5MatMaske";
    std::vector<TerrainData::Layer> layers = terrain.Data()->Layers();
    int changed = 0;
    for (TerrainData::Layer& layer : layers)
        if (!layer.Mask) {
            layer.Mask = mask;
            // With both ends of the remap equal, what is sampled from the mask makes no
            // difference: the result is (0, 1, 0, 0).
            layer.MaskRemapMin = layer.MaskRemapMax = {0, 1, 0, 0};
            layer.Smoothness = layer.Metallic = 0;
            changed++;
        }
    // Layers treated before have a mask now, so a repeated call ends here and does not set the
    // layers again.
    if (!changed)
        return;
    terrain.Data()->SetLayers(std::move(layers));
    Base::Log::Info("[ZELK-CEVRE] U5 arazi katmanları mat (TerrainLit, {0} katman: yansıma lekesi yok)", changed);
}

}
