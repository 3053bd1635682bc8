/*
 * Turns a captured map to night and back. SetNight clears what an earlier night left, then has
 * either the outside weather or LightByNight set the light, and last puts point lights at lamps
 * from the night table, lantern models and fire effects. Moonlight comes from Gece, which mixes
 * the map's row in the table, or the defaults, with fixed colours. Without a captured map SetNight
 * just clears up and keeps the flag.
 */
#include "Presentation/Grafik/ZelkCevre.h"

#include "Base/Regex.h"
#include "Engine/Core/SceneContents.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Renderer.h"
#include "Game/Map/ZelkMapObject.h"
#include "Presentation/Fx/ZelkFxAmbient.h"
#include "Presentation/Grafik/Shades.h"
#include "Presentation/Grafik/ZelkGrafik.h"
#include "Presentation/PackagedRows.h"

namespace Zelk::Grafik {

using namespace Engine;
using Shades::Times;
namespace PackagedRows = Presentation::PackagedRows;

namespace {

constexpr int32_t FireFx[] = {71047, 100022, 100016, 80039, 64076, 80679, 12167};
constexpr Color Flame{1, 0.64f, 0.32f, 1};
constexpr float LanternRadius = 7, FireRadius = 8, LampsApart = 3, AheadOfCamera = 15, NightMist = 0.35f;
constexpr int32_t LampsWithoutTier = 16;

const Property IdEmiMap("_EmissionMap"), IdEmiCol("_EmissionColor"), IdBase("_BaseMap"), IdMask("_IsimaMaske");
const Property IdNight("_ZelkGece");    // for what keeps its own material: windows, water, a map's own sky

bool IsLantern(const std::string& model)
{
    // Matches anywhere in the name and in either case. "deng" counts unless "lu" or "zi" follows:
    // "shideng01" is a lantern, "dengzi" is not.
    static const Base::Regex Lantern("deng(?!lu|zi)|huopen|huoba|lazhu", Base::Regex::IgnoreCase);
    return Lantern.Matches(model);
}

Color ColorOf(std::string_view text)
{
    const Vec3 parts = PackagedRows::Vector(text);
    return {parts.X, parts.Y, parts.Z, 1};
}

std::map<std::string, ZelkCevre::NightData> ReadNights()
{
    std::map<std::string, ZelkCevre::NightData> nights;
    PackagedRows::Read("Zelk/grafik_gece", 4, [&](const Base::TextRow& row) {
        ZelkCevre::NightData night{PackagedRows::Vector(row.Text(1)), ColorOf(row.Text(2)), ColorOf(row.Text(3)), {}};
        // An entry is seven numbers: position, colour and radius. Shorter ones are skipped.
        for (const std::string_view entry : Base::Split(row.Text(4), ';', true))
            if (const std::vector<float> n = PackagedRows::Floats(entry); n.size() >= 7)
                night.lights.push_back({{n[0], n[1], n[2]}, {n[3], n[4], n[5], 1}, n[6]});
        nights[std::string(row.Text(0))] = std::move(night);
    });
    return nights;
}

/// Turns from one to the other, and takes on its length on the way.
Vec3 Swung(const Vec3& from, const Vec3& to, float share)
{
    const Vec3 a = from.Normalized(), b = to.Normalized(), axis = Cross(a, b);
    // The length of the cross product and the dot product are sine and cosine of the angle, so
    // atan2 stays exact near 0 and 180 degrees, where acos would not. For vectors at right angles
    // a share of 0.6 turns by 54 degrees.
    const float degrees = std::atan2(axis.Length(), Dot(a, b)) * 57.29578f;
    // Parallel or opposite vectors have no cross product to turn around. An axis square to the
    // first stands in, which opposite ones need to get across at all.
    const Vec3 around = axis.LengthSquared() > 1e-10f ? axis.Normalized() : Quat::Look(a) * Vec3{1, 0, 0};
    return Quat::AngleAxis(degrees * share, around) * a * std::lerp(from.Length(), to.Length(), share);
}

}

const ZelkCevre::NightData* ZelkCevre::NightFor(const std::string& map)
{
    // Read once at the first call and not changed afterwards, so the returned pointers stay valid.
    static const auto nights = ReadNights();
    const auto found = nights.find(map);
    return found == nights.end() ? nullptr : &found->second;
}

ZelkCevre::Moonlight ZelkCevre::Gece()
{
    // value() throws when no map is captured; the uses of _o after it rely on that.
    const NightData usual, *const row = NightFor(_o.value().scene->Name), &night = row ? *row : usual;
    // A direction shorter than 0.1 counts as not given, and the default takes its place.
    const Vec3 sun = _o->SunDirection(), own = night.dir.LengthSquared() > 0.01f ? night.dir.Normalized() : usual.dir;
    // The moon swings 60% of the way towards the sun's mirror image. Only x and z change sign, so
    // the light still falls from above: a sun of (0.3, -0.8, 0.5) gives (-0.3, -0.8, -0.5) as the
    // goal.
    return {Swung(own, {-sun.X, sun.Y, -sun.Z}, 0.6f), Lerp(night.diffuse, {0.55f, 0.66f, 0.95f, 1}, 0.65f),
            Times(Lerp(night.ambient, {0.12f, 0.16f, 0.3f, 1}, 0.55f), 2.4f)};
}

// Takes away lamps, glow and the night value, but leaves sun, ambient and fog as they are: Apply
// or Restore must follow to bring back the day.
void ZelkCevre::EndNight()
{
    if (_nightRoot)
        _nightRoot->DestroyNow();
    NightLightCount = 0;
    StopGlow();
    Shader::Globals().SetFloat(IdNight, 0);
}

void ZelkCevre::SetNight(bool on, const Kademe* tier)
{
    EndNight();
    // Set before the calls below, because Veri reads it, and Apply would come back here if it were
    // still true.
    Night = on;
    if (!Captured())
        return;
    if (!on)
        return Apply(tier ? *tier : ZelkGrafik::Current ? *ZelkGrafik::Current : Kademe());

    // Without a tier the weather is still told: the map's sun is off, and the weather's would shine on.
    const Kademe* const known = tier ? tier : ZelkGrafik::Current;
    // Black will do for horizon and top, since Veri uses NightSky and NightFog while Night is set.
    if (const auto weather = Kopru::ZelkHaricHava::Aktif; HariciAktif && _harici && known && weather)
        Base::Guard::Run("ZelkHaricHava.Uygula",
                         [&] { weather->Uygula(_harici, Veri(*Profile(), *known, {0, 0, 0, 1}, {0, 0, 0, 1})); });
    else
        LightByNight(tier);
    // LightByDay may have left the sun's glow in the fog.
    Shader::Globals().SetVector(IdSisGunes, {});
    Shader::Globals().SetFloat(IdNight, 1);
    PlaceLamps(FindLamps(tier && tier->malzemeYukselt), tier ? tier->geceIsikSiniri : LampsWithoutTier);
}

void ZelkCevre::LightByNight(const Kademe* tier)
{
    const auto [direction, light, ambient] = Gece();
    if (const Ref<Light> sun = _o->sun) {
        sun->MyNode().SetWorldRotation(Quat::Look(direction));
        sun->Color = light;
        sun->Intensity = Shades::Moonlight;
    }
    Environment& air = Environment::Of(*_o->scene);
    air.AmbientMode = Environment::Ambient::Gradient;
    air.AmbientSky = ambient, air.AmbientEquator = Times(ambient, NightEquator), air.AmbientGround = Times(ambient, NightGround);
    air.FogColor = NightFog;
    // Only a sky that BuildSky made is painted; another one has just the global night value to go
    // by.
    if (_sky && air.Sky == _sky)
        PaintSky(NightSky, true);
    // The alpha carries the strength of the mist, and 0 turns it off.
    Shader::Globals().SetColor(IdSisRenk, NightFog.WithAlpha(tier && tier->yukseklikSisi ? NightMist : 0));
}

// Also lights up the materials of the lanterns it finds when `glow` is set, so a call is more than
// a lookup.
std::vector<ZelkCevre::Lamp> ZelkCevre::FindLamps(bool glow)
{
    const NightData* const row = NightFor(_o->scene->Name);
    std::vector<Lamp> lamps = row ? row->lights : std::vector<Lamp>();
    for (const auto& thing : AllIn<Zelk::Map::ZelkMapObject>(*_o->scene)) {
        const auto renderers = IsLantern(thing->model) ? thing->MyNode().All<Renderer>() : std::vector<Ref<Renderer>>();
        if (renderers.empty())
            continue;
        // Starting from the first renderer's box keeps the world's origin out of it. The lamp then
        // sits in the middle of the whole model.
        Bounds around = renderers[0]->WorldBounds();
        for (const Ref<Renderer>& renderer : renderers) {
            around.Include(renderer->WorldBounds());
            if (glow)
                Glow(*renderer);
        }
        lamps.push_back({around.Center, Flame, LanternRadius});
    }
    for (const auto& group : AllIn<Fx::ZelkFxAmbient>(*_o->scene))
        for (const auto& effect : group->effects)
            if (effect && std::ranges::count(FireFx, effect->effectId))
                lamps.push_back({effect->MyNode().WorldPosition() + Vec3{0, 0.5f, 0}, Flame, FireRadius});
    return lamps;
}

void ZelkCevre::PlaceLamps(std::vector<Lamp> lamps, int32_t limit)
{
    const Ref<Camera> camera = Camera::Main();
    const Vec3 middle = camera ? camera->MyNode().WorldPosition() + camera->MyNode().Forward() * AheadOfCamera : Vec3();
    // Lamps nearest to a point 15 ahead of the camera come first, so the limit cuts off the far
    // ones. Without a camera the origin is that point. Equal distances keep the order of
    // FindLamps, with the table's lights in front.
    std::ranges::stable_sort(lamps, {}, [&](const Lamp& lamp) { return (lamp.position - middle).LengthSquared(); });
    _nightRoot = _o->scene->AddRoot("_ZelkGeceIsiklari");
    for (const Lamp& lamp : lamps) {
        if (NightLightCount >= limit)
            break;
        // Measured against placed lamps alone, and a skipped one does not use up the limit. With
        // lamps at 0, 2 and 4 in a row, taken in that order, 2 is dropped for being near 0, and 4
        // still gets its light.
        const auto isNear = [&](const auto& placed) { return Distance(placed->Position(), lamp.position) < LampsApart; };
        if (std::ranges::any_of(_nightRoot->Children(), isNear))
            continue;
        const Ref<Light> light = _nightRoot->AddChild("Fener")->Add<Light>();
        light->MyNode().SetPosition(lamp.position);
        light->Kind = Light::Kind::Point;
        light->Color = lamp.color;
        // A lantern's radius of 7 gives a range of 10.5; radii below 6 all end at 9.
        light->Range = std::max(lamp.radius * 1.5f, 9.0f);
        light->Intensity = 2.6f;
        NightLightCount++;
    }
}

void ZelkCevre::Glow(const Renderer& renderer)
{
    for (const auto& material : renderer.Materials()) {
        // Renderers can share a material. The set takes it once and tells StopGlow what to undo.
        if (!material || material->Shader()->Name() != "ZELK/Ortam" || !_glowing.insert(material).second)
            continue;
        material->SetTexture(IdEmiMap, material->Texture(IdBase));
        material->SetColor(IdEmiCol, {1.8f, 1.2f, 0.75f, 1});
        material->SetFloat(IdMask, 1);
        material->SetKeyword("_EMISSION", true);
    }
}

void ZelkCevre::StopGlow()
{
    // The exchange empties the set at once, so a second call finds nothing to do.
    for (const auto& material : std::exchange(_glowing, {})) {
        material->SetKeyword("_EMISSION", false);
        material->SetColor(IdEmiCol, {0, 0, 0, 1});
        material->SetFloat(IdMask, 0);
    }
}

}
