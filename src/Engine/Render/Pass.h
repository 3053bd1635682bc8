#pragma once

#include "Engine/Core/Math.h"
#include "Engine/Core/Scratch.h"
#include "Engine/Render/PropertyBlock.h"
#include "Engine/Render/RenderTexture.h"

#include <memory>
#include <optional>
#include <string>

namespace Zelk::Engine {

class Camera;
class CameraFrame;
class Material;
class Renderer;
struct View;

/// A step in a camera's picture, in order of the events. Opaque things are there from 300 on, the sky from 400, transparent
/// ones from 500; at 600 the world is finished. What comes after 601 has the target's full size.
///
///     void Begin(Camera& camera) { if (camera.MainCamera) camera.Enqueue(_grey); }    // subscribed to Camera::BeforeRender
class Pass {
public:
    Pass(int event, std::string name) : Event(event), Name(std::move(name)) {}
    virtual ~Pass() = default;

    int Event;
    std::string Name;
    bool NeedsDepth = false;    // reads "_CameraDepthTexture", whatever the camera is set to

    virtual void Run(CameraFrame& frame) = 0;    // must not read pixels back
};

/// Textures by their names. One that was never given is null.
class SharedTextures {
public:
    std::shared_ptr<RenderTexture>& operator[](Property name);
    std::shared_ptr<RenderTexture> Find(Property name) const;
    auto begin() const { return _all.begin(); }
    auto end() const { return _all.end(); }

private:
    Scratch<std::pair<Property, std::shared_ptr<RenderTexture>>> _all;
};

/// The picture of one camera while its passes work on it.
class CameraFrame {
public:
    Engine::Camera& Camera() const { return _camera; }
    const std::shared_ptr<RenderTexture>& Color() const { return _color; }
    const std::shared_ptr<RenderTexture>& Depth() const { return _depth; }    // null before 400, and when nobody asked for it
    void SetColor(std::shared_ptr<RenderTexture> color) { _color = std::move(color); }    // later passes go on with this picture

    /// For textures of this frame: one sample, no depth, otherwise as the camera's picture. See Graphics::Temporary.
    RenderTexture::Description Like() const;
    SharedTextures Shared;    // what passes of this frame hand on

    // Drawing goes to the camera's picture, until a pass says otherwise; each pass starts so again.
    void DrawInto(const std::shared_ptr<RenderTexture>& target, std::optional<Engine::Color> clear = {});
    void ClearDepth();    // and masks
    void FullScreen(const std::shared_ptr<Texture>& source, const Material& material,
                    size_t pass = 0);    // source: "_BlitTexture"
    void Copy(const std::shared_ptr<Texture>& source);

    struct Filter {
        uint32_t Layers = 0xFFFFFFFF;    // whatever the camera's own mask
        uint32_t RenderingLayers = 0xFFFFFFFF;
        std::optional<int> SortingLayer;
        bool Canvases = true;    // this camera's UI too
    };
    void Draw(const Filter& filter);    // with their own materials, sorted as transparent things
    void Draw(const Renderer& renderer, const Material& material, size_t submesh, size_t pass);

private:
    friend class CameraPainter;
    CameraFrame(Engine::Camera& camera, const View& view) : _camera(camera), _view(view) {}

    Engine::Camera& _camera;
    const View& _view;
    std::shared_ptr<RenderTexture> _color, _depth, _into;
};

}
