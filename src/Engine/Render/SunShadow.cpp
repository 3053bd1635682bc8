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
    map.Resize(quality.ShadowResolution, quality.ShadowResolution);

    const Ball ball = Around(view, camera, quality.ShadowDistance);
    const float texel = 2 * ball.Radius / float(map.Width());
    View light;
    light.ForShadows = true;
    light.Orthographic = true;
    light.Layers = camera.LayerMask;
    light.Width = light.Height = map.Width();
    light.Forward = -view.Lamps[0].Place;
    light.Right = Cross(std::abs(light.Forward.Y) > 0.99f ? Vec3{0, 0, 1} : Vec3{0, 1, 0}, light.Forward).Normalized();
    light.Up = Cross(light.Forward, light.Right);
    const auto snapped = [&](const Vec3& axis) { return std::floor(Dot(ball.Center, axis) / texel) * texel; };
    light.Position =
        light.Right * snapped(light.Right) + light.Up * snapped(light.Up) + light.Forward * Dot(ball.Center, light.Forward);
    light.SetLens(
        Matrix4::Orthographic(-ball.Radius, ball.Radius, -ball.Radius, ball.Radius, -ball.Radius - Behind, ball.Radius));

    DrawList list(light);
    RenderScene::Get().Collect(list, light, {.Layers = camera.LayerMask & sun.LayerMask, .Canvases = false, .Camera = &camera});
    Device::Recorder::Get().Add(Device::DrawInto{map.Handle(), 0, 0, 0, 0, false, true, {}});
    light.Use();
    list.DrawOpaque();

    // From the camera's place into the map: 0 .. 1 on each axis.
    const float nearer = sun.ShadowBias * texel / (2 * ball.Radius + Behind);    // so that nothing shades itself
    const Matrix4 toMap{{0.5f, 0, 0, 0}, {0, 0.5f, 0, 0}, {0, 0, 0.5f, 0}, {0.5f, 0.5f, 0.5f - nearer, 1}};
    const Matrix between{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}, view.Position - light.Position};
    view.Shadow = {toMap * light.Projection * Matrix4(between), sun.ShadowStrength, texel * (0.5f + 2.5f * sun.ShadowNormalBias),
                   std::min(quality.ShadowDistance, camera.Far),
                   quality.Shadows == Quality::Shadows::All && sun.ShadowMode == Light::Shadows::Soft};
}

}
