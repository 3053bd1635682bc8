#pragma once

#include "Base/Event.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/Scratch.h"
#include "Engine/Render/Matrix4.h"
#include "Engine/Render/RenderTexture.h"

#include <memory>
#include <optional>
#include <vector>

namespace Zelk::Engine {

class Pass;

/// Draws what its node looks at, along +z: into a texture, or into the window. Cameras draw in order of their Depth.
class Camera : public Component {
public:
    enum class Kind : uint8_t { Game, SceneView, Preview, Reflection, Overlay };
    enum class Clear : uint8_t { Sky, Color, Depth, Nothing };

    Camera::Kind Kind = Kind::Game;
    bool MainCamera = false;    // its tag; passes of the game look for it
    float Depth = 0;
    uint32_t LayerMask = 0xFFFFFFFF;    // bit n: nodes of layer n
    Camera::Clear ClearMode = Clear::Sky;
    Engine::Color Background{0, 0, 0, 0};
    std::shared_ptr<RenderTexture> Target;    // none: the window
    Rect Viewport{0, 0, 1, 1};                // part of the target

    float FieldOfView = 60;    // vertical, degrees
    bool Orthographic = false;
    float OrthographicSize = 5;    // half the height
    float Near = 0.3f, Far = 1000;
    std::optional<float> Aspect;          // else that of the viewport
    std::optional<Matrix4> Projection;    // instead of all above

    // What it takes part in. Those marked * are kept and given back, nothing more.
    bool Shadows = true;
    bool PostProcessing = true;    // edges are smoothed; with Hdr, the volume in force applies
    bool DepthTexture = false;     // "_CameraDepthTexture" for shaders; passes may ask for it too
    bool OpaqueTexture = false;    // "_CameraOpaqueTexture": what was drawn before all that is transparent
    bool Hdr = false;              // where the quality level has it
    bool Multisampling = true;
    bool Dithering = false;
    bool Secluded = false;    // it looks at a stage of its own: what was far from there a frame ago is not looked for
    int Antialiasing = 0, AntialiasingQuality = 0;    // 0 .. 3 and 0 .. 2: more is finer
    int RendererIndex = -1;                           // *

    static Ref<Camera> Main();            // the first active one with the tag
    static Scratch<Ref<Camera>> All();    // active ones, in the order of drawing

    /// Draws now, even when disabled. Light, ambient and fog are those of this moment.
    void Render();

    // For each camera: before, its passes, after.
    static Base::Event<Camera&> BeforeRender;
    static Base::Event<Camera&> AfterRender;
    void Enqueue(Pass& pass);    // for the drawing that BeforeRender announces; equal events run in this order

    Rect PixelRect() const;
    Matrix4 ViewMatrix() const;
    Matrix4 ProjectionMatrix() const;

    // Screen points are pixels of the target, viewport points 0 .. 1, both from the lower left corner.
    // Z is the distance in front of the camera; 0 or less lies behind.
    Vec3 WorldToScreen(const Vec3& point) const;
    Vec3 WorldToViewport(const Vec3& point) const;
    Vec3 ScreenToWorld(const Vec3& point) const;
    Vec3 ViewportToWorld(const Vec3& point) const;
    Ray ScreenRay(const Vec2& point) const;    // from the near plane
    Ray ViewportRay(const Vec2& point) const;
    bool Sees(const Bounds& bounds) const;    // by its frustum alone

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("kind", &Camera::Kind);
        visit("mainCamera", &Camera::MainCamera);
        visit("depth", &Camera::Depth);
        visit("layerMask", &Camera::LayerMask);
        visit("clear", &Camera::ClearMode);
        visit("background", &Camera::Background);
        visit("target", &Camera::Target);
        visit("viewport", &Camera::Viewport);
        visit("fieldOfView", &Camera::FieldOfView);
        visit("orthographic", &Camera::Orthographic);
        visit("orthographicSize", &Camera::OrthographicSize);
        visit("near", &Camera::Near);
        visit("far", &Camera::Far);
        visit("shadows", &Camera::Shadows);
        visit("postProcessing", &Camera::PostProcessing);
    }

    void Enable() override;
    void Disable() override;

private:
    friend class CameraPainter;
    Scratch<Pass*> _passes;
};

}
