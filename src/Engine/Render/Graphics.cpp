/*
 * Drives the frame's drawing through the one Recorder. DrawFrame clears the window picture, lets
 * the cameras render, lays the canvases without a camera on top, then presents and hands the
 * recorded list over. Clear, Copy and Draw record work on a given target right away, while Draw of
 * Instances only queues a crowd in RenderScene for the cameras of this frame. Temporary lends
 * textures from a pool that tells by their reference counts whether they are in use.
 */
#include "Engine/Render/Graphics.h"

#include "Base/Errors.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/World.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/CameraPainter.h"
#include "Engine/Render/CanvasDrawing.h"
#include "Engine/Render/Device/Recorder.h"
#include "Engine/Render/DrawList.h"
#include "Engine/Render/FullScreen.h"
#include "Engine/Render/RenderScene.h"
#include "Engine/Render/View.h"

namespace Zelk::Engine::Graphics {

namespace {

const FrameStep step("Cameras", "Drawing", {}, &DrawFrame);

Kind device = Kind::Null;

struct Spare {
    std::shared_ptr<RenderTexture> Texture;
    int Idle = 0;    // frames
};
std::vector<Spare>& Spares()
{
    static auto& spares = *new std::vector<Spare>();
    return spares;
}

void DropIdleTextures()
{
    constexpr int LongestIdle = 10;
    // A count above one means that someone besides the pool holds the texture. One let go during
    // frame N counts 1 at the end of that frame and 11 at the end of frame N + 10, when it is
    // dropped unless it was taken again.
    for (Spare& spare : Spares())
        spare.Idle = spare.Texture.use_count() > 1 ? 0 : spare.Idle + 1;
    std::erase_if(Spares(), [](const Spare& spare) { return spare.Idle > LongestIdle; });
}

Device::Recorder& Into(const std::shared_ptr<RenderTexture>& target, const Color* clear)
{
    Device::Recorder& recorder = Device::Recorder::Get();
    const Color c = clear ? *clear : Color{0, 0, 0, 0};
    // Without a colour the target keeps what it shows; with one, depth is cleared as well.
    recorder.Add(Device::DrawInto{target->Handle(), 0, 0, 0, 0, clear != nullptr, clear != nullptr, {c.R, c.G, c.B, c.A}});
    return recorder;
}

// Stands in for DrawFrame: cameras get Skip instead of Render. The crowds are cleared all the
// same, or they would pile up from frame to frame.
void SkipFrame()
{
    for (const Ref<Camera>& camera : Camera::All())
        if (camera)
            CameraPainter(*camera).Skip();
    RenderScene::Get().Crowds.clear();

    constexpr size_t MostKept = 1 << 16;    // of what cameras with a picture of their own go on drawing
    // Skipped frames don't end in a HandOver of their own, so what is recorded meanwhile would
    // grow without end. It is handed over once there are more than 65536 uniforms.
    if (Device::Recorder& recorder = Device::Recorder::Get(); recorder.List.Uniforms.size() > MostKept)
        recorder.HandOver();
}

/// The canvases without a camera, by their order.
void DrawOverlays()
{
    Scratch<const CanvasDrawing*> overlays;
    for (const CanvasDrawing* canvas : RenderScene::Get().Canvases)
        if (canvas->Shown && !canvas->Camera)
            overlays.push_back(canvas);
    if (overlays.empty())
        return;
    const View view = View::OfScreen(Screen::Width(), Screen::Height());
    DrawList list(view);
    for (const CanvasDrawing* canvas : overlays)
        list.Take(*canvas);
    // Keeps the colours that the cameras drew and clears only the depth, so that the scene can't
    // hide the canvases.
    Device::Recorder::Get().Add(Device::DrawInto{WindowPicture()->Handle(), 0, 0, 0, 0, false, true, {}});
    view.Use();
    list.DrawTransparent();
}

}

void Open(Kind kind, Window* window)
{
    Device::Recorder& recorder = Device::Recorder::Get();
    // The new kind is set only after the recorder has opened. If an exception leaves this method,
    // Device() says Null and CanDraw() is false.
    device = Kind::Null;
    if (kind == Kind::Null)
        recorder.Open(Device::MakeNullDevice(), false);
    else if (kind == Kind::Window && !window)
        throw Base::ArgumentNull("window");
    else
        recorder.Open(Device::MakeGlDevice(kind == Kind::Window ? Device::WindowContext(*window) : Device::OffScreenContext()),
                      true);
    device = kind;
}

void Close() { Open(Kind::Null); }
Kind Device() { return device; }
const Facts& About() { return Device::Recorder::Get().Thread().About(); }

const std::shared_ptr<RenderTexture>& WindowPicture()
{
    static const auto& picture = *new auto(std::make_shared<RenderTexture>(RenderTexture::Description{1, 1}, "Window"));
    // Resized at each call, so the picture follows the screen. A screen of size 0 still gives a
    // picture of 1 by 1.
    picture->Resize(std::max(1, Screen::Width()), std::max(1, Screen::Height()));
    return picture;
}

void DrawFrame()
{
    constexpr Color Black{0, 0, 0, 1};
    if (SkipsFrames)
        return SkipFrame();
    Into(WindowPicture(), &Black);
    for (const Ref<Camera>& camera : Camera::All())
        if (camera)
            Base::Guard::Run("Camera", [&] { camera->Render(); });
    DrawOverlays();
    // Crowds last for one frame and the cameras have drawn by now; kept any longer, they would be
    // drawn again in the next frame.
    RenderScene::Get().Crowds.clear();
    Device::Recorder::Get().Add(Device::Present{WindowPicture()->Handle()});
    Device::Recorder::Get().HandOver();
    DropIdleTextures();
}

void Clear(const std::shared_ptr<RenderTexture>& target, const Color& color) { Into(target, &color); }

void Copy(const std::shared_ptr<Texture>& from, const std::shared_ptr<RenderTexture>& to)
{
    from->Handle();
    Into(to, nullptr);
    FullScreen::Copy(*from);
}

void Draw(const std::shared_ptr<Texture>& from, const std::shared_ptr<RenderTexture>& to, const Material& material, size_t pass)
{
    Into(to, nullptr);
    // Puts a view of the target's size in force, for materials whose shader reads the view's
    // values.
    View::OfScreen(to->Width(), to->Height()).Use();
    FullScreen::Draw(from.get(), material, pass);
}

std::shared_ptr<RenderTexture> Temporary(const RenderTexture::Description& description)
{
    // A count of one means that only the pool holds the texture. The returned copy raises it to
    // two, which marks the texture as taken: two calls in a row with the same description give two
    // textures.
    for (Spare& spare : Spares())
        if (spare.Texture.use_count() == 1 && spare.Texture->Look() == description) {
            spare.Idle = 0;
            return spare.Texture;
        }
    return Spares().emplace_back(std::make_shared<RenderTexture>(description, "Temporary")).Texture;
}

void Draw(const Instances& instances)
{
    if (!instances.Mesh || !instances.Material)
        throw Base::ArgumentNull("instances");
    auto& crowd = RenderScene::Get().Crowds.emplace_back(RenderScene::Crowd{instances, {}});
    // The span doesn't own its matrices and the cameras draw later, so the places are copied now.
    crowd.Kept.assign(instances.Places.begin(), instances.Places.end());
}

Statistics Counted()
{
    Device::RenderThread& thread = Device::Recorder::Get().Thread();
    const Device::Counts c = thread.Counted();
    // Filled by position, so the order must match the fields of Statistics: ProgramChanges lands
    // in PassChanges, Ms in DeviceMs.
    return {c.DrawCalls, c.Instances, c.ProgramChanges, c.Triangles, c.Vertices,
            c.Textures,  c.Meshes,    c.TextureBytes,   c.MeshBytes, c.Ms};
}

}
