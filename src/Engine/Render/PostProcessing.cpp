/*
 * Works on a camera's finished picture: occlusion, glow, tones and smoother edges, each a
 * full-screen pass of one shared material. Wanted and Occludes tell the caller which work is
 * needed. A step that reads the picture draws into another texture first, since it can't read and
 * write the same one; occlusion is instead found in a smaller texture and laid over the picture.
 */
#include "Engine/Render/PostProcessing.h"

#include "Engine/Core/Scratch.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/Material.h"
#include "Engine/Render/Pass.h"
#include "Engine/Render/Volume.h"

namespace Zelk::Engine::PostProcessing {

namespace {

using Target = std::shared_ptr<RenderTexture>;

// The values are passed on as pass numbers, so their order must be that of the shader's passes.
enum Step : size_t { Bright, Down, Up, Tones, Edges, Corners, Shade, Stairs };    // the passes of the shader

Material& Steps()
{
    // Made at first use and never deleted, so it isn't destroyed at exit while others may need it.
    // Values set by one camera stay for the next.
    static auto& material = *new Material(Shader::Find("Hidden/Post"));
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
    // look shrinks further with each call. A height of 1080 gives 270, 135, 67, 33 and 16, which
    // is the most levels; 64 stops after 16 and 8.
    const auto shrunk = [&](int by) {
        look.Width = std::max(look.Width / by, 1), look.Height = std::max(look.Height / by, 1);
        return look;
    };
    Scratch<Target> levels;
    levels.push_back(Drawn(frame, shrunk(4), frame.Color(), Bright));
    while (levels.size() < mostLevels && look.Height > smallest)
        levels.push_back(Drawn(frame, shrunk(2), levels.back(), Down));
    // Going from the smallest level up, each has taken in all smaller ones before it is read. The
    // targets aren't cleared, so their own blur stays beneath.
    for (size_t i = levels.size() - 1; i > 0; i--) {
        frame.DrawInto(levels[i - 1]);
        frame.FullScreen(levels[i], Steps(), Up);
    }
    return levels.front();
}

void Tone(CameraFrame& frame, const VolumeProfile& profile, const Target& into)
{
    static const Property bloom("_PostBloom"), tones("_PostTones"), glow("_PostGlow"), dark("_PostDark"), light("_PostLight");
    Material& values = Steps();
    values.SetVector(bloom, {profile.Bloom, profile.BloomThreshold, profile.Vignette, float(frame.Camera().Dithering)});
    values.SetVector(tones, {profile.Exposure, profile.Contrast, profile.Saturation, std::min(profile.Shoulder, 0.999f)});
    values.SetColor(dark, profile.Shadows);
    values.SetColor(light, profile.Highlights);
    // Glow changes the target, so it must run before DrawInto selects the final one.
    if (profile.Bloom > 0)
        values.SetTexture(glow, Glow(frame));
    frame.DrawInto(into);
    frame.FullScreen(frame.Color(), values, Tones);
    // The material outlives the frame; without this it would hold on to the temporary texture and
    // show it to a camera without bloom.
    values.SetTexture(glow, nullptr);
}

}

// Smoothing edges needs no profile, so it can be wanted without HDR too.
bool Wanted(const Camera& camera) { return camera.PostProcessing && (camera.Antialiasing > 0 || ProfileOf(camera)); }

bool Occludes(const Camera& camera)
{
    const VolumeProfile* const profile = camera.PostProcessing ? ProfileOf(camera) : nullptr;
    return profile && profile->Occlusion > 0 && !camera.Orthographic;
}

void Occlude(CameraFrame& frame)
{
    static const Property corners("_PostCorners");
    // Call this only when Occludes is true: the profile is used without a check for null.
    const VolumeProfile& profile = *ProfileOf(frame.Camera());
    Steps().SetVector(corners, {profile.Occlusion, profile.OcclusionRadius, 0, 0});
    RenderTexture::Description look = frame.Like();
    look.Width = std::max(look.Width / 2, 1), look.Height = std::max(look.Height / 2, 1);
    look.Half = true;
    const Target found = Drawn(frame, look, nullptr, Corners);
    frame.DrawInto(frame.Color());
    frame.FullScreen(found, Steps(), Shade);
}

void SmoothSteps(CameraFrame& frame)
{
    frame.Color()->Filter = Filter::Bilinear;
    // The smoothed texture becomes the frame's picture, so later passes go on with it.
    frame.SetColor(Drawn(frame, frame.Like(), frame.Color(), Stairs));
}

void Run(CameraFrame& frame, const Target& into)
{
    static const Property edges("_PostEdges");
    const Camera& camera = frame.Camera();
    const VolumeProfile* const profile = ProfileOf(camera);
    // Tone reads the frame's picture, so it can write straight to the target only if that is
    // another texture and no edge step follows. Otherwise the result goes through done.
    if (profile && camera.Antialiasing < 1 && into != frame.Color())
        return Tone(frame, *profile, into);

    RenderTexture::Description bytes = frame.Like();
    bytes.Half = false;
    const Target done = Graphics::Temporary(bytes);
    done->Filter = Filter::Bilinear;
    if (profile)
        Tone(frame, *profile, done);
    else {
        frame.DrawInto(done);
        frame.Copy(frame.Color());
    }
    frame.DrawInto(into);
    if (camera.Antialiasing < 1)
        return frame.Copy(done);

    // Better modes follow an edge further; a higher quality takes fainter edges too.
    constexpr float reach[] = {4, 8, 12}, faintest[] = {0.2f, 0.14f, 0.09f};
    // Antialiasing is at least 1 here, so the index can't fall below 0. Mode 2 with quality 1
    // gives 8 and 0.14; modes above 3 count as 3.
    Steps().SetVector(
        edges, {reach[std::min(camera.Antialiasing, 3) - 1], faintest[std::clamp(camera.AntialiasingQuality, 0, 2)], 0, 0});
    frame.FullScreen(done, Steps(), Edges);
}

}
