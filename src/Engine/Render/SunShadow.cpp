#include "Engine/Render/SunShadow.h"

#include "Engine/Render/Camera.h"
#include "Engine/Render/Device/Recorder.h"
#include "Engine/Render/DrawList.h"
#include "Engine/Render/Light.h"
#include "Engine/Render/Quality.h"
#include "Engine/Render/RenderScene.h"
#include "Engine/Render/View.h"

namespace Zelk::Engine::SunShadow {

namespace {

constexpr float Behind = 150;    // things so far towards the sun still cast

RenderTexture& Map()
{
    static const Property ShadowMap(ShaderPrelude::ShadowMap);
    static const auto& map = *new auto(
        std::make_shared<RenderTexture>(RenderTexture::Description{16, 16, 1, 16, false, true}, ShaderPrelude::ShadowMap));
    if (!Shader::Globals().Has(ShadowMap))
        Shader::Globals().SetTexture(ShadowMap, map);
    return *map;
}

/// A ball around what the camera sees up to the shadows' reach: its size stays when the camera turns, so edges don't crawl.
struct Ball {
    Vec3 Center;
    float Radius;
};
Ball Around(const View& view, const Camera& camera, float reach)
{
    const float far = std::min(reach, camera.Far);
    const float aspect = float(view.Width) / float(view.Height);
    if (camera.Orthographic) {
        const float half = camera.OrthographicSize;
        return {view.Position + view.Forward * (far / 2), Vec3{half * aspect, half, far / 2}.Length()};
    }
    const float slope = std::tan(camera.FieldOfView * 0.00872665f);
    const float side = slope * slope * (1 + aspect * aspect);    // of a corner, squared, one unit away
    const float middle = std::min(far, far * (1 + side) / 2);
    return {view.Position + view.Forward * middle, std::sqrt((far - middle) * (far - middle) + far * far * side)};
}

/// What a cascade holds, along the light's right and up.
struct Area {
    Vec2 Middle;
    float Radius, Texel;

    Vec2 Corner() const { return Middle - Vec2{Radius, Radius}; }
};

/// Looks along the light; its place and lens are still to be set.
View LightView(const View& view, int side)
{
    View light;
    light.ForShadows = true;
    light.Orthographic = true;
    light.Layers = view.Layers;
    light.Eye = view.Eye, light.Coarseness = view.Coarseness;
    light.Width = light.Height = side;
    light.Forward = -view.Lamps[0].Place;
    light.Right = Cross(std::abs(light.Forward.Y) > 0.99f ? Vec3{0, 0, 1} : Vec3{0, 1, 0}, light.Forward).Normalized();
    light.Up = Cross(light.Forward, light.Right);
    return light;
}

}

void Paint(View& view, const Camera& camera)
{
    const Quality::Settings& quality = Quality::Active();
    RenderTexture& map = Map();
    if (view.Lamps.empty() || view.Lamps[0].Range > 0 || view.Lamps[0].Light->ShadowMode == Light::Shadows::None
        || quality.Shadows == Quality::Shadows::None || quality.ShadowDistance <= 0) {
        map.Handle();
        return;
    }
    const Light& sun = *view.Lamps[0].Light;
    const int cascades = std::clamp(quality.ShadowCascades, 1, ShaderPrelude::MostCascades);
    const int largest = Graphics::About().LargestTexture;
    const int side = largest > 0 ? std::min(quality.ShadowResolution, largest / cascades) : quality.ShadowResolution;
    map.Resize(side * cascades, side);

    // The cascades lie side by side, the widest first. All have its depths, so that a place in it gives the place in each.
    constexpr float fadesFrom = 0.8f, around = 1.15f;    // of the reach; of the way to the subject
    const float least = camera.MainCamera ? Subject * around / fadesFrom : 0;
    const float reach = std::min(std::max(quality.ShadowDistance, least), camera.Far), step = cascades == 2 ? 0.3f : 0.39f;
    View light = LightView(view, side);
    const auto areaOf = [&](int cascade) {
        const Ball ball = Around(view, camera, reach * std::pow(step, float(cascade)));
        const float texel = 2 * ball.Radius / float(side);
        const auto snapped = [&](const Vec3& axis) { return std::floor(Dot(ball.Center, axis) / texel) * texel; };
        return Area{{snapped(light.Right), snapped(light.Up)}, ball.Radius, texel};
    };
    const Area widest = areaOf(0);
    const Vec3 depth = light.Forward * Dot(Around(view, camera, reach).Center, light.Forward);
    const float bias = 0.5f + 2.5f * sun.ShadowNormalBias;    // texels
    for (int i = 0; i < cascades; i++) {
        const Area area = areaOf(i);
        light.Position = light.Right * area.Middle.X + light.Up * area.Middle.Y + depth;
        light.SetLens(
            Matrix4::Orthographic(-area.Radius, area.Radius, -area.Radius, area.Radius, -widest.Radius - Behind, widest.Radius));
        light.Hole = {};
        if (i + 1 < cascades) {
            // Shadows fall along the light: where the shader is sure to ask the next finer cascade, nothing needs this one.
            constexpr float sure = 0.88f, filter = 2;
            const Area finer = areaOf(i + 1);
            light.Hole = {finer.Middle.X, finer.Middle.Y, finer.Radius * sure - area.Texel * (bias + filter)};
        }

        light.WithDetails = quality.DetailShadows && i == cascades - 1;
        DrawList list(light);
        RenderScene::Get().Collect(list, light,
                                   {.Layers = camera.LayerMask & sun.LayerMask, .Canvases = false, .Camera = &camera});
        if (i == 0)
            Device::Recorder::Get().Add(Device::DrawInto{map.Handle(), 0, 0, 0, 0, false, true, {}});
        Device::Recorder::Get().Add(Device::DrawInto{map.Handle(), i * side, 0, side, side, false, false, {}});
        light.Use();
        list.DrawOpaque();

        if (i == 0) {
            const Matrix4 toMap{
                {0.5f, 0, 0, 0}, {0, 0.5f, 0, 0}, {0, 0, 0.5f, 0}, {0.5f, 0.5f, 0.5f, 1}};    // 0 .. 1 on each axis
            const Matrix between{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}, view.Position - light.Position};
            view.Shadow = {.ToMap = toMap * light.Projection * Matrix4(between),
                           .Strength = sun.ShadowStrength,
                           .Offset = area.Texel * bias,
                           .Reach = reach,
                           .Nearer = sun.ShadowBias * area.Texel / (2 * area.Radius + Behind),    // so that nothing shades itself
                           .Cascades = cascades,
                           .Soft = quality.Shadows == Quality::Shadows::All && sun.ShadowMode == Light::Shadows::Soft};
        }
        const Vec2 offset = (widest.Corner() - area.Corner()) / (2 * area.Radius);
        view.Shadow.IntoCascade[i] = {offset.X, offset.Y, widest.Radius / area.Radius, 1 / float(cascades)};
    }
}

}
