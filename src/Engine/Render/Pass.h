#pragma once

#include "Engine/Core/Math.h"
#include "Engine/Render/RenderTexture.h"

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace Zelk::Engine {

class Camera;
class CameraFrame;
class Material;
class Renderer;

/// A step in a camera's picture, in order of the events. Before 0 the picture is empty; opaque things are drawn at 250, the
/// sky at 350, transparent ones at 450; from 600 on the world is finished. What comes after 601 has the target's full size.
///
///     void Begin(Camera& camera) { if (camera.MainCamera) camera.Enqueue(_grey); }    // subscribed to Camera::BeforeRender
class Pass {
public:
    Pass(int event, std::string name) : Event(event), Name(std::move(name)) {}
    virtual ~Pass() = default;

    int Event;
    std::string Name;
    bool NeedsColor = false;    // reads or replaces the picture, so the camera can't draw into the window directly
    bool NeedsDepth = false;    // reads "_CameraDepthTexture", whatever the camera is set to

    virtual void Run(CameraFrame& frame) = 0;
};

/// The picture of one camera while its passes work on it.
class CameraFrame {
public:
    struct Filter {
        int FirstQueue = 0, LastQueue = 5000;
        uint32_t Layers = 0xFFFFFFFF;    // together with the camera's mask, unless IgnoreMask
        uint32_t RenderingLayers = 0xFFFFFFFF;
        std::optional<int> SortingLayer;
        bool IgnoreMask = false;
        bool Canvases = true;    // UI of this camera too
    };

    Engine::Camera& Camera() const { return _camera; }
    const std::shared_ptr<RenderTexture>& Color() const { return _color; }    // null while the window is drawn into directly
    std::shared_ptr<Texture> Depth() const;                                   // null when nobody asked for it
    void SetColor(std::shared_ptr<RenderTexture> color) { _color = std::move(color); }    // later passes go on with this picture

    /// Textures of this frame only. Like(): one sample, no depth, otherwise as the camera's picture.
    RenderTexture::Description Like() const;
    std::shared_ptr<RenderTexture> Temporary(const RenderTexture::Description& description, std::string name);
    std::map<std::string, std::shared_ptr<RenderTexture>, std::less<>> Shared;    // what passes of this frame hand on

    // Drawing goes to the camera's picture, with its depth, until a pass says otherwise; each pass starts so again.
    void DrawInto(std::shared_ptr<RenderTexture> target, std::optional<Engine::Color> clear = {});
    void UseFreshDepth();    // depth and stencil of its own, cleared, for the rest of the pass
    void FullScreen(const std::shared_ptr<Texture>& source, const Material& material,
                    size_t pass = 0);    // source: "_BlitTexture"
    void Copy(const std::shared_ptr<Texture>& source);
    void Draw(const Filter& filter);    // with their own materials, sorted as transparent things
    void Draw(const Renderer& renderer, const Material& material, size_t submesh, size_t pass);

private:
    friend class CameraPainter;
    explicit CameraFrame(Engine::Camera& camera) : _camera(camera) {}

    Engine::Camera& _camera;
    std::shared_ptr<RenderTexture> _color;
};

}
