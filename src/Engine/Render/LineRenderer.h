#pragma once

#include "Engine/Render/Renderer.h"

namespace Zelk::Engine {

/// A band along points.
class LineRenderer : public Renderer {
public:
    struct Key {
        float At = 0;    // 0 .. 1 along the line
        Engine::Color Color;
    };

    std::vector<Vec3> Points;
    bool InWorld = true;    // else the points are in the node's space
    bool Closed = false;
    bool FacesView = true;    // else it lies in the node's x and y
    float Width = 1;
    std::vector<Key> Colors;    // sorted; none: white
    int CornerVertices = 0;     // 0: sharp

    LineRenderer();    // with the sprite material
    Kind RendererKind() const override { return Kind::Line; }
    Bounds LocalBounds() const override;
    Bounds WorldBounds() const override;
    void Draw(DrawList& list) const override;
    Engine::Color ColorAt(float along) const;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        Renderer::Fields(visit);
        visit("points", &LineRenderer::Points);
        visit("inWorld", &LineRenderer::InWorld);
        visit("closed", &LineRenderer::Closed);
        visit("facesView", &LineRenderer::FacesView);
        visit("width", &LineRenderer::Width);
        visit("colors", &LineRenderer::Colors);
        visit("cornerVertices", &LineRenderer::CornerVertices);
    }
};

}
