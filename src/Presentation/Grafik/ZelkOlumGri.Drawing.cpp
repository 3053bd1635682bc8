/*
 * Draws the grey world as up to three passes over a game camera's picture. EnqueueGrey moves the
 * fade on once a frame, then queues CopyPass (only while characters keep their colours), MaskPass
 * and GreyPass. The passes hand their textures on by name through the frame's Shared table: the
 * copy feeds the mask, and the mask tells GreyPass what stays coloured. The last two share one
 * material, so nothing is queued until that exists.
 */
#include "Presentation/Grafik/ZelkOlumGri.h"

#include "Base/Log.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Graphics.h"

namespace Zelk::Grafik {

using namespace Engine;

namespace {

constexpr const char* ShaderPath = "Zelk/Shaders/ZelkOlumGri";
// The values are the pass indices handed to Draw and FullScreen, so their order has to match the
// order of the passes in the shader.
enum ShaderPass { PassGrey, PassGreyMasked, PassMask, PassHidden, PassDiff };
constexpr float DiffGain = 8;

// What the passes of a frame hand on.
constexpr const char* Before = "_ZelkOlumOnce";
constexpr const char* Mask = "_ZelkOlumMaske";

const Property ParamsId("_ZelkOlumGri"), MaskId(Mask), BeforeId(Before), DiffId("_ZelkOlumFark");

std::shared_ptr<RenderTexture> Find(const CameraFrame& frame, const char* name) { return frame.Shared.Find(name); }
}

std::shared_ptr<Material> ZelkOlumGri::_mat;

bool ZelkOlumGri::GameCamera(const Camera& camera) { return camera.Kind == Camera::Kind::Game && camera.MainCamera; }

bool ZelkOlumGri::EnsureMaterial()
{
    if (_mat)
        return true;
    auto shader = Shader::Find(ShaderPath);
    if (!shader)
        shader = Shader::Find("Hidden/ZELK/OlumGri");
    if (!shader) {
        Base::Log::Warning("[ZELK-OLUMGRI] gölgelendirici yok: Zelk/Shaders/ZelkOlumGri");
        return false;
    }
    _mat = std::make_shared<Material>(shader);
    return true;
}

// _warm is set only once the shader is prepared, so a call that came too early to draw can simply
// be repeated. EnqueueGrey makes the material itself if this did nothing.
void ZelkOlumGri::Preload()
{
    if (_disabled || _warm || !Graphics::CanDraw() || !EnsureMaterial())
        return;
    _mat->Shader()->Prepare();
    _warm = true;
    Base::Log::Info("[ZELK-OLUMGRI] ön yükleme: gölgelendirici {0} geçiş hazır (ilk ölümde derleme beklenmez)",
                    _mat->PassCount());
}

void ZelkOlumGri::EnqueueGrey(Camera& camera)
{
    if (_disabled || !GameCamera(camera))
        return;
    // exchange gives back the frame of the last step, so with several game cameras the first one
    // in a frame moves the fade and the others just draw it.
    if (std::exchange(_tickFrame, Time::Frame()) != Time::Frame())
        Tick();
    if (!State.Renders() || TestSuspend || !EnsureMaterial())
        return;

    static CopyPass copy;
    static MaskPass mask;
    static GreyPass grey;
    // Read after Tick, so a revival applied in this very frame already gives the characters their
    // colours back.
    const bool units = !State.DeathMode;
    if (units) {
        CollectUnits();
        LastMaskRenderers = int(Units.size());
        MaskFrames++;
    }
    if (!Roots2D.empty())
        MarkAll();
    if (units) {
        camera.Enqueue(copy);
        CopyFrames++;
    }
    mask.Mat = grey.Mat = _mat;
    mask.WithUnits = units;
    camera.Enqueue(mask);
    grey.Value = State.Value;
    camera.Enqueue(grey);
    Frames++;
}

ZelkOlumGri::CopyPass::CopyPass() : Pass(451, "ZELK ölüm gri — saydamlar öncesi kopya") {}

void ZelkOlumGri::CopyPass::Run(CameraFrame& frame)
{
    const auto copy = frame.Shared[Before] = Graphics::Temporary(frame.Like());
    frame.DrawInto(copy);
    frame.Copy(frame.Color());
}

ZelkOlumGri::MaskPass::MaskPass() : Pass(500, "ZELK ölüm gri — renkli kalanlar maskesi") { NeedsDepth = true; }

void ZelkOlumGri::MaskPass::Run(CameraFrame& frame)
{
    RenderTexture::Description look = frame.Like();
    look.Half = false;
    const auto mask = frame.Shared[Mask] = Graphics::Temporary(look);
    frame.DrawInto(mask, Color{0, 0, 0, 0});

    const uint32_t layers = frame.Camera().LayerMask;
    frame.Draw({.Layers = layers, .RenderingLayers = Bit2DDerin, .Canvases = false});
    // Deep2D is rebuilt at most four times a second, so a renderer in it may be gone by now.
    if (frame.Depth())
        for (const Ref<Renderer>& renderer : Deep2D)
            if (renderer && renderer->Shown())
                frame.Draw(*renderer, *Mat, 0, PassHidden);
    frame.Draw({.Layers = layers, .RenderingLayers = Bit2DOnde, .Canvases = false});

    if (WithUnits && frame.Depth())
        for (const Ref<Renderer>& renderer : Units)
            if (renderer && renderer->Visible())
                for (size_t submesh = 0; submesh < std::max<size_t>(renderer->Materials().size(), 1); submesh++)
                    frame.Draw(*renderer, *Mat, submesh, PassMask);
    if (const auto before = WithUnits ? Find(frame, Before) : nullptr) {
        Shader::Globals().SetTexture(BeforeId, before);
        Shader::Globals().SetFloat(DiffId, DiffGain);
        frame.FullScreen(frame.Color(), *Mat, PassDiff);
        Shader::Globals().SetTexture(BeforeId, nullptr);    // it goes back to the pool after the frame
    }
}

ZelkOlumGri::GreyPass::GreyPass() : Pass(601, "ZELK ölüm gri") {}

void ZelkOlumGri::GreyPass::Run(CameraFrame& frame)
{
    const auto mask = Find(frame, Mask), source = frame.Color();
    const auto grey = Graphics::Temporary(frame.Like());
    frame.DrawInto(grey);
    // The third number is 1 only if both the mask and the copy were made in this frame, which
    // means that characters stay in colour.
    Shader::Globals().SetVector(ParamsId, {Value, GreyMap, mask && Find(frame, Before) ? 1.0f : 0.0f, 0});
    if (mask)
        Shader::Globals().SetTexture(MaskId, mask);
    frame.FullScreen(source, *Mat, mask ? PassGreyMasked : PassGrey);
    Shader::Globals().SetTexture(MaskId, nullptr);
    frame.SetColor(grey);
}

}
