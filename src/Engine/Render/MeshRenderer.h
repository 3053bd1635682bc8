#pragma once

#include "Engine/Render/Mesh.h"
#include "Engine/Render/Renderer.h"

namespace Zelk::Engine {

/// Draws a mesh where its node stands.
class MeshRenderer : public Renderer {
public:
    const std::shared_ptr<Engine::Mesh>& Mesh() const { return _mesh; }
    void SetMesh(std::shared_ptr<Engine::Mesh> mesh) { _mesh = std::move(mesh); }

    /// A plainer mesh for the same materials, drawn from a distance on. That is for scale 1 and a quality's LodBias of 1.
    struct Level {
        std::shared_ptr<Engine::Mesh> Mesh;
        float From = 0;

        template <typename Visit>
        static void Fields(Visit visit)
        {
            visit("mesh", &Level::Mesh);
            visit("from", &Level::From);
        }
    };
    std::vector<Level> Coarser;    // the nearest first

    /// A new node with this, for what is put together in code.
    static Ref<MeshRenderer> Create(std::string name, std::shared_ptr<Engine::Mesh> mesh,
                                    std::shared_ptr<Engine::Material> material, Ref<Engine::Node> parent = {});

    Kind RendererKind() const override { return Kind::Mesh; }
    Bounds LocalBounds() const override { return _mesh ? _mesh->Bounds() : Bounds(); }
    void Draw(DrawList& list) const override;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        Renderer::Fields(visit);
        visit("mesh", &MeshRenderer::_mesh);
        visit("coarser", &MeshRenderer::Coarser);
    }

private:
    std::shared_ptr<Engine::Mesh> _mesh;
};

}
