#pragma once

#include "Engine/Render/Material.h"
#include "Engine/Render/Mesh.h"
#include "Engine/Render/Vertex.h"

#include <span>

namespace Zelk::Engine {

/// What is to be drawn for one view. Renderers add to it in their Draw; the list sorts it and puts equal things together.
class DrawList {
public:
    struct Pose {
        Vec3 Position, Right, Up, Forward;
        bool Orthographic = false;
    };
    const Pose& View() const { return _view; }         // for what turns to the viewer
    bool ForShadows() const { return _forShadows; }    // the viewer is the sun

    /// What is handed over must last until the camera has drawn. Property blocks lie over the renderer's own one.
    void Add(const Mesh& mesh, size_t submesh, const Material& material, const Matrix& world,
             const PropertyBlock* block = nullptr);
    void AddSkinned(const Mesh& mesh, size_t submesh, const Material& material,
                    std::span<const Matrix> bones);    // from the mesh's space into the world

    /// Triangles for this drawing only: the caller fills both at once. Positions are in the world.
    struct Triangles {
        std::span<Vertex> Vertices;
        std::span<uint32_t> Indices;    // into Vertices
    };
    Triangles AddTriangles(const Material& material, size_t vertices, size_t indices, const PropertyBlock* block = nullptr);
    std::span<Vertex> AddQuads(const Material& material, size_t count,
                               const PropertyBlock* block = nullptr);    // four each, in order around

private:
    friend class ViewPainter;

    Pose _view;
    bool _forShadows = false;
};

}
