#pragma once

#include "Engine/Core/Math.h"
#include "Engine/Core/Ref.h"
#include "Engine/Render/Picture.h"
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

/// Before the first frame; without it the device is the null one. Throws NotSupported where there is no such device.
void Open(Kind kind, Engine::Window* window = nullptr);
void Close();    // waits for it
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
Picture Capture();    // what the window shows, once the frame is drawn; throws NotSupported on the null device

// At once, in the order of the calls.
void Clear(const std::shared_ptr<RenderTexture>& target, const Color& color);                 // depth too
void Copy(const std::shared_ptr<Texture>& from, const std::shared_ptr<RenderTexture>& to);    // stretched
void Draw(const std::shared_ptr<Texture>& from, const std::shared_ptr<RenderTexture>& to, const Material& material,
          size_t pass = 0);
std::shared_ptr<RenderTexture> Temporary(const RenderTexture::Description& description);    // used again once nobody holds it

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

/// Of the frame before.
struct Statistics {
    int DrawCalls = 0, Batches = 0, PassChanges = 0, Cameras = 0;
    int64_t Triangles = 0, Vertices = 0;
    int Textures = 0, Meshes = 0;
    int64_t TextureBytes = 0, MeshBytes = 0;
    float RenderThreadMs = 0, WaitMs = 0;
};
Statistics Counted();

}
}
