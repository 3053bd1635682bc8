#pragma once

#include "Engine/Render/Mesh.h"
#include "Engine/Render/Renderer.h"

#include <string_view>

namespace Zelk::Engine {

class BoneCrew;

/// Draws a mesh that bones move.
class SkinnedMeshRenderer : public Renderer {
public:
    Ref<Engine::Node> RootBone;      // the local bounds go with it
    bool UpdateOffScreen = false;    // kept and given back: bounds that weren't set follow the pose on and off screen

    /// In the order of the mesh's bind poses; a missing one leaves its vertices where the renderer is.
    const std::vector<Ref<Engine::Node>>& Bones() const { return _bones; }
    void SetBones(std::vector<Ref<Engine::Node>> bones);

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
    BoneCrew* Crew() const;                        // that moves all its bones; null when they are moved one by one
    float Reach() const { return _hold.Reach; }    // of the mesh beyond its joints, once there is a crew
    void Draw(DrawList& list) const override;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        Renderer::Fields(visit);
        visit("bones", &SkinnedMeshRenderer::_bones);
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
    void LeaveCrew();
    uint32_t OwnRows() const;

    std::vector<Ref<Engine::Node>> _bones;
    std::shared_ptr<Engine::Mesh> _mesh;
    std::optional<Bounds> _bounds;
    std::vector<float> _weights;
    mutable std::shared_ptr<Engine::Mesh> _blended;

    mutable std::vector<std::optional<Bounds>> _boneBounds;    // of what hangs on each bone, in its space
    mutable const Engine::Mesh* _boneBoundsOf = nullptr;
    mutable uint32_t _boneBoundsVersion = 0;

    struct Hold {    // what the crew said
        BoneCrew* Crew = nullptr;
        uint32_t Changes = 0, Version = 0, MeshVersion = 0;
        int Skin = -1;
        float Reach = 0;
    };
    mutable Hold _hold;
};

}
