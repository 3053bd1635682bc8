/*
 * Draws the weather's layers into buffers of their own and then lays them over the picture.
 * WeatherFeature enqueues itself and the composite for a camera that may show weather. Its Run
 * fills one named buffer after another in CameraFrame::Shared, and through Inputs a later layer
 * can read the earlier ones. The composite looks for the sky, fog and sunshaft buffers there and
 * passes over those that are missing.
 */
#include "Engine/Weather/WeatherPasses.h"

#include "Engine/Render/Camera.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/Material.h"
#include "Engine/Weather/Weather.h"

namespace Zelk::Engine {

namespace {

/// Lends a material its textures for a drawing. It must not keep them: buffers go back to the pool, pictures can be unloaded.
class Inputs {
public:
    Inputs(const CameraFrame& frame, Material& material) : _material(material)
    {
        static const Property shapes("_CloudShapes"), billows("_CloudBillows");
        // The shader's defaults serve as the list of names it knows; a shared buffer that it does
        // not name is not bound.
        const PropertyBlock& known = material.Shader()->Defaults();
        for (const auto& [name, buffer] : frame.Shared)
            if (known.Has(name))
                Lend(name, buffer);
        WeatherSettings* const settings = WeatherSettings::Instance();
        // The name is checked before Get, because Get loads the picture: a shader that does not
        // use it costs no memory.
        if (settings && known.Has(shapes))
            Lend(shapes, settings->CloudShapes.Get());
        if (settings && known.Has(billows))
            Lend(billows, settings->CloudBillows.Get());
    }
    ~Inputs()
    {
        // Clears just the names that Lend recorded, so the material's other textures stay as they
        // are.
        for (const Property name : _lent)
            _material.SetTexture(name, nullptr);
    }

private:
    void Lend(Property name, std::shared_ptr<Texture> texture)
    {
        _material.SetTexture(name, std::move(texture));
        _lent.push_back(name);
    }

    Material& _material;
    Scratch<Property> _lent;
};

}

bool WeatherLayers::Excludes(const Camera& camera)
{
    if (camera.Kind != Camera::Kind::Game && camera.Kind != Camera::Kind::SceneView)
        return true;
    const Ref<WeatherCamera> own = camera.MyNode().Find<WeatherCamera>();
    return own && own->Active() && own->Exclude;
}

void WeatherLayers::ApplyKeywords(const WeatherStyle& style, std::initializer_list<Material*> materials)
{
    // Each keyword is set either on or off, so nothing that an earlier style switched on lingers
    // in the material. Flat cumulus gives way to volume clouds.
    const std::pair<const char*, bool> keywords[] = {{"_CUMULUS", style.Cumulus && !style.VolumeClouds},
                                                     {"_ALTOCUMULUS", style.Altocumulus},
                                                     {"_CIRRUS", style.Cirrus},
                                                     {"_CONTRAILS", style.Contrails},
                                                     {"_CLOUD_SHADOWS", style.CloudShadows}};
    for (Material* material : materials)
        for (const auto& [keyword, on] : keywords)
            if (material)
                material->SetKeyword(keyword, on);
}

RenderTexture::Description WeatherLayers::BufferLike(RenderTexture::Description picture, int divisor)
{
    // The clamp also keeps a divisor of 0 out of the division. 1366 x 768 by 4 gives 341 x 192,
    // rounded down; a tiny picture still gets one pixel each way.
    divisor = std::clamp(divisor, 1, 4);
    return {std::max(picture.Width / divisor, 1), std::max(picture.Height / divisor, 1), 1, 0, true};
}

void WeatherLayers::Draw(CameraFrame& frame, const char* buffer, Material& material, int divisor)
{
    const auto target = Graphics::Temporary(BufferLike(frame.Like(), divisor));
    target->Filter = Filter::Bilinear;
    target->Wrap = Wrap::Clamp;
    const Inputs inputs(frame, material);
    frame.DrawInto(target);
    frame.FullScreen(nullptr, material);
    // Entered only after the drawing: Inputs lends what Shared holds, so an earlier entry could
    // bind the target as its own input.
    frame.Shared[buffer] = target;
}

void VolumeCloudsPass::Run(CameraFrame& frame)
{
    const Ref<Weather> weather = Weather::Current();
    if (!weather || !Clouds)
        return;
    // Drawn first, so that the volume clouds can read its buffer from Shared.
    if (Background)
        WeatherLayers::Draw(frame, WeatherLayers::Clouds, *Background, weather->CloudDownsampling());
    WeatherLayers::Draw(frame, WeatherLayers::VolumeClouds, *Clouds, weather->CloudDownsampling());
}

void WeatherCompositePass::Run(CameraFrame& frame)
{
    enum Step : size_t { SkyBehind, FogOver, ShaftsOver };    // the passes of the shader
    if (!Composite)
        return;
    const Inputs inputs(frame, *Composite);
    // A camera that clears to something other than the sky keeps its own background.
    if (frame.Shared.Find(WeatherLayers::Sky) && frame.Camera().ClearMode == Camera::Clear::Sky)
        frame.FullScreen(nullptr, *Composite, SkyBehind);
    if (frame.Shared.Find(WeatherLayers::Fog))
        frame.FullScreen(nullptr, *Composite, FogOver);
    if (frame.Shared.Find(WeatherLayers::Sunshafts))
        frame.FullScreen(nullptr, *Composite, ShaftsOver);
}

WeatherFeature::WeatherFeature(WeatherMaterials materials)
    : Pass(WeatherLayers::Event, "Weather"), _materials(std::move(materials))
{
    NeedsDepth = true;
    // Reads the member, since the parameter has already been moved from.
    _volume.Clouds = _materials.VolumeClouds, _volume.Background = _materials.Clouds;
    _composite.Composite = _materials.Composite;
}

void WeatherFeature::AddPasses(Camera& camera)
{
    // Run dereferences the weather, the settings and the style unchecked, so nothing is enqueued
    // unless all three exist.
    WeatherSettings* const settings = WeatherSettings::Instance();
    if (!Weather::Current() || !settings || !settings->Style() || WeatherLayers::Excludes(camera))
        return;
    // The layers go in ahead of the composite, which reads the buffers they fill.
    camera.Enqueue(*this);
    camera.Enqueue(_composite);
}

void WeatherFeature::Run(CameraFrame& frame)
{
    const WeatherStyle& style = *WeatherSettings::Instance()->Style();
    const Weather& weather = *Weather::Current();
    const auto draw = [&](bool wanted, const char* buffer, const std::shared_ptr<Material>& material, int divisor) {
        if (wanted && material)
            WeatherLayers::Draw(frame, buffer, *material, divisor);
    };
    WeatherLayers::ApplyKeywords(style, {_materials.Fog.get(), _materials.Clouds.get()});
    draw(style.Fog, WeatherLayers::Fog, _materials.Fog, weather.FogDownsampling());
    draw(style.Sky, WeatherLayers::Sky, _materials.Sky, 1);
    if (style.VolumeClouds)
        _volume.Run(frame);
    else
        draw(style.FlatClouds(), WeatherLayers::Clouds, _materials.Clouds, weather.CloudDownsampling());
    // The mask comes before the shafts, whose shader can then find it in Shared.
    draw(style.Sunshafts, WeatherLayers::SunshaftMask, _materials.SunshaftsMask, 1);
    draw(style.Sunshafts, WeatherLayers::Sunshafts, _materials.Sunshafts, 1);
}

}
