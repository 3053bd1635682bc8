#pragma once

#include "Engine/Core/Ref.h"
#include "Engine/Render/Device/Owned.h"
#include "Engine/Render/Vertex.h"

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

/// What a UI canvas hands over: one list of vertices, and ranges of it that are drawn with a material each. It stays on the
/// device until it changes. Drawn while it lives and is Shown.
class CanvasDrawing {
public:
    /// Shapes that cut what follows: where they are more than half opaque it shows. Drawn once to add, once to remove, and
    /// not seen themselves.
    enum class Mask : uint8_t { None, Add, Remove };

    struct Range {
        uint32_t First = 0, Count = 0;                 // indices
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

    void SetTriangles(std::vector<Vertex> vertices, std::vector<uint32_t> indices);
    void SetVertices(size_t first, std::span<const Vertex> vertices);    // a part, in place; throws ArgumentOutOfRange
    std::span<const Vertex> Vertices() const { return _vertices; }
    std::span<const uint32_t> Indices() const { return _indices; }
    std::vector<Range> Ranges;    // drawn in this order

    bool Shown = false;
    Ref<Engine::Camera> Camera;    // unset: over the whole window, after all cameras
    Matrix Place;                  // from the positions into the world, or to pixels of the window
    int Layer = 5;
    int SortingLayer = 0, SortingOrder = 0;    // equal ones in the order of their making

    static const std::shared_ptr<Engine::Material>& DefaultMaterial();

private:
    friend class CameraPainter;
    friend class DrawList;
    void Send() const;
    void Draw(const Device::Instance& place) const;

    std::vector<Vertex> _vertices;
    std::vector<uint32_t> _indices;
    mutable size_t _firstChanged = SIZE_MAX, _endChanged = 0;    // vertices that the device lacks
    mutable bool _allChanged = true;
    mutable Device::Owned _device{Device::Kind::Mesh};
};

}
