/*
 * Adds the layers of the weather to the cameras' drawing. Init makes the one feature, hands it the
 * weather's materials through Malzemeler, has Create copy them, and lets AddPasses run before each
 * camera draws. AddPasses enqueues the passes that the current style asks for and the composite
 * after them. The passes share their copies with the feature's own members, so keywords set
 * through the members reach the passes too.
 */
#include "Presentation/Grafik/ZelkWeatherFeature.h"

#include "Engine/Core/StartHook.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Material.h"
#include "Presentation/Grafik/ZelkWeatherBridge.h"

namespace Zelk::Grafik::Weather {

using Engine::Camera;
using Engine::CameraFrame;
using Engine::WeatherSettings;
namespace WeatherLayers = Engine::WeatherLayers;

namespace {
const Engine::StartHook weatherFeatureHook("ZelkWeatherFeature", Engine::Wave::BeforeFirstScene, &ZelkWeatherFeature::Init);
}

void ZelkWeatherFeature::Init()
{
    // Never deleted, so the handler below can use it until the program ends.
    static auto& feature = *new ZelkWeatherFeature;
    static Base::Subscription begin;
    // Without settings the copies stay null too, and AddPasses turns back at its test of _comp.
    if (const WeatherSettings* settings = WeatherSettings::Instance())
        feature.Malzemeler(settings->Materials);
    feature.Create();
    begin = Camera::BeforeRender.Subscribe([](Camera& camera) { feature.AddPasses(camera); });
}

bool ZelkWeatherFeature::OzellikKapali() { return ZelkWeatherBridge::DeneyVar("ozellik"); }
bool ZelkWeatherFeature::Eski() { return ZelkWeatherBridge::DeneyVar("eski"); }

void ZelkWeatherFeature::Malzemeler(const Engine::WeatherMaterials& sources)
{
    skyMat = sources.Sky, fogMat = sources.Fog, cloudsMat = sources.Clouds, volumetricCloudsMat = sources.VolumeClouds;
    sunshaftsMat = sources.Sunshafts, sunshaftsMaskMat = sources.SunshaftsMask, compositeMat = sources.Composite;
}

ZelkWeatherFeature::Shared ZelkWeatherFeature::Kopya(const Shared& source)
{
    if (!source)
        return nullptr;
    const Shared copy = source->Copy();
    copy->Name = source->Name + " (ZELK)";
    return copy;
}

// This path gets the source materials themselves, not the copies, and is built once.
void ZelkWeatherFeature::EskiKur()
{
    if (!_eski)
        _eski.emplace(Engine::WeatherMaterials{skyMat, fogMat, cloudsMat, volumetricCloudsMat, sunshaftsMat, sunshaftsMaskMat,
                                               compositeMat});
}

void ZelkWeatherFeature::Create()
{
    if (Eski())
        EskiKur();
    _gokPass._m = _sky = Kopya(skyMat);
    _sisPass._m = _fog = Kopya(fogMat);
    _bulutPass._m = _hacimPass.Background = _clouds = Kopya(cloudsMat);
    _hacimPass.Clouds = _vol = Kopya(volumetricCloudsMat);
    _huzmePass._m = _shafts = Kopya(sunshaftsMat);
    _huzmePass._maske = _shaftsMask = Kopya(sunshaftsMaskMat);
    _compPass.Composite = _comp = Kopya(compositeMat);
    // Makes the next AddPasses set the keywords again, since the new copies haven't had them from
    // this feature.
    _stil = nullptr;
}

// Passes and members own the copies together, so both must let go before a copy can be freed. The
// sources stay, and Create can copy them again.
void ZelkWeatherFeature::Birak()
{
    _gokPass._m = _sisPass._m = _bulutPass._m = _hacimPass.Background = _hacimPass.Clouds = nullptr;
    _huzmePass._m = _huzmePass._maske = _compPass.Composite = nullptr;
    _sky = _fog = _clouds = _vol = _shafts = _shaftsMask = _comp = nullptr;
}

void ZelkWeatherFeature::AddPasses(Camera& camera)
{
    if (_eski && Eski())
        return _eski->AddPasses(camera);
    if (!Engine::Weather::Current() || !_comp || !_sky || OzellikKapali() || WeatherLayers::Excludes(camera))
        return;
    // Only cameras that draw into a target are left out by this name.
    if (camera.Target && camera.MyNode().Name.starts_with("_Onizleme"))
        return;
    const Engine::WeatherStyle* const style = WeatherSettings::Instance()->Style();
    if (!style)
        return;
    if (std::exchange(_stil, style) != style)
        WeatherLayers::ApplyKeywords(*style, {_sky.get(), _fog.get(), _clouds.get(), _vol.get(), _shafts.get()});

    // The passes are members that serve all cameras; the divisor is written anew each time, so a
    // change in ayar takes effect at the next camera.
    const auto add = [&](auto& pass, int32_t divisor) {
        pass.olcek = divisor;
        camera.Enqueue(pass);
    };
    if (style->Fog && _fog)
        add(_sisPass, ayar.sis);
    if (style->Sky)
        add(_gokPass, ayar.gok);
    // The two kinds of clouds exclude each other. If the material for volume clouds is missing,
    // flat ones are drawn, provided the style has them.
    if (style->VolumeClouds && _vol)
        camera.Enqueue(_hacimPass);
    else if (style->FlatClouds() && _clouds)
        add(_bulutPass, ayar.bulut);
    if (style->Sunshafts && _shafts && _shaftsMask)
        add(_huzmePass, ayar.huzme);
    camera.Enqueue(_compPass);
}

ZelkWeatherFeature::TamponPass::TamponPass(Tur kind, std::string name) : Pass(WeatherLayers::Event, std::move(name)), _tur(kind)
{
    NeedsDepth = kind != Tur::Bulut;
}

void ZelkWeatherFeature::TamponPass::Run(CameraFrame& frame)
{
    // Indexed by Tur, so the order must stay that of the enum: Gok, Sis, Bulut.
    constexpr const char* buffers[] = {WeatherLayers::Sky, WeatherLayers::Fog, WeatherLayers::Clouds};
    if (_m)
        WeatherLayers::Draw(frame, buffers[size_t(_tur)], *_m, olcek);
}

ZelkWeatherFeature::HuzmePass::HuzmePass() : Pass(WeatherLayers::Event, "ZELK WEATHER Huzme") { NeedsDepth = true; }

void ZelkWeatherFeature::HuzmePass::Run(CameraFrame& frame)
{
    // The materials aren't tested here, because AddPasses enqueues this pass only when both exist.
    // The mask comes first, as the shafts are made from it.
    WeatherLayers::Draw(frame, WeatherLayers::SunshaftMask, *_maske, olcek);
    WeatherLayers::Draw(frame, WeatherLayers::Sunshafts, *_m, olcek);
}

}
