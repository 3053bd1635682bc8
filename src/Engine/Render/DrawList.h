#pragma once

#include "Engine/Core/Scratch.h"
#include "Engine/Render/Material.h"
#include "Engine/Render/Mesh.h"
#include "Engine/Render/Programs.h"
#include "Engine/Render/Vertex.h"

#include <span>
#include <vector>

namespace Zelk::Engine {

class CanvasDrawing;
class Renderer;
struct View;

/// What is to be drawn for one view. Renderers add to it in their Draw; the list sorts it and draws equal things together.
class DrawList {
public:
    explicit DrawList(const View& view);
    ~DrawList();

    // For what turns to the viewer.
    const Vec3& Viewer() const;
    const Vec3& Right() const;
    const Vec3& Up() const;
    const Vec3& Forward() const;
    bool ForShadows() const;     // the viewer is the sun
    bool WithDetails() const;    // of terrains
    const Vec3& Eye() const;     // of the camera, for shadows too
    bool Sees(const Bounds& bounds) const;
    float Remoteness(const Vec3& place) const;     // its distance from the camera as levels of detail count it
    Vec3 OnWholePixel(const Vec3& place) const;    // the nearest place that the picture shows on the corner of a pixel

    /// What is handed over must last until the camera has drawn. A block lies over the renderer's own one.
    void Add(const Mesh& mesh, size_t submesh, const Material& material, const Matrix& world,
             const PropertyBlock* block = nullptr);
    void AddMany(const Mesh& mesh, size_t submesh, const Material& material, std::span<const Matrix> places,
                 const PropertyBlock* block = nullptr);
    /// `bones`: where the matrices of its bones lie in the list being recorded, three rows each, in the space of `world`.
    void AddSkinned(const Mesh& mesh, size_t submesh, const Material& material, const Matrix& world, uint32_t bones,
                    const PropertyBlock* block = nullptr);

    /// Triangles for this drawing only. The caller fills what it gets before it adds anything else.
    struct Triangles {
        std::span<Vertex> Vertices;
        std::span<uint32_t> Indices;    // 0: the first of these vertices
    };
    Triangles AddTriangles(const Material& material, size_t vertices, size_t indices, const Matrix& world = {},
                           const PropertyBlock* block = nullptr);
    std::span<Vertex> AddQuads(const Material& material, size_t count, const Matrix& world = {},
                               const PropertyBlock* block = nullptr);    // four each, in order around
    void AddQuads(const Material& material, std::span<const Vertex> vertices, const Matrix& world);    // copies them

    /// How all is drawn that is added next: what a renderer says of itself.
    struct Manner {
        Vec3 Center;                             // transparent things sort by it
        const PropertyBlock* Block = nullptr;    // lies over all materials; null when there is nothing in it
        int SortingLayer = 0, SortingOrder = 0;
        bool IsText = false, TwoSided = false;

        static Manner Of(const Renderer& renderer, const Bounds& bounds);
    };
    void Use(const Manner& manner) { _manner = manner; }

    /// A part of a mesh, which looks the same to every view.
    struct Part {
        const Engine::Material* Material;
        const PropertyBlock* Block;
        Matrix World;
        Device::Handle Mesh;
        uint32_t Submesh, First, Count, Bones;
        bool Lines;
    };
    void Add(const Part& part);
    std::vector<Part>* Kept = nullptr;    // takes what is added of meshes, for other views

    // For the engine.
    static constexpr int LastOpaque = 2500, FirstOverlay = 4000;             // queues; post-processing leaves overlays alone
    static std::shared_ptr<Material> OverlayOf(const Material& material);    // a copy that nothing hides
    void Take(const Renderer& renderer, const Bounds& bounds, int layer);
    void Take(const CanvasDrawing& canvas);
    void Light(const Bounds& bounds, int layer, bool receivesShadows);    // what is added next
    void DrawOpaque();
    void DrawTransparent();
    void DrawTransparentBelowOverlays() { DrawTransparent(false); }          // the same in two goes
    void DrawOverlays() { DrawTransparent(true); }                           // labels and canvases
    void DrawWith(const Material& material, size_t submesh, size_t pass);    // that submesh, with a material of the caller's

private:
    struct Item;
    struct Brush;
    struct Order {
        uint64_t Key;
        uint32_t Item;
        bool IsOverlay;
    };
    struct Joined {
        Device::Handle Mesh;
        uint32_t First, Count, Bones;
    };
    const Material* Drawn(const Material& material) const;    // as this view has it; null: not at all
    bool Join(const Part& part, const Material& drawn);       // with the item before it
    Item& Put(const Material& material, const Matrix& world, const PropertyBlock* block);
    void Stand(Item& item, const Matrix& world);
    void PutQuads(const Material& material, size_t firstVertex, size_t count, const Matrix& world, const PropertyBlock* block);
    void DrawTransparent(bool overlays);
    void Draw(std::span<const Order> order);
    uint32_t SideBySide(std::span<const Order> alike, size_t count) const;
    Programs::Variant VariantOf(const Item& item) const;
    Device::Draw Command(const Item& item) const;
    static uint32_t PutIndices(const Item& quads);
    void Record(const Item& item, const Device::Draw& draw, Brush& brush) const;
    void Sort();
    static void Sort(Scratch<Order>& all);
    float Distance(const Vec3& place) const;

    const View& _view;
    Manner _manner;
    uint8_t _lights[16] = {};
    bool _unshaded = false, _oneLight = false;    // with plain light, a cheaper program will do for what is added next
    Scratch<Item> _items;
    Scratch<Joined> _joined;
    Matrix _world;                     // where the last item stands,
    uint32_t _place = Device::None;    // and which instance of the list tells so
    bool _isMirrored = false;
    Scratch<Order> _opaque, _transparent;
    bool _sorted = false;
};

}
