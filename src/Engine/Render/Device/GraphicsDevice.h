#pragma once

#include "Engine/Render/Device/Commands.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/Picture.h"

#include <memory>

namespace Zelk::Engine::Device {

/// What counts in a frame, on any device.
struct Counts {
    int DrawCalls = 0, Instances = 0, ProgramChanges = 0;
    int64_t Triangles = 0, Vertices = 0;
    int Textures = 0, Meshes = 0;    // that the device keeps now
    int64_t TextureBytes = 0, MeshBytes = 0;
    float Ms = 0;    // of work
};

/// Replays command lists. Everything but the making runs on one thread.
class GraphicsDevice {
public:
    virtual ~GraphicsDevice() = default;
    virtual Graphics::Facts Begin() = 0;    // first call on its thread; throws NotSupported
    virtual void Run(const CommandList& list) = 0;
    virtual void End() = 0;    // last call on its thread

    const Counts& Counted() const { return _counts; }    // of the frame that was presented last

protected:
    Counts _counts;
};

/// Where GL comes from. Used on the device's thread.
class GlContext {
public:
    virtual ~GlContext() = default;
    virtual void Enter() = 0;    // throws NotSupported
    virtual void Leave() = 0;
    virtual bool WindowSize(int& width, int& height) { return width = height = 0; }    // in pixels; false without a window
    virtual void Show() {}                                                             // the window's new picture
};
std::unique_ptr<GlContext> OffScreenContext();
std::unique_ptr<GlContext> WindowContext(Engine::Window& window);

std::unique_ptr<GraphicsDevice> MakeNullDevice();
std::unique_ptr<GraphicsDevice> MakeGlDevice(std::unique_ptr<GlContext> context);

}
