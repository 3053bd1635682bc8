#pragma once

#include "Engine/Render/Pass.h"
#include "Engine/Weather/WeatherSettings.h"

#include <initializer_list>

namespace Zelk::Engine {

/// The layers of the weather are drawn into buffers of their own once the opaque things stand; the composite lays them over the
/// picture. A frame's buffers are in CameraFrame::Shared, under the names that the shaders know them by.
namespace WeatherLayers {

constexpr int Event = 400;
constexpr const char *Sky = "_SkyTex", *Fog = "_FogTex", *Clouds = "_CloudTex", *VolumeClouds = "_VolumetricCloudDepthTex",
                     *SunshaftMask = "_SunshaftMaskTex", *Sunshafts = "_SunshaftTex";

bool Excludes(const Camera& camera);    // by its kind, or by a WeatherCamera
void ApplyKeywords(const WeatherStyle& style, std::initializer_list<Material*> materials);    // null ones are passed over

/// Of a buffer for a picture like that. The divisor counts from 1 to 4.
RenderTexture::Description BufferLike(RenderTexture::Description picture, int divisor);

/// Fills the buffer of that name. The material sees the cloud textures and the buffers so far, as far as its shader names them.
void Draw(CameraFrame& frame, const char* buffer, Material& material, int divisor);

}

/// Clouds with depth, at the weather's downsampling, in front of the high flat ones.
class VolumeCloudsPass : public Pass {
public:
    VolumeCloudsPass() : Pass(WeatherLayers::Event, "Volume clouds") { NeedsDepth = true; }

    std::shared_ptr<Material> Clouds, Background;    // the second may be missing
    void Run(CameraFrame& frame) override;
};

class WeatherCompositePass : public Pass {
public:
    WeatherCompositePass() : Pass(WeatherLayers::Event, "Weather composite") { NeedsDepth = true; }

    std::shared_ptr<Material> Composite;
    void Run(CameraFrame& frame) override;
};

/// The plain way to draw the weather: every layer of the current style, for each camera that is handed over.
class WeatherFeature : Pass {
public:
    explicit WeatherFeature(WeatherMaterials materials);

    void AddPasses(Camera& camera);    // as it is about to draw

private:
    void Run(CameraFrame& frame) override;

    WeatherMaterials _materials;
    VolumeCloudsPass _volume;
    WeatherCompositePass _composite;
};

}
