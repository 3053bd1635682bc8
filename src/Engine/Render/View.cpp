/*
 * Turns a camera or the screen into what drawing needs: axes, a projection, planes for culling,
 * the lights that matter, and a uniform block. Of builds on Unlit and adds lamps; OfScreen has
 * neither camera nor lamps. SetLens derives projection and planes from the axes, so it follows any
 * change to them. Use records the finished view, so the shadow values must be filled in before it.
 */
#include "Engine/Render/View.h"

#include "Base/Numbers.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Device/Recorder.h"
#include "Engine/Render/Environment.h"
#include "Engine/Render/Light.h"
#include "Engine/Render/Quality.h"
#include "Engine/Render/RenderScene.h"
#include "Engine/Render/Shader.h"

namespace Zelk::Engine {

namespace {

/// The view's uniform block, as the shaders see it.
struct ViewValues {
    // Use passes this struct on as a plain array of Vec4, so members must consist of whole Vec4s,
    // in the order the shaders declare.
    Matrix4 Projection;
    Vec4 CameraPosition, CameraForward, FarMiddle, FarRight, FarUp, ScreenSize, Time;
    Vec4 AmbientSky, AmbientEquator, AmbientGround;
    Vec4 FogColor, FogRange;
    Vec4 HeightFogColor, HeightFogLook, HeightFogSun;
    Matrix4 ToShadow;
    Vec4 ShadowLook, ShadowCascades[ShaderPrelude::MostCascades];
    Vec4 LightPlaces[ShaderPrelude::MostLights], LightColors[ShaderPrelude::MostLights];
};

Vec4 With(const Vec3& v, float w) { return {v.X, v.Y, v.Z, w}; }

/// Light is summed up in linear values.
Vec4 Linear(const Color& color, float strength, float w = 0)
{
    // Squaring stands in for the gamma curve: 0.5 becomes 0.25. The strength is applied afterwards
    // and is not squared; w passes through unchanged.
    return {color.R * color.R * strength, color.G * color.G * strength, color.B * color.B * strength, w};
}

// The game sets it for all shaders at once.
const Property HeightFogColor("_ZelkSisRenk"), HeightFogLook("_ZelkSisParam"), HeightFogSun("_ZelkSisGunes");

Scratch<View::Lamp> LampsOf(const View& view)
{
    Scratch<View::Lamp> lamps;
    for (const Light* light : RenderScene::Get().Lights) {
        if (!(light->LayerMask & view.Layers) || light->Intensity <= 0)
            continue;
        // A directional lamp stores the direction towards the light and range 0, which marks it as
        // such from here on. Others store their place relative to the camera, and are left out
        // when the box around their range is out of sight.
        const Matrix& place = light->MyNode().World();
        if (light->Kind == Light::Kind::Directional)
            lamps.push_back({light, -place.Forward.Normalized(), 0});
        else if (light->Range > 0 && view.Sees({place.Position, Vec3{1, 1, 1} * light->Range}))
            lamps.push_back({light, place.Position - view.Position, light->Range});
    }
    // The scene's sun first, or the strongest light with shadows; then others from afar, then the nearest ones.
    const Light* sun = Environment::Active().Sun.Get();
    // Lower comes first. Directional lights rank below zero: one with shadows and intensity 1 gets
    // about -1000001 and so beats one without at intensity 5, which gets -5. The scene's sun beats
    // both. Lights with a range rank by distance from the camera.
    const auto rank = [&](const View::Lamp& lamp) {
        const bool casts = lamp.Light->ShadowMode != Light::Shadows::None;
        return lamp.Range > 0 ? lamp.Place.Length() : lamp.Light == sun ? -1e9f : -lamp.Light->Intensity - (casts ? 1e6f : 0);
    };
    std::sort(lamps.begin(), lamps.end(), [&](const View::Lamp& a, const View::Lamp& b) {
        return std::pair(a.Range != 0, rank(a)) < std::pair(b.Range != 0, rank(b));
    });
    // Cut only after sorting, so the farthest lights with a range go first. Use copies the rest
    // into arrays of fixed size.
    lamps.resize(std::min<size_t>(lamps.size(), view.PlainLight ? ShaderPrelude::MostPlainLights : ShaderPrelude::MostLights));
    return lamps;
}

}

View View::Of(const Camera& camera, int width, int height)
{
    // Choosing lamps needs the position, layers, planes and light limit that Unlit sets.
    View view = Unlit(camera, width, height);
    view.Lamps = LampsOf(view);
    return view;
}

View View::Unlit(const Camera& camera, int width, int height)
{
    const Matrix& place = camera.MyNode().World();
    View view;
    view.Position = view.Eye = place.Position;
    view.Forward = place.Forward.Normalized();
    // Rebuilt from cross products, so the axes stay at right angles and of unit length even if the
    // node is scaled. Up needs no normalizing, as its two factors are perpendicular unit vectors.
    view.Right = Cross(place.Up, view.Forward).Normalized();
    view.Up = Cross(view.Forward, view.Right);
    view.Orthographic = camera.Orthographic;
    if (camera.MainCamera) {    // portraits and maps are as good as they can be, whatever the quality
        view.PlainLight = Quality::Active().PlainLight;
        // A bias of 2 gives 0.5, finer detail; the floor of 0.01 avoids dividing by zero and
        // limits the result to 100.
        view.Coarseness = camera.Orthographic ? 0 : 1 / std::max(Quality::Active().LodBias, 0.01f);
    }
    view.Layers = camera.LayerMask;
    view.Width = width, view.Height = height;
    view.SetLens(camera.ProjectionMatrix());
    return view;
}

View View::OfScreen(int width, int height)
{
    constexpr float Depth = 10000;    // of a canvas that is turned in space
    View view;
    view.Orthographic = true;
    view.Width = width, view.Height = height;
    // One unit is one pixel, with 0, 0 in the lower left corner.
    view.SetLens(Matrix4::Orthographic(0, float(width), 0, float(height), -Depth, Depth));
    return view;
}

void View::SetLens(const Matrix4& lens)
{
    // Turns world axes into the view's, without moving: the projection expects points relative to
    // Position. Lamp places are stored that way, and the shadow matrix adds the offset between the
    // two views for the same reason.
    const Matrix turned{{Right.X, Up.X, Forward.X}, {Right.Y, Up.Y, Forward.Y}, {Right.Z, Up.Z, Forward.Z}, {}};
    Projection = lens * Matrix4(turned);
    const Matrix4 rows = Projection.Transposed();
    const Vec4& w = rows.Columns[3];
    // A point is inside where -w <= x, y, z <= w, so each plane is the w row plus or minus another
    // row, and is not negative inside. Index 3 gives w - y, the top. Six planes would do; 6 and 7
    // repeat the x pair to fill the second group of four.
    for (int i = 0; i < 8; i++) {
        const Vec4& r = rows.Columns[i / 2 % 3];
        const float side = i % 2 ? -1 : 1;
        Sides& planes = Planes[i / 4];
        planes.X[i % 4] = w.X + side * r.X, planes.Y[i % 4] = w.Y + side * r.Y;
        planes.Z[i % 4] = w.Z + side * r.Z, planes.W[i % 4] = w.W + side * r.W;
    }
}

void View::Use() const
{
    const Environment& air = Environment::Active();
    const bool flat = air.AmbientMode == Environment::Ambient::Flat;
    const Time::ShaderClocks shaders = Time::ForShaders();
    const float width = float(Width), height = float(Height);
    const Matrix4 back = Projection.Inverse();
    // A far point at screen place u, v (each -1 .. 1) is middle + u * right + v * up, relative to
    // the camera; the lower right corner is middle + right - up.
    const Vec3 middle = back.Project({0, 0, 1}), right = back.Project({1, 0, 1}) - middle, up = back.Project({0, 1, 1}) - middle;
    // CameraPosition.w is 1 for an orthographic view, else 0. FogRange.y is a reciprocal, 0.02 for
    // fog from 10 to 60, and its floor keeps equal ends from dividing by zero.
    ViewValues values{
        .Projection = Projection,
        .CameraPosition = With(Position, Orthographic),
        .CameraForward = With(Forward, 0),
        .FarMiddle = With(middle, 0),
        .FarRight = With(right, 0),
        .FarUp = With(up, 0),
        .ScreenSize = {width, height, 1 / width, 1 / height},
        .Time = {shaders.Now, shaders.Unscaled, Time::Delta(), 0},
        .AmbientSky = Linear(air.AmbientSky, air.AmbientIntensity),
        .AmbientEquator = Linear(flat ? air.AmbientSky : air.AmbientEquator, air.AmbientIntensity),
        .AmbientGround = Linear(flat ? air.AmbientSky : air.AmbientGround, air.AmbientIntensity),
        .FogColor = {air.FogColor.R, air.FogColor.G, air.FogColor.B, float(air.FogMode)},
        .FogRange = {air.FogStart, 1 / std::max(air.FogEnd - air.FogStart, 0.001f), air.FogDensity, 0},
        .HeightFogColor = Shader::Globals().Vector(HeightFogColor),
        .HeightFogLook = Shader::Globals().Vector(HeightFogLook),
        .HeightFogSun = Shader::Globals().Vector(HeightFogSun),
        .ToShadow = Shadow.ToMap,
        .ShadowLook = {Shadow.Strength, Shadow.Offset, Shadow.Reach, Shadow.Nearer},
        .ShadowCascades = {},
        .LightPlaces = {},
        .LightColors = {},
    };
    std::ranges::copy(Shadow.IntoCascade, values.ShadowCascades);
    for (size_t i = 0; i < Lamps.size(); i++) {
        const Lamp& lamp = Lamps[i];
        // The inverse range: 0.05 for 20, and 0 for a directional light.
        values.LightPlaces[i] = With(lamp.Place, lamp.Range > 0 ? 1 / lamp.Range : 0);
        // Only the first lamp can be flagged as shadowed, the same one that SunShadow::Paint
        // takes.
        values.LightColors[i] = Linear(lamp.Light->Color, lamp.Light->Intensity, i == 0 && Shadow.Strength > 0);
    }
    Device::Recorder& recorder = Device::Recorder::Get();
    recorder.Add(
        Device::SetView{recorder.List.AddBlock({reinterpret_cast<const Vec4*>(&values), sizeof(values) / sizeof(Vec4)})});
}

}
