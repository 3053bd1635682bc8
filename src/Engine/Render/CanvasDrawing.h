#pragma once

#include "Engine/Core/Ref.h"
#include "Engine/Render/Device/Owned.h"
#include "Engine/Render/Vertex.h"

#include <algorithm>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

namespace Zelk::Engine {

class Camera;
class Material;
class Texture;
namespace Device {
struct Instance;
}

/// A corner of what a canvas draws. Small, since there are very many.
struct CanvasVertex {
    struct Tint {                  // often the same all around a quad
        uint16_t Color[4] = {};    // 16384 is 1: it may brighten up to almost 4
        int16_t Uv2[2] = {};       // -32767 .. 32767 for -1 .. 1
        bool operator==(const Tint&) const = default;

        Tint() = default;
        Tint(const Engine::Color& color, const Vec2& uv2)
            : Color{Part(color.R), Part(color.G), Part(color.B), Part(color.A)}, Uv2{Share(uv2.X), Share(uv2.Y)}
        {}
        static uint16_t Part(float value) { return uint16_t(std::min(std::max(value, 0.0f) * 16384 + 0.5f, 65535.0f)); }
        static int16_t Share(float value) { return int16_t(std::min(std::max(value, -1.0f), 1.0f) * 32767); }
    };

    Vec2 Position, Uv;
    Tint Look;
    bool operator==(const CanvasVertex&) const = default;
};

/// What a UI canvas hands over: one list of quads, and ranges of it that are drawn with a material each. It stays on the device
/// until it changes. Drawn while it lives and is Shown.
class CanvasDrawing {
public:
    /// Shapes that cut what follows: where they are more than half opaque it shows. Drawn once to add, once to remove, and
    /// not seen themselves.
    enum class Mask : uint8_t { None, Add, Remove };

    struct Range {
        uint32_t First = 0, Count = 0;                 // quads
        std::shared_ptr<Engine::Material> Material;    // null: the default UI material
        std::shared_ptr<Engine::Texture> Texture;      // "_MainTex"; null: white
        std::optional<Rect> Clip;                      // in the space of the positions
        Vec2 Softness;                                 // the clip fades out over this much, inwards
        CanvasDrawing::Mask Mask = Mask::None;
        uint8_t Depth = 0;    // how many masks it lies in
    };

    CanvasDrawing();
    CanvasDrawing(const CanvasDrawing&) = delete;
    ~CanvasDrawing();

    // Four corners each, in order around.
    void SetQuads(std::vector<CanvasVertex> corners);
    std::span<const CanvasVertex> Quads() const { return _corners; }
    std::span<CanvasVertex> Edit(size_t firstQuad, size_t count);    // to be written at once; throws ArgumentOutOfRange
    std::vector<Range> Ranges;                                       // drawn in this order

    bool Shown = false;
    Ref<Engine::Camera> Camera;      // unset: over the whole window, after all cameras
    Matrix Place;                    // from the positions into the world, or to pixels of the window
    bool MovesWithCamera = false;    // Place then counts from the camera: far from the origin, the world's numbers are too coarse
    bool OnTop = false;              // whatever lies nearer to the camera
    int Layer = 5;
    int SortingLayer = 0, SortingOrder = 0;    // equal ones in the order of their making

    static constexpr uint8_t AlwaysPasses = 8;    // among the depth tests
    static const std::shared_ptr<Engine::Material>& DefaultMaterial();

private:
    friend class CameraPainter;
    friend class DrawList;
    void Send() const;
    void Draw(const Device::Instance& place) const;

    struct Span {
        size_t First, End;
    };    // corners
    std::vector<CanvasVertex> _corners;
    mutable std::vector<Span> _changed;    // that the device lacks
    mutable bool _allChanged = true;
    mutable Device::Owned _device{Device::Kind::Mesh};
};

}
