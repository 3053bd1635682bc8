/*
 * Lays a phone's savings over the quality level in force and sets how much detail the water shader
 * may use. Uygula works out a profile and keeps it in Son, from which Kamera takes the drawing
 * distance, so cameras have to be passed to it after each change of tier. Apart from that, large
 * weather textures are unloaded while no weather is in use, and a map can be drawn once in four
 * directions so that its shaders are ready before play.
 */
#include "Presentation/Grafik/ZelkMobilKalite.h"

#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Switch.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/SceneContents.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Engine/Terrain/Terrain.h"
#include "Engine/Weather/Weather.h"
#include "Engine/Weather/WeatherSettings.h"
#include "Game/Start/ZelkMobileMode.h"
#include "Presentation/Grafik/ZelkCevreProfili.h"
#include "Presentation/Grafik/ZelkGrafik.h"

namespace Zelk::Grafik {

using namespace Engine;
using Base::Format;

namespace {

// Keeps the far distance each camera had before it was limited, so the limit can be lifted or
// worked out anew.
std::vector<std::pair<Ref<Camera>, float>> ownFar;    // of the cameras that are limited

bool _havaBirakildi = false;    // since the weather was last in use

bool HasWeather(const std::shared_ptr<const ZelkCevreProfili>& profile)
{
    return profile && profile->haricSistem && profile->haricKalip && profile->haricKalip->Root().FindBelow<Weather>(true);
}

/// The loaded textures that the installation's weather objects draw with; they all share the same.
std::vector<WeatherPicture*> Topla(const ZelkGrafikYerel& local)
{
    WeatherSettings* const settings = WeatherSettings::Instance();
    if (!settings
        || !(HasWeather(local.varsayilanCevre)
             || std::ranges::any_of(local.haritaCevre, &HasWeather, &ZelkGrafikAyar::HaritaCevre::profil)))
        return {};
    std::vector<WeatherPicture*> pictures{&settings->CloudShapes, &settings->CloudBillows};
    // Leaves out pictures without a texture, as HavaDokulari reads Loaded unchecked.
    std::erase_if(pictures, [](const WeatherPicture* picture) { return !picture->Loaded; });
    return pictures;
}

// Terrain with data decides alone if there is any; otherwise all renderers count together. A scene
// with neither gives nothing, and then no warming up takes place.
std::optional<Bounds> Extent(const Scene& scene)
{
    std::optional<Bounds> grounds, things;
    // The first box starts the union as it is. Starting from an empty box at the origin would
    // stretch the result to there.
    const auto add = [](std::optional<Bounds>& all, const Bounds& one) { all ? all->Include(one) : void(all = one); };
    for (const Ref<Terrain>& ground : AllIn<Terrain>(scene))
        if (const Vec3 corner = ground->MyNode().WorldPosition(); ground->Data())
            add(grounds, Bounds::Between(corner, corner + ground->Data()->Size()));
    for (const Ref<Renderer>& renderer : AllIn<Renderer>(scene))
        add(things, renderer->WorldBounds());
    return grounds ? grounds : things;
}

/// Lends a camera another view for just as long as it draws.
class Lookout {
public:
    // Two at once could each save the other's borrowed view as the camera's own and leave it
    // behind.
    static inline bool IsTaken = false;

    // Looks from 25 above the highest point in the middle of the map, and at least as far as its
    // diagonal plus 50: a map of 300 by 400 gives 550, unless the camera already sees farther.
    Lookout(Ref<Camera> camera, const Bounds& map)
        : Center{map.Center.X, map.Max().Y + 25, map.Center.Z},
          Far(std::max(camera->Far, std::hypot(map.Size().X, map.Size().Z) + 50)),
          _camera(camera)
    {
        IsTaken = true;
    }
    // Gives the view back even if the routine is dropped between the two render events.
    ~Lookout()
    {
        Geri();
        IsTaken = false;
    }

    const Vec3 Center;
    const float Far;
    // Direction -1 lends nothing; 0 to 3 are quarter turns. Drawn counts the renders for which the
    // view was really lent.
    int32_t Direction = -1, Drawn = 0;

private:
    struct Own {
        Vec3 Position;
        Quat Rotation;
        float FieldOfView, Far;
    };

    void IsitBasla(Camera& camera)
    {
        // With _own filled the view is already lent, and saving again would take the borrowed
        // values for the camera's own.
        if (&camera != _camera.Get() || Direction < 0 || _own)
            return;
        Node& node = camera.MyNode();
        // Must come before the node is moved. Each exchange reads the old value and sets the new
        // one in one step.
        _own = {node.Position(), node.Rotation(), std::exchange(camera.FieldOfView, 100), std::exchange(camera.Far, Far)};
        node.SetWorldPosition(Center);
        // Turns by 0, 90, 180 or 270 degrees, so the four views go once round the map.
        node.SetWorldRotation(Quat::Euler(25, float(Direction) * 90, 0));
        Drawn++;
    }
    void IsitBitir(Camera& camera)
    {
        if (&camera == _camera.Get())
            Geri();
    }
    void Geri()
    {
        // Emptying _own first makes a second call harmless, such as the one from the destructor.
        // The camera may have been destroyed meanwhile, hence the check.
        if (const auto own = std::exchange(_own, {}); own && _camera) {
            _camera->MyNode().SetPosition(own->Position);
            _camera->MyNode().SetRotation(own->Rotation);
            _camera->FieldOfView = own->FieldOfView;
            _camera->Far = own->Far;
        }
    }

    Ref<Camera> _camera;
    std::optional<Own> _own;
    // The handlers hold this object's address, so it must not move. Declared last, the
    // subscriptions end first, while the members their handlers use still exist.
    Base::Subscription _before = Camera::BeforeRender.Subscribe([this](Camera& camera) { IsitBasla(camera); });
    Base::Subscription _after = Camera::AfterRender.Subscribe([this](Camera& camera) { IsitBitir(camera); });
};

}

// Empty while no savings are in force.
std::optional<ZelkMobilKalite::Profil> ZelkMobilKalite::Son;

std::string ZelkMobilKalite::Profil::ToString() const
{
    // A negative number means that the profile leaves the value to the tier or the scene, so a
    // word is printed in its place.
    return Format("ölçek {0:0.00}, gölge {1}, çizim {2}, LOD {3}, kare sınırı {4}, derinlik dokusu {5}", renderScale,
                  golgeMesafe < 0 ? "kademe" : Format("{0:0} m", golgeMesafe),
                  cizimMesafe < 0 ? "sahne" : Format("{0:0} m", cizimMesafe),
                  lodBias < 0 ? "kademe" : Format("{0:0.0#}", lodBias), hedefFps, derinlikKapali ? "kapalı" : "kademe");
}

const Base::Switch phoneQuality("-zelkMobilKalite", "0: a desktop's picture, without a phone's savings", "0");
const Base::Switch warmsShaders("-zelkMobilIsit", "0: shaders aren't warmed up behind the loading picture", "0");
const Base::Switch phoneGround("-zelkMobilZemin", "1: a phone has the finer ground in its lowest quality too", "1");

bool ZelkMobilKalite::Acik() { return Game::ZelkMobileMode::On() && phoneQuality.Value() != "0"; }

bool ZelkMobilKalite::IsitAcik() { return Acik() && warmsShaders.Value() != "0"; }

// An index below 1 also covers -1, the state before a tier is in force.
bool ZelkMobilKalite::ZeminAtla() { return Acik() && ZelkGrafik::CurrentIndex < 1 && phoneGround.Value() != "1"; }

// Depends on its arguments alone. A screen with a short edge of 1080 gives 0.5 in tier 0, 0.83 in
// tier 1 and 1 above; one of 1440 would give 0.375 in tier 0 and is held at 0.5.
ZelkMobilKalite::Profil ZelkMobilKalite::Hesapla(int32_t tier, int32_t shortEdge, float lodBias, std::optional<float> scale,
                                                 std::optional<int32_t> frameRate)
{
    const bool isLowest = tier < 1;
    Profil profile{.derinlikKapali = isLowest};
    // A given scale goes before the screen's and may be as low as 0.3. NaN is turned away because
    // it would pass through clamp and spoil the rounding.
    if (scale && !std::isnan(*scale))
        profile.renderScale = std::clamp(*scale, 0.3f, 1.0f);
    else if (shortEdge >= 1)
        profile.renderScale = std::clamp((isLowest ? 540.0f : tier == 1 ? 900 : 1080) / float(shortEdge), 0.5f, 1.0f);
    profile.renderScale = float(Base::RoundToInt(profile.renderScale * 100)) / 100;
    if (tier <= 1) {
        // The smaller value wins, so a tier that already asks for less detail keeps its own.
        profile.lodBias = std::min(lodBias, isLowest ? 0.6f : 0.8f);
        profile.golgeMesafe = isLowest ? 20 : 30;
        profile.cizimMesafe = isLowest ? 300 : 400;
    }
    // An empty optional compares as less than any number, so a missing rate fails here just as
    // zero or a negative one does.
    if (frameRate > 0)
        profile.hedefFps = *frameRate;
    return profile;
}

const Base::Switch phoneScale("-zelkMobilOlcek", "how large a phone draws the world, against its screen: 0.7", "FACTOR");
const Base::Switch phoneRate("-zelkMobilFps", "frames a second on a phone", "COUNT");

void ZelkMobilKalite::Uygula(const ZelkGrafikAyar::Kademe* tier, int32_t index)
{
    // Dropping the profile also makes the next call of Kamera give a camera its own distance back.
    if (!tier || !Acik())
        return Son.reset();
    // The shorter edge makes the result the same for a phone held upright or sideways.
    Son = Hesapla(index, std::min(Screen::Width(), Screen::Height()), tier->lodBias, Base::ParseFloat(phoneScale.Value()),
                  Base::ParseInt(phoneRate.Value()));
    // These are the settings of the level active now, so the tier's level has to be chosen
    // beforehand.
    Quality::Settings& quality = Quality::Active();
    quality.RenderScale = Son->renderScale;
    // Can switch the depth texture off but not on: a level without one stays without.
    quality.DepthTexture = quality.DepthTexture && !Son->derinlikKapali;
    if (Son->golgeMesafe > 0)
        quality.ShadowDistance = Son->golgeMesafe;
    if (Son->lodBias > 0)
        quality.LodBias = Son->lodBias;
    Screen::SetTargetFrameRate(Son->hedefFps);
    Base::Log::Info("[ZELK-MOBIL] kalite profili (kademe {0}, ekran {1}x{2}): {3}", tier->ad, Screen::Width(), Screen::Height(),
                    Son->ToString());
}

void ZelkMobilKalite::Kamera(const Ref<Camera>& camera)
{
    if (!camera)
        return;
    // Restores the camera's own distance before limiting it again. With 1000 of its own and a
    // limit that goes from 300 to 400, it ends at 400; without this step it would stay at 300.
    // Entries of destroyed cameras are dropped on the way.
    std::erase_if(ownFar, [&](const auto& each) {
        if (each.first == camera)
            camera->Far = each.second;
        return !each.first || each.first == camera;
    });
    if (Son && Son->cizimMesafe > 0) {
        ownFar.emplace_back(camera, camera->Far);
        camera->Far = std::min(camera->Far, Son->cizimMesafe);
    }
}

int64_t ZelkMobilKalite::Tahmin(const Texture& texture)
{
    // Widened before multiplying, so large sizes don't overflow. Mips add about a third: 1024 by
    // 1024 in colour is 4194304 bytes, or 5592405 with them.
    const int64_t top = int64_t(texture.Width()) * texture.Height() * (texture.HasColors() ? 4 : 1);
    return texture.Mips() ? top * 4 / 3 : top;
}

const Base::Switch phoneKeepsWeather("-zelkMobilHavaTut", "1: a phone keeps the pictures of a weather that is off", "1");

void ZelkMobilKalite::HavaDokulari(bool weatherInUse)
{
    // Smaller textures stay loaded. One of 256 by 256 in colour without mips comes to exactly this
    // size and is still unloaded.
    constexpr int64_t worthIt = 256 * 1024;
    if (weatherInUse) {
        // Lets the next time without weather unload again.
        _havaBirakildi = false;
        return;
    }
    // The exchange marks the work as done, so repeated calls stop here until weather has been in
    // use. It stands after the first two checks so that they don't use up the one attempt.
    if (!Acik() || phoneKeepsWeather.Value() == "1" || std::exchange(_havaBirakildi, true) || !ZelkGrafikYerel::Instance())
        return;
    const std::vector<WeatherPicture*> pictures = Topla(*ZelkGrafikYerel::Instance());
    if (pictures.empty())
        return Base::Log::Info("[ZELK-MOBIL] hava sistemi kapalı: bırakılacak doku bulunamadı");

    std::vector<std::string> names;
    int64_t total = 0;
    for (WeatherPicture* picture : pictures)
        if (const int64_t bytes = Tahmin(*picture->Loaded); bytes >= worthIt) {
            // Size and name are read before Unload, while the texture is surely there.
            total += bytes;
            names.push_back(picture->Loaded->Name);
            picture->Unload();
        }
    Base::Log::Info("[ZELK-MOBIL] hava sistemi kapalı: dokuları bırakıldı {0} ({1:0.0} MB): {2}", names.size(),
                    double(total) / (1024 * 1024), Base::Join(names, ", "));
}

Routine ZelkMobilKalite::CizimIsit(Ref<Camera> camera, Ref<Scene> scene)
{
    const auto map = IsitAcik() && camera && scene && !Lookout::IsTaken ? Extent(*scene) : std::nullopt;
    if (!map)
        co_return;
    // Taken before the first wait, as the scene may be gone once frames have passed.
    const std::string name = scene->Name;
    const double since = Time::Real();
    Lookout lookout(camera, *map);
    // Each direction gets a frame of its own. The closing -1 lets one frame pass with the camera's
    // own view before the lookout ends.
    for (const int32_t direction : {0, 1, 2, 3, -1}) {
        lookout.Direction = direction;
        co_await NextFrame();
    }
    // Fewer directions drawn than planned shows that the camera didn't render in some of the
    // frames.
    SonIsit = Format("{0}: {1}/{2} yön, {3:0} ms", name, lookout.Drawn, IsitYon, (Time::Real() - since) * 1000);
    Base::Log::Info("[ZELK-MOBIL] çizim ısıtması {0} (merkez ({1:0.00}, {2:0.00}, {3:0.00}), uzak {4:0} m)", SonIsit,
                    lookout.Center.X, lookout.Center.Y, lookout.Center.Z, lookout.Far);
}

}

namespace Zelk::Map {

namespace {
// Runs before the first scene, so the water has its level of detail by the time a map can show it.
const Engine::StartHook mobilKaliteHook("ZelkWaterQuality", Engine::Wave::BeforeFirstScene, &ZelkWaterQuality::Init);
}

const Base::Switch phoneWater("-zelkWaterMobile", "with a phone's water");

// The switch gives a desktop the phone's water, so it can be looked at without a phone.
void ZelkWaterQuality::Init() { Apply(Engine::Application::IsMobile() || phoneWater.IsGiven()); }

void ZelkWaterQuality::Apply(bool mobile)
{
    Mobile = mobile;
    // The shader may be missing; the global value below is set all the same, as 1 for a phone and
    // 0 otherwise.
    if (const auto shader = Engine::Shader::Find(ShaderName))
        shader->MaximumLod = mobile ? MobileLod : FullLod;
    Engine::Shader::Globals().SetFloat("_ZelkSuUcuz", mobile);
}

}
