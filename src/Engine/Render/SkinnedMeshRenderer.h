#pragma once

#include "Engine/Render/Mesh.h"
#include "Engine/Render/Renderer.h"

#include <string_view>

namespace Zelk::Engine {

/// Draws a mesh that bones move.
class SkinnedMeshRenderer : public Renderer {
public:
    std::vector<Ref<Engine::Node>>
        Bones;                     // in the order of the mesh's bind poses; a missing one leaves its vertices with the root bone
    Ref<Engine::Node> RootBone;    // the local bounds go with it
    bool UpdateOffScreen = false;    // bounds follow the bones in every frame

    const std::shared_ptr<Engine::Mesh>& Mesh() const { return _mesh; }
    void SetMesh(std::shared_ptr<Engine::Mesh> mesh);    // blend shapes start at 0
    void SetLocalBounds(const Bounds& bounds)
    {
        _bounds = bounds;
    }    // in the space of the root bone; else bounds follow the pose

    int BlendShape(std::string_view name) const;    // -1: none of that name
    float BlendWeight(size_t shape) const;          // 0 .. 100; throws ArgumentOutOfRange
    void SetBlendWeight(size_t shape, float weight);

    Kind RendererKind() const override { return Kind::SkinnedMesh; }
    Bounds LocalBounds() const override;
    Bounds WorldBounds() const override;
    void Draw(DrawList& list) const override;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        Renderer::Fields(visit);
        visit("bones", &SkinnedMeshRenderer::Bones);
        visit("rootBone", &SkinnedMeshRenderer::RootBone);
        visit("updateOffScreen", &SkinnedMeshRenderer::UpdateOffScreen);
        visit("mesh", &SkinnedMeshRenderer::_mesh);
        visit("bounds", &SkinnedMeshRenderer::_bounds);
        visit("weights", &SkinnedMeshRenderer::_weights);
    }

private:
    const Engine::Mesh& Blended() const;    // the mesh with its blend shapes applied
    const Matrix& RootPlace() const;
    void FindBoneBounds() const;

    std::shared_ptr<Engine::Mesh> _mesh;
    std::optional<Bounds> _bounds;
    std::vector<float> _weights;
    mutable std::shared_ptr<Engine::Mesh> _blended;

    mutable std::vector<std::optional<Bounds>> _boneBounds;    // of what hangs on each bone, in its space
    mutable const Engine::Mesh* _boneBoundsOf = nullptr;
    mutable uint32_t _boneBoundsVersion = 0;
};

}
