#pragma once

#include "Engine/Core/Math.h"
#include "Engine/Core/Ref.h"
#include "Engine/Render/RenderTexture.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string>

namespace Zelk::Engine {

class Camera;
class Material;
class Mesh;
class Window;

/// The graphics device, and drawing outside of cameras.
namespace Graphics {

enum class Kind { Null, OffScreen, Window };    // Null counts and draws nothing

/// Until then the device is the null one. Textures, meshes and shaders move over by themselves. Throws NotSupported.
void Open(Kind kind, Engine::Window* window = nullptr);
void Close();    // waits for it, then the null device again; before the window goes
Kind Device();
inline bool CanDraw() { return Device() != Kind::Null; }

struct Facts {
    std::string Name, Maker, Version;
    int LargestTexture = 0;
};
const Facts& About();
constexpr bool LinearColors = false;    // colours are blended as displayed

/// Every camera in order, then the canvases over the window. A step of the frame.
void DrawFrame();
inline bool SkipsFrames = false;    // it draws nothing then, for runs that nobody watches
const std::shared_ptr<RenderTexture>&
WindowPicture();    // what the window shows, or would show; Read() it once the frame is drawn

// At once, in the order of the calls. Not while a camera draws; its passes have a CameraFrame.
void Clear(const std::shared_ptr<RenderTexture>& target, const Color& color);                 // depth too
void Copy(const std::shared_ptr<Texture>& from, const std::shared_ptr<RenderTexture>& to);    // stretched
void Draw(const std::shared_ptr<Texture>& from, const std::shared_ptr<RenderTexture>& to, const Material& material,
          size_t pass = 0);

/// A texture of that kind which nobody else holds; what it shows is chance. Let go of it, and others may use it.
std::shared_ptr<RenderTexture> Temporary(const RenderTexture::Description& description);

/// A mesh at many places, in this frame only. For one camera, or for all.
struct Instances {
    std::shared_ptr<Engine::Mesh> Mesh;
    size_t Submesh = 0;
    std::shared_ptr<Engine::Material> Material;
    std::span<const Matrix> Places;
    Bounds Around;    // of all of them
    Ref<Engine::Camera> Camera;
    int Layer = 0;
    bool CastShadows = false, ReceiveShadows = true;
};
void Draw(const Instances& instances);

struct Statistics {    // of the last frame that the device has finished
    int DrawCalls = 0, Instances = 0, PassChanges = 0;
    int64_t Triangles = 0, Vertices = 0;
    int Textures = 0, Meshes = 0;    // on the device
    int64_t TextureBytes = 0, MeshBytes = 0;
    float DeviceMs = 0;    // the render thread's work
};
Statistics Counted();

}
}
