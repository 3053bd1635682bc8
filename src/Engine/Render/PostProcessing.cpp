#include "Engine/Render/PostProcessing.h"

#include "Engine/Render/Camera.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/Material.h"
#include "Engine/Render/Pass.h"
#include "Engine/Render/Volume.h"

namespace Zelk::Engine::PostProcessing {

namespace {

using Target = std::shared_ptr<RenderTexture>;

enum Step : size_t { Bright, Down, Up, Tones, Edges };    // the passes of the shader

const Material& Steps()
{
    static const auto& material = *new Material(Shader::Find("Hidden/Post"));
    return material;
}

const VolumeProfile* ProfileOf(const Camera& camera) { return camera.Hdr ? Volume::InForce() : nullptr; }

Target Drawn(CameraFrame& frame, const RenderTexture::Description& look, const Target& source, Step step)
{
    const Target result = Graphics::Temporary(look);
    result->Filter = Filter::Bilinear;
    result->Wrap = Wrap::Clamp;
    frame.DrawInto(result);
    frame.FullScreen(source, Steps(), step);
    return result;
}

/// What is bright, blurred through ever smaller pictures and summed up on the way back.
Target Glow(CameraFrame& frame)
{
    constexpr size_t mostLevels = 5;
    constexpr int smallest = 8;
    RenderTexture::Description look = frame.Like();
    const auto shrunk = [&](int by) {
        look.Width = std::max(look.Width / by, 1), look.Height = std::max(look.Height / by, 1);
        return look;
    };
    std::vector<Target> levels{Drawn(frame, shrunk(4), frame.Color(), Bright)};
    while (levels.size() < mostLevels && look.Height > smallest)
        levels.push_back(Drawn(frame, shrunk(2), levels.back(), Down));
    for (size_t i = levels.size() - 1; i > 0; i--) {
        frame.DrawInto(levels[i - 1]);
        frame.FullScreen(levels[i], Steps(), Up);
    }
    return levels.front();
}

Target Toned(CameraFrame& frame, const VolumeProfile& profile)
{
    static const Property bloom("_PostBloom"), tones("_PostTones"), glow("_PostGlow");
    PropertyBlock& values = Shader::Globals();
    values.SetVector(bloom, {profile.Bloom, profile.BloomThreshold, profile.Vignette, float(frame.Camera().Dithering)});
    values.SetVector(tones, {profile.Exposure, profile.Contrast, profile.Saturation, std::min(profile.Shoulder, 0.999f)});
    if (profile.Bloom > 0)
        values.SetTexture(glow, Glow(frame));
    RenderTexture::Description bytes = frame.Like();
    bytes.Half = false;
    const Target toned = Drawn(frame, bytes, frame.Color(), Tones);
    values.Remove(glow);
    return toned;
}

}

bool Wanted(const Camera& camera) { return camera.PostProcessing && (camera.Antialiasing > 0 || ProfileOf(camera)); }

void Run(CameraFrame& frame)
{
    static const Property edges("_PostEdges");
    const Camera& camera = frame.Camera();
    Target done;
    if (const VolumeProfile* profile = ProfileOf(camera))
        done = Toned(frame, *profile);
    else {
        frame.DrawInto(done = Graphics::Temporary(frame.Like()));
        frame.Copy(frame.Color());
    }
    frame.DrawInto(frame.Color());
    if (camera.Antialiasing < 1)
        return frame.Copy(done);

    // Better modes follow an edge further; a higher quality takes fainter edges too.
    constexpr float reach[] = {4, 8, 12}, faintest[] = {0.2f, 0.14f, 0.09f};
    Shader::Globals().SetVector(
        edges, {reach[std::min(camera.Antialiasing, 3) - 1], faintest[std::clamp(camera.AntialiasingQuality, 0, 2)], 0, 0});
    frame.FullScreen(done, Steps(), Edges);
}

}
