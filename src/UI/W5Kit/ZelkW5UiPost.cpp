/*
 * Takes the interface out of the camera's normal drawing and draws it in a pass of its own, late
 * in the frame. Register() notes a root canvas and marks it with the layer and the sorting layer.
 * From then on Begin() runs before each render, marks canvases below that root that lack the
 * marks, hides the layer from the camera and queues the pass. Init() must have subscribed Begin()
 * first; with the switch given, neither it nor Register() changes anything on a camera.
 */
#include "UI/W5Kit/ZelkW5UiPost.h"

#include "Base/Log.h"
#include "Base/Switch.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Pass.h"
#include "Engine/Render/Renderer.h"
#include "Engine/Ui/Canvas.h"

namespace Zelk::UI::ZelkW5UiPost {

namespace {

// As a bit, layer 5 is 32. Cameras lose this bit and the pass draws only this bit, so that the
// interface is not drawn twice.
constexpr uint32_t Mask = 1u << Layer;
constexpr int AfterAllEffects = 602;

std::vector<Ref<Canvas>> canvases;
bool strayCheck = false;

class UiPass : public Engine::Pass {
public:
    UiPass() : Pass(AfterAllEffects, "ZELK W5 UI (son işlemden sonra)") {}
    void Run(Engine::CameraFrame& frame) override
    {
        // Without this the depth left by the world could hide parts of the interface.
        frame.ClearDepth();
        frame.Draw({.Layers = Mask, .SortingLayer = SortingLayer});
    }
} pass;

// Expects a root: the list holds nothing else, so a nested canvas has to be asked for by its
// Root().
bool IsRegistered(const Ref<Canvas>& root) { return std::find(canvases.begin(), canvases.end(), root) != canvases.end(); }

bool IsMarked(const Canvas& canvas) { return canvas.MyNode().Layer == Layer && canvas.SortingLayer() == SortingLayer; }

void Mark(Canvas& canvas)
{
    canvas.MyNode().Layer = Layer;
    // A nested canvas that doesn't override sorting has no sorting layer of its own to set, so
    // only its node's layer is changed.
    if (canvas.SortingLayer() != SortingLayer && (canvas.IsRoot() || canvas.OverridesSorting()))
        canvas.SetSortingLayer(SortingLayer);
}

/// What lies on the interface's layer is drawn by nobody but the pass, and that draws canvases.
void CheckStray()
{
    Stray = 0;
    std::string first;
    for (const Ref<Engine::Renderer>& renderer : Engine::FindAll<Engine::Renderer>(true)) {
        const Node& node = renderer->MyNode();
        const Ref<Canvas> canvas = node.Layer == Layer ? node.FindAbove<Canvas>() : nullptr;
        if (node.Layer != Layer || (canvas && IsRegistered(canvas->Root())))
            continue;
        // The old count is tested, so only the first stray gives its name to the message.
        if (!Stray++)
            first = node.Name;
    }
    if (Stray)
        Base::Log::Warning("[W5-UIPOST] UI katmanında ({0}) kayıtlı tuval dışında {1} Renderer var (ilk: '{2}') — ana kamera bu "
                           "katmanı çizmiyor, W5 UI geçişi de çizmez: görünmezler, başka katmana alın",
                           Layer, Stray, first);
}

void Begin(Engine::Camera& camera)
{
    // Must come first: the search below dereferences each canvas, and those of an unloaded scene
    // may be gone.
    std::erase_if(canvases, [](const Ref<Canvas>& canvas) { return !canvas; });
    const bool drawsUi = std::any_of(canvases.begin(), canvases.end(),
                                     [&](const Ref<Canvas>& canvas) { return canvas->Active() && canvas->Camera() == &camera; });
    if (camera.Kind != Engine::Camera::Kind::Game || !drawsUi)
        return;
    for (Canvas* canvas : Canvas::Drawn())
        if (IsRegistered(canvas->Root()) && !IsMarked(*canvas)) {
            // Only the messages are limited to 20; marking and counting go on beyond that.
            constexpr int32_t mostLines = 20;
            Mark(*canvas);
            if (++Moved <= mostLines)
                Base::Log::Warning("[W5-UIPOST] iç tuval '{0}' UI katmanına alındı (Nested() çağrısı yok)",
                                   canvas->MyNode().Name);
        }
    // Done again on each render, since a camera may be new or may have got its mask back since
    // Register().
    camera.LayerMask &= ~Mask;
    // The check looks at all renderers, so it runs once after a scene load or a Register(), and
    // only after the loop above has marked the late canvases.
    if (std::exchange(strayCheck, false))
        CheckStray();
    camera.Enqueue(pass);
    Frames++;
}

const Engine::StartHook uiPostHook("ZelkW5UiPost", Engine::Wave::BeforeFirstScene, &Init);

}

void Init()
{
    static std::vector<Base::Subscription> hooks;
    // Starts from nothing, so that a second call doesn't keep the earlier subscriptions and
    // canvases.
    hooks.clear();
    canvases.clear();
    Frames = Moved = Stray = 0;
    strayCheck = true;
    hooks.push_back(Engine::Scene::Loaded.Subscribe([](Ref<Engine::Scene>) { strayCheck = true; }));
    if (Enabled())
        hooks.push_back(Engine::Camera::BeforeRender.Subscribe(&Begin));
    else
        Base::Log::Info("[W5-UIPOST] -zelkUiPostEski: arayüz eski yolda (kameranın son işleminden geçer)");
}

const Base::Switch uiInPost("-zelkUiPostEski", "the interface is part of the picture that is graded");

bool Enabled()
{
    // Read at the first call and then kept: the answer can't change between Init() and a later
    // Register().
    static const bool off = uiInPost.IsGiven();
    return !off;
}

void Register(const Ref<Canvas>& canvas)
{
    if (!canvas || !Enabled())
        return;
    const Ref<Canvas> root = canvas->Root();
    // Several canvases may share a root; it is listed once, however often it is registered.
    if (!IsRegistered(root))
        canvases.push_back(root);
    Mark(*root);
    strayCheck = true;
    const Ref<Engine::Camera> camera = root->Camera();
    // A root without a camera is left for Begin(), which clears the bit once a camera draws it.
    if (camera)
        camera->LayerMask &= ~Mask;
    Base::Log::Info("[W5-UIPOST] '{0}' son işlemden sonra çiziliyor (katman {1}, kamera {2})", root->MyNode().Name, Layer,
                    camera ? camera->MyNode().Name : "-");
}

void Nested(const Ref<Canvas>& canvas)
{
    if (canvas && Enabled())
        Mark(*canvas);
}

bool Handles(const Ref<Canvas>& canvas)
{
    // Also asks for the root's layer, as other code may have changed it since Register().
    return canvas && Enabled() && IsRegistered(canvas->Root()) && canvas->Camera() && canvas->Root()->MyNode().Layer == Layer;
}

}
