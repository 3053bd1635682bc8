/*
 * Leads one camera through its picture: asks for passes, chooses what to draw into, draws opaque
 * things, sky, transparent things and overlays with the passes between them, and copies the result
 * to the target. _frame._color is the picture that holds the work so far, and _into the command
 * that returns to it. Whatever draws elsewhere has to be followed by Resume, or the next drawing
 * lands in the wrong picture. _nextPass only moves forwards and is not set back here, so events
 * must rise from one RunUntil to the next and a painter serves for one Paint.
 */
#include "Engine/Render/CameraPainter.h"

#include "Engine/Core/Scene.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/CanvasDrawing.h"
#include "Engine/Render/Device/Recorder.h"
#include "Engine/Render/DrawList.h"
#include "Engine/Render/Environment.h"
#include "Engine/Render/FullScreen.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/PostProcessing.h"
#include "Engine/Render/Quality.h"
#include "Engine/Render/RenderScene.h"
#include "Engine/Render/SunShadow.h"

namespace Zelk::Engine {

namespace {

// RunUntil stops before these: a pass of event 299 runs before the opaque things, one of 300 after
// them. From 602 on, passes find the finished picture in the target.
constexpr int OpaqueThere = 300, SkyThere = 400, AirThere = 450, TransparentThere = 500, WorldThere = 600,
              FullSize = 602;    // events

const Property DepthTexture("_CameraDepthTexture"), OpaqueTexture("_CameraOpaqueTexture"), HasOpaque("_CameraHasOpaque");

// At least one pixel, however small the viewport or the scale.
int Rounded(float value) { return std::max(1, int(std::lround(value))); }

}

CameraPainter::CameraPainter(Engine::Camera& camera) : _camera(camera), _frame(camera, _view) {}

// Decides who follows the quality level in its render scale and its depth and opaque textures.
// Others are drawn at full size and get these textures only when they, or for depth a pass or an
// effect, ask.
bool CameraPainter::ShowsTheWorld() const
{
    return !_camera.Target || _camera.MainCamera
           || (_camera.Kind == Camera::Kind::Game && _camera.ClearMode == Camera::Clear::Sky);
}

// Raises both events, so that listeners who pair them stay in step, and drops what they queued in
// between.
void CameraPainter::Skip()
{
    Camera::BeforeRender.RaiseGuarded("Camera::BeforeRender", _camera);
    _camera._passes.clear();
    Camera::AfterRender.RaiseGuarded("Camera::AfterRender", _camera);
}

void CameraPainter::Paint()
{
    _camera._passes.clear();
    Camera::BeforeRender.RaiseGuarded("Camera::BeforeRender", _camera);
    // A copy is walked, so that a pass that calls Enqueue can't shift the list under RunUntil.
    const Scratch<Pass*> passes = _camera._passes;
    _camera._passes.clear();

    _target = _camera.Target ? _camera.Target : Graphics::WindowPicture();
    _place = _camera.PixelRect();
    if (_place.Width < 1 || _place.Height < 1)
        return;
    const bool whole = _place.Size() == _target->Size();
    const Quality::Settings& quality = Quality::Active();
    const bool isScreens = !_camera.Target || _camera.MainCamera;    // else the texture tells how many samples it wants
    const float scale = ShowsTheWorld() ? quality.RenderScale : 1;
    const bool half = _target->Look().Half || (_camera.Hdr && quality.Hdr);
    const int samples = isScreens && _camera.Multisampling ? quality.Samples : _target->Look().Samples;
    const bool keeps =
        _camera.ClearMode == Camera::Clear::Nothing || _camera.ClearMode == Camera::Clear::Depth;    // what was there
    RenderTexture::Description look = _target->Look();
    const bool isReworked = !passes.empty() || PostProcessing::Wanted(_camera);
    // A picture between is needed where scale, samples or format differ from the target, or where
    // passes or effects would rework a target of which only a part is ours. A place of 1600 by 900
    // at scale 0.5 gets 800 by 450. A camera that keeps what was there must draw into the target
    // itself, as the picture between doesn't have it.
    if (!keeps && (scale != 1 || samples != look.Samples || half != look.Half || (!whole && isReworked))) {
        look.Width = Rounded(_place.Width * scale), look.Height = Rounded(_place.Height * scale);
        look.Samples = samples;
        look.Half = half;
        _frame._color = Graphics::Temporary(look);
    } else
        _frame._color = _target;

    PaintWorld(passes);
    Camera::AfterRender.RaiseGuarded("Camera::AfterRender", _camera);
}

void CameraPainter::PaintWorld(const std::vector<Pass*>& passes)
{
    const bool inPlace = _frame._color == _target;
    const Vec2 size = inPlace ? _place.Size() : _frame._color->Size();
    _view = View::Of(_camera, Rounded(size.X), Rounded(size.Y));
    _view.Picture = _place.Size();
    constexpr float Seclusion = 100;
    const Bounds stage{_view.Position, Vec3{1, 1, 1} * (_camera.Far + Seclusion)};
    RenderScene::Get().Survey(_camera.LayerMask, _camera.Secluded ? &stage : nullptr);
    if (_camera.Shadows)
        SunShadow::Paint(_view, _camera);

    const auto& mode = _camera.ClearMode;
    const Environment& air = Environment::Active();
    // Without a sky in the environment the background colour is seen, since the Sky mode clears
    // with it too.
    const bool sky = mode == Camera::Clear::Sky && air.Sky;
    const Color& back = _camera.Background;
    Device::DrawInto into{_frame._color->Handle(),
                          0,
                          0,
                          0,
                          0,
                          mode == Camera::Clear::Sky || mode == Camera::Clear::Color,
                          mode != Camera::Clear::Nothing,
                          {back.R, back.G, back.B, back.A}};
    if (inPlace && _place.Size() != _target->Size())
        into.X = int(_place.X), into.Y = int(_place.Y), into.Width = Rounded(size.X), into.Height = Rounded(size.Y);
    _into = into;
    // Only the first drawing clears. Each Resume uses this copy, and would otherwise wipe out what
    // is there already.
    _into.ClearColor = _into.ClearDepth = false;
    _frame._into = _frame._color;

    DrawList list(_view);
    RenderScene::Get().Collect(list, _view, {.Layers = _camera.LayerMask, .Camera = &_camera});
    Device::Recorder::Get().Add(into);
    _view.Use();
    RunUntil(OpaqueThere, passes);
    list.DrawOpaque();
    RunUntil(SkyThere, passes);
    if (sky)
        FullScreen::Draw(nullptr, *air.Sky);
    const Quality::Settings& quality = Quality::Active();
    const bool occludes = PostProcessing::Occludes(_camera);
    // Taken after the opaque things and before the transparent ones, so it holds none of the
    // latter.
    if (_camera.DepthTexture || (ShowsTheWorld() && quality.DepthTexture) || occludes
        || std::ranges::any_of(passes, &Pass::NeedsDepth))
        TakeDepth();
    // TakeDepth leaves no depth behind when the picture has none.
    if (occludes && _frame._depth) {
        PostProcessing::Occlude(_frame);
        Resume();
    }
    RunUntil(AirThere, passes);
    if (_camera.OpaqueTexture || (ShowsTheWorld() && quality.OpaqueTexture))
        TakeOpaque();
    RunUntil(TransparentThere, passes);
    // Overlays are parted from the rest, so that effects don't touch them and they needn't share a
    // smaller size. Passes below 600 still belong to the world and run before them.
    if (PostProcessing::Wanted(_camera) || size != _place.Size()) {
        list.DrawTransparentBelowOverlays();
        RunUntil(WorldThere, passes);
        PaintOverlays(list);
    } else
        list.DrawTransparent();
    RunUntil(FullSize, passes);
    Finish();
    RunUntil(INT32_MAX, passes);

    // No other camera may take them for its own, and they go back to the pool.
    for (const Property name : {DepthTexture, OpaqueTexture, HasOpaque})
        if (Shader::Globals().Has(name))
            Shader::Globals().Remove(name);
}

void CameraPainter::RunUntil(int event, const std::vector<Pass*>& passes)
{
    bool any = false;
    for (; _nextPass < passes.size() && passes[_nextPass]->Event < event; _nextPass++) {
        // The pass before may have drawn elsewhere. After the last one Resume follows below, and
        // with no pass at all nothing is recorded.
        if (any)
            Resume();
        any = true;
        Base::Guard::Run(passes[_nextPass]->Name, [&] { passes[_nextPass]->Run(_frame); });
    }
    if (any)
        Resume();
}

void CameraPainter::Resume()
{
    // Asked anew each time, since the picture may have been exchanged meanwhile.
    _into.Target = _frame._color->Handle();
    _frame._into = _frame._color;
    Device::Recorder::Get().Add(_into);
}

void CameraPainter::TakeDepth()
{
    RenderTexture::Description look = _frame._color->Look();
    if (!look.DepthBits)
        return;
    look.DepthOnly = true;
    look.Half = false;
    look.Samples = 1;
    _frame._depth = Graphics::Temporary(look);
    // A mean of two depths at an edge would be a depth at which nothing stands.
    _frame._depth->Filter = Filter::Point;
    Device::Recorder::Get().Add(Device::CopyDepth{_frame._color->Handle(), _frame._depth->Handle()});
    Shader::Globals().SetTexture(DepthTexture, _frame._depth);
    Resume();
}

void CameraPainter::TakeOpaque()
{
    RenderTexture::Description look = _frame.Like();
    look.Width = std::max(look.Width / 2, 1), look.Height = std::max(look.Height / 2, 1);    // mirrors and glass blur it anyway
    const auto copy = Graphics::Temporary(look);
    copy->Filter = Filter::Bilinear;
    // The goal comes first, then the source is copied into it; 1600 by 900 becomes 800 by 450.
    _frame.DrawInto(copy);
    _frame.Copy(_frame._color);
    Shader::Globals().SetTexture(OpaqueTexture, copy);
    // Is 1 only with a depth as well, so TakeDepth has to come before.
    Shader::Globals().SetFloat(HasOpaque, _frame._depth != nullptr);
    Resume();
}

/// Labels are drawn into the target itself, so that they are sharp however small the world was drawn.
void CameraPainter::PaintOverlays(DrawList& list)
{
    // Labels can go into the target early only if the picture between covers all of it.
    const bool leaves = _frame._color != _target && _place.Size() == _target->Size();
    const bool hides = leaves && std::ranges::any_of(RenderScene::Get().Canvases, [&](const CanvasDrawing* canvas) {
                           return canvas->Shown && !canvas->MovesWithCamera && canvas->Camera == &_camera;
                       });    // a canvas that stands in the world needs its depth
    const bool isFullSize = _frame._color->Size() == _target->Size();
    if (PostProcessing::Wanted(_camera)) {
        // At equal size the effects write straight into the target, which spares a copy: Finish
        // then finds nothing left to do.
        const auto into = leaves && !hides && isFullSize ? _target : _frame._color;
        PostProcessing::Run(_frame, into);
        _frame._color = into;
    }
    if (leaves && !hides) {
        Finish();
        Resume();
        // The depth of the world stays behind in the other picture, and what the target holds must
        // not hide labels.
        _frame.ClearDepth();
    }
    Resume();
    list.DrawOverlays();
}

// Does nothing the second time, so PaintWorld can call it even after PaintOverlays has.
void CameraPainter::Finish()
{
    if (_frame._color == _target)
        return;
    const bool grows = _frame._color->Size().X < _place.Width;
    // With several samples or the effects, edges are smoothed already; else they would show as
    // steps once enlarged.
    if (grows && _frame._color->Look().Samples == 1 && !PostProcessing::Wanted(_camera))
        PostProcessing::SmoothSteps(_frame);
    // `done` keeps the old picture alive until it is copied, while Resume already leads to the
    // target.
    const std::shared_ptr<RenderTexture> done = std::exchange(_frame._color, _target);
    _into = {_target->Handle(), int(_place.X), int(_place.Y), Rounded(_place.Width), Rounded(_place.Height), false, false, {}};
    Resume();
    FullScreen::Copy(*done);
    // Later drawing must count in pixels of the target, no longer in those of the smaller picture.
    _view.Width = Rounded(_place.Width), _view.Height = Rounded(_place.Height);
    _view.Use();
}

}
