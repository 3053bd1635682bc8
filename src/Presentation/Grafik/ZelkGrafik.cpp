/*
 * Puts a quality tier in force over the whole picture: the quality level, shader values,
 * post-processing volume, cameras, materials and the look of the active map. Init saves the
 * quality levels, makes a node that outlives scene loads, and applies the first tier. On that node
 * the rig listens to scene and settings events and calls back into ZelkGrafik, and its LateUpdate
 * looks after the main camera and the animators. Current and CurrentIndex are the shared state;
 * the scene and camera handlers return at once while Current is null. When the rig is destroyed,
 * End puts back what Init saved.
 */
#include "Presentation/Grafik/ZelkGrafik.h"

#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Switch.h"
#include "Base/Text.h"
#include "Engine/Animation/Animator.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Scratch.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Render/SkinnedMeshRenderer.h"
#include "Game/Camera/ZelkCameraAlpha.h"
#include "Game/Settings/ZelkSettings.h"
#include "Presentation/Grafik/ZelkCevre.h"
#include "Presentation/Grafik/ZelkMalzeme.h"
#include "Presentation/Grafik/ZelkMobilKalite.h"
#include "Presentation/Grafik/ZelkPropDegisim.h"
#include "Presentation/Grafik/ZelkZemin.h"

namespace Zelk::Grafik {

using namespace Engine;
namespace ZelkSettings = Settings::ZelkSettings;

namespace {

const StartHook grafikHook("ZelkGrafik", Wave::BeforeFirstScene, &ZelkGrafik::Init);
constexpr int32_t Highest = ZelkGrafik::Names.size() - 1;

// ApplyQuality and Apply's log line both ask here, so the log names the pipeline that was laid
// over. An empty result leaves the level as it is.
std::optional<ZelkGrafikYerel::Boru> WeatherPipeline(const ZelkGrafikAyar::Kademe& tier, int32_t index)
{
    const ZelkGrafikYerel* const local = ZelkGrafikYerel::Instance();
    if (!local || !Kopru::ZelkHaricHava::Aktif || !tier.haricHava || ZelkCevre::WithoutWeather.IsGiven())
        return {};
    return local->KademeBoru(index);
}

void SetShaderValues(const ZelkGrafikAyar::Kademe& tier)
{
    // Reads the active level, so ApplyQuality has to come first. The comparison becomes 1 with
    // multisampling and 0 without.
    for (const auto& [name, value] : {std::pair{"_ZelkA2C", float(Quality::Active().Samples > 1)},
                                      {"_ZelkOtoNormal", tier.otoNormal},
                                      {"_ZelkOtoParlak", tier.otoParlak},
                                      {"_ZelkRim", tier.rim},
                                      {"_ZelkRimOrtam", tier.rimOrtam},
                                      {"_ZelkKarakterDolgu", tier.karakterDolgu},
                                      {"_ZelkAraziVaryasyon", tier.araziVaryasyon},
                                      {"_ZelkAraziMakro", tier.araziMakro},
                                      {"_ZelkAraziGurultu", tier.araziGurultu}})
        Shader::Globals().SetFloat(name, value);
}

}

void ZelkGrafik::Log(std::string_view line) { Base::Log::Info("[ZELK-GRAFIK] {0}", line); }

const Base::Switch withoutTiers("-zelkGrafikKapali", "no quality is applied: the picture stays as its scene says");

void ZelkGrafik::Init()
{
    // Destroying the old rig at once runs End, which puts the levels back; any later, and the copy
    // taken below would hold the old tier's changes.
    if (_rig)
        _rig->MyNode().DestroyNow();
    const ZelkGrafikAyar* const ayar = ZelkGrafikAyar::Instance();
    if (withoutTiers.IsGiven())
        return Log("kapalı (-zelkGrafikKapali): dönüştürülmüş görünüm olduğu gibi");
    if (!ayar || ayar->kademeler.empty())
        return Log("GrafikAyar yok (ZelkGrafikSetup çalıştırılmamış) — kademe uygulanmadı");

    _origBoru = Quality::Levels();
    _origLevel = Quality::Current();
    const Ref<Node> node = Node::Create("_ZelkGrafik");
    node->SurviveSceneLoads();
    _rig = node->Add<ZelkGrafikRig>();
    _volume = node->Add<Volume>();
    _volume->Priority = 10;

    ZelkGrafikHooks::ApplyTier = [](std::string_view tier) { Apply(tier); };
    ZelkGrafikHooks::CurrentTierName = [] { return Current ? Current->ad : "mevcut"; };
    ZelkGrafikHooks::SetNight = [](bool on) { ZelkCevre::SetNight(on, Current); };
    ZelkGrafikHooks::CameraCreated = &ConfigureCamera;
    ZelkGrafikHooks::CharacterSpawned = &ZelkMalzeme::Upgrade;
    Game::ZelkCameraAlpha::Restored = &ZelkMalzeme::Upgrade;
    Apply(InitialTier());
}

/// The engine is left as it was found.
void ZelkGrafik::End()
{
    // Cleared first, so handlers that test Current stay idle during the rest; the index of -1 is
    // handed on below as no tier.
    Current = nullptr;
    CurrentIndex = -1;
    Quality::Levels() = _origBoru;
    Quality::SetCurrent(_origLevel);
    ZelkZemin::Uygula(CurrentIndex);
    ZelkCevre::Forget();
    ZelkMalzeme::Forget();
    ZelkMobilKalite::Uygula(nullptr, CurrentIndex);
}

const Base::Switch askedTier("-zelkGrafik", "in this quality, whatever the settings say: dusuk, orta, yuksek or ultra", "QUALITY",
                             Base::Switch::Players);
const Base::Switch firstTier("-zelkGrafikIlk", "in this quality until the player chooses another", "QUALITY");

/// Who asks for a quality gets it this time; the settings still learn what suits the machine.
int32_t ZelkGrafik::InitialTier()
{
    const int32_t asked = IndexOf(askedTier.Value()), machine = IndexOf(firstTier.Value());
    // Alone, the asked tier leaves the settings unread and unwritten. With firstTier as well, the
    // code goes on, so that the machine's tier can still be stored.
    if (asked >= 0 && machine < 0)
        return asked;
    try {
        // A stored value beats firstTier, and one above Highest is brought down to it.
        if (ZelkSettings::GetRaw(SettingKey))
            return asked >= 0 ? asked : std::clamp(ZelkSettings::GetInt(SettingKey), 0, Highest);
    } catch (const std::exception& failure) {
        Base::Log::Warning("[ZELK-GRAFIK] ayar okunamadı: {0}", failure.what());
    }
    const int32_t first = machine >= 0 ? machine : Application::IsMobile() ? 0 : 2;
    if (first != ZelkSettings::GetInt(SettingKey)) {    // the settings show what is in force, and any other choice is a change
        const bool wasDirty = ZelkSettings::Dirty;
        ZelkSettings::Set(SettingKey, first);
        ZelkSettings::Dirty = wasDirty;    // it isn't one that the player made
    }
    return asked >= 0 ? asked : first;
}

// A number is clamped, so "9" gives Highest and "-3" gives 0; text that is neither a number nor a
// known name gives -1.
int32_t ZelkGrafik::IndexOf(std::string_view text)
{
    if (const auto number = Base::ParseInt(text))
        return std::clamp(*number, 0, Highest);
    for (int32_t i = 0; i <= Highest; i++)
        if (Base::EqualsIgnoreCase(Names[size_t(i)], Base::Trim(text)))
            return i;
    return -1;
}

std::string ZelkGrafik::Label(int32_t index)
{
    if (const auto* ayar = ZelkGrafikAyar::Instance(); ayar && index >= 0 && size_t(index) < ayar->kademeler.size())
        return ayar->kademeler[size_t(index)].gorunenAd;
    return index == 0 ? "Düşük" : index == 1 ? "Orta" : index == 2 ? "Yüksek" : "Ultra";
}

void ZelkGrafik::Apply(std::string_view text)
{
    if (const int32_t index = IndexOf(text); index >= 0)
        Apply(index);
}

void ZelkGrafik::Apply(int32_t index)
{
    // _volume is set by Init after it has found at least one tier, so past this test the instance
    // is there and the clamp has a valid range.
    if (!_volume)
        return;
    const auto& tiers = ZelkGrafikAyar::Instance()->kademeler;
    CurrentIndex = index = std::clamp(index, 0, int32_t(tiers.size()) - 1);
    // Current points into the settings' own vector, which therefore must not grow or shrink while
    // a tier is in force. The index is set before ApplyQuality, which reads it.
    const ZelkGrafikAyar::Kademe& tier = *(Current = &tiers[size_t(index)]);

    ApplyQuality(tier);
    SetShaderValues(tier);
    ZelkZemin::Uygula(index);
    _volume->Profile = tier.hacim;
    _volume->SetEnabled(tier.postFx && tier.hacim);
    ZelkMobilKalite::Uygula(&tier, index);
    ConfigureCameras();
    ZelkMalzeme::SetEnabled(tier.malzemeYukselt);
    OnActiveScene(Scene::Active());
    for (const Ref<Scene>& scene : Scene::All())
        ZelkPropDegisim::Apply(scene, index);

    constexpr const char* smoothing[] = {"None", "FastApproximateAntialiasing", "SubpixelMorphologicalAntiAliasing",
                                         "TemporalAntiAliasing"};
    const Quality::Level& level = Quality::Levels()[size_t(Quality::Current())];
    const auto pipeline = WeatherPipeline(tier, index);
    Log(Base::Format("kademe {0} ({1}): kalite '{2}', BORU {3}, MSAA {4}, post {5}, AA {6}, malzeme {7}", tier.gorunenAd, tier.ad,
                     level.Name, pipeline ? pipeline->ad : level.Name, level.Settings.Samples, tier.postFx ? "açık" : "kapalı",
                     smoothing[std::clamp(tier.aa, 0, 3)], tier.malzemeYukselt ? "ZELK/Ortam" : "orijinal"));
    // Raised last, so listeners find the tier applied and Current already changed.
    TierChanged.Raise(index);
}

/// Each tier starts from the untouched level, whatever the tier before has left in it.
void ZelkGrafik::ApplyQuality(const ZelkGrafikAyar::Kademe& tier)
{
    if (tier.qualityIndex >= 0 && size_t(tier.qualityIndex) < _origBoru.size())
        Quality::SetCurrent(tier.qualityIndex);
    // The assignment yields the active settings themselves, so the lines below edit the live
    // level, not a copy. Order decides who wins: the saved level, the weather pipeline over it,
    // then the tier's anisotropy and LOD bias, and last the shadow settings.
    Quality::Settings& quality = Quality::Active() = _origBoru.at(size_t(Quality::Current())).Settings;
    if (const auto pipeline = WeatherPipeline(tier, CurrentIndex))
        pipeline->LayOver(quality);
    quality.Anisotropy = tier.aniso;
    quality.LodBias = tier.lodBias;
    ZelkSettings::ApplyShadows();
}

void ZelkGrafik::ConfigureCameras()
{
    // The main camera comes last because ConfigureCamera ends in Watch, which remembers one
    // camera. If another came last, LateUpdate would find a difference and configure the main one
    // again.
    for (const Ref<Camera>& camera : Camera::All())
        if (camera->MainCamera && camera != Camera::Main())
            ConfigureCamera(camera);
    ConfigureCamera(Camera::Main());
}

void ZelkGrafik::ConfigureCamera(const Ref<Camera>& camera)
{
    if (!camera || !Current)
        return;
    camera->PostProcessing = camera->Dithering = Current->postFx;
    camera->Antialiasing = Current->aa;
    camera->AntialiasingQuality = Current->aaKalite;
    camera->Hdr = camera->Multisampling = true;
    ZelkMobilKalite::Kamera(camera);
    _rig->Watch(camera);
}

void ZelkGrafik::OnSceneLoaded(const Ref<Scene>& scene)
{
    if (!Current)
        return;
    ZelkMalzeme::UpgradeScene(scene);
    ZelkPropDegisim::Apply(scene, CurrentIndex);
    ConfigureCameras();
}

void ZelkGrafik::OnActiveScene(const Ref<Scene>& scene)
{
    if (!Current)
        return;
    // Capture has to see the new scene before Apply changes it, since tiers are lit from that
    // record.
    ZelkCevre::Capture(scene);
    ZelkCevre::Apply(*Current);
}

// ---- the rig

void ZelkGrafikRig::Wake()
{
    _heard.push_back(Scene::Loaded.Subscribe(&ZelkGrafik::OnSceneLoaded));
    _heard.push_back(Scene::ActiveChanged.Subscribe(&ZelkGrafik::OnActiveScene));
    _heard.push_back(ZelkSettings::Changed.Subscribe([](const std::string& key) {
        if (key == ZelkGrafik::SettingKey)
            ZelkGrafik::Apply(ZelkSettings::GetInt(key));
    }));
}

void ZelkGrafikRig::Destroyed()
{
    // The subscriptions go first, so nothing End changes can call back into Apply through them.
    _heard.clear();
    ZelkGrafik::End();
}

void ZelkGrafikRig::Watch(const Ref<Camera>& camera) { _watched = camera; }

/// Those that have something to trade. Searches through the scene, or through each figure's hundred bones, would cost more.
void ZelkGrafikRig::FindAnimators()
{
    Scratch<Component*> found;
    if (ZelkMalzeme::Enabled) {
        // Both types derive from Renderer, which the static_cast relies on; a type added here must
        // as well.
        for (const ComponentType* const type : {&TypeOf<MeshRenderer>(), &TypeOf<SkinnedMeshRenderer>()})
            for (const Component* const renderer : type->Living)
                if (ZelkMalzeme::IsPlain(*static_cast<const Renderer*>(renderer)))
                    if (const Ref<Animator> animator = renderer->MyNode().FindAbove<Animator>(false))
                        found.push_back(animator.Get());
        // A figure with three plain renderers is found three times. unique drops only neighbours,
        // hence the sort.
        std::ranges::sort(found);
        found.erase(std::ranges::unique(found).begin(), found.end());
    } else {    // then it depends on where a figure stands
        found.assign(TypeOf<Animator>().Living.begin(), TypeOf<Animator>().Living.end());
    }
    _anims.clear();
    for (Component* const animator : found)
        if (Detail::IsSearched(animator->MyNode(), false))
            _anims.push_back(static_cast<Animator*>(animator));
}

void ZelkGrafikRig::LateUpdate()
{
    // At 24 a frame, a round of 100 animators takes five frames.
    constexpr size_t perFrame = 24;
    if (!ZelkGrafik::Current)
        return;
    if (const Ref<Camera> camera = Camera::Main(); camera != _watched)
        ZelkGrafik::ConfigureCamera(camera);
    if (!ZelkMalzeme::Aktif)
        return;
    // A finished round starts anew at most once a second, on unscaled time, so slowed or paused
    // game time doesn't hold it up. An empty list waits in the same way.
    if (_ai >= _anims.size()) {
        if (Time::Unscaled() < _next)
            return;
        ZelkMalzeme::ReleaseUnused();
        FindAnimators();
        _ai = 0;
        _next = Time::Unscaled() + 1;
    }
    // An animator may have ended since the search, so its Ref is tested; it still counts towards
    // the 24.
    for (const size_t end = std::min(_ai + perFrame, _anims.size()); _ai < end; _ai++)
        if (_anims[_ai])
            ZelkMalzeme::Process(&_anims[_ai]->MyNode(), true);
}

}
