#pragma once

#include "Engine/Core/Node.h"
#include "Engine/Render/Material.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace Zelk::Engine {

class DrawList;

/// What cameras draw. It has two switches: the component's own, and ForcedOff, which wins.
///
/// A type of its own overrides Kind, LocalBounds and Draw. One that overrides Enable or Disable calls these here too.
class Renderer : public Component {
public:
    enum class Kind : uint8_t { Mesh, SkinnedMesh, Particles, Trail, Line, Sprite, Text, Terrain };
    enum class Shadows : uint8_t { Off, On, TwoSided, Only };

    virtual Kind RendererKind() const = 0;
    virtual Bounds LocalBounds() const = 0;
    virtual Bounds WorldBounds() const { return LocalBounds().Through(MyNode().World()); }

    /// Hands what is to be seen to a camera (or the sun's shadow). Called for each that its bounds touch.
    virtual void Draw(DrawList& list) const = 0;

    bool ForcedOff = false;
    Shadows CastShadows = Shadows::On;
    bool ReceiveShadows = true;
    uint32_t RenderingLayers = 1;    // for the filters of passes
    int SortingLayer = 0;            // transparent things: by layer, order, queue, then from back to front
    int SortingOrder = 0;

    /// Shared materials, one a submesh; further ones draw the last submesh again. Empty slots draw nothing.
    const std::vector<std::shared_ptr<Engine::Material>>& Materials() const { return _materials; }
    void SetMaterials(std::vector<std::shared_ptr<Engine::Material>> materials) { _materials = std::move(materials); }
    std::shared_ptr<Engine::Material> Material(size_t slot = 0) const
    {
        return slot < _materials.size() ? _materials[slot] : nullptr;
    }
    void SetMaterial(std::shared_ptr<Engine::Material> material, size_t slot = 0);
    std::shared_ptr<Engine::Material>
    OwnMaterial(size_t slot = 0);    // a copy for this renderer alone, made on first use; null for an empty slot

    const PropertyBlock& Block() const { return _block; }    // lies over all its materials and never changes them
    PropertyBlock& EditBlock() { return _block; }
    void SetBlock(PropertyBlock block) { _block = std::move(block); }

    bool Shown() const { return Active() && !ForcedOff; }
    bool Visible() const;    // a camera drew it in this frame or the last

    void Enable() override;
    void Disable() override;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("materials", &Renderer::_materials);
        visit("forcedOff", &Renderer::ForcedOff);
        visit("castShadows", &Renderer::CastShadows);
        visit("receiveShadows", &Renderer::ReceiveShadows);
        visit("renderingLayers", &Renderer::RenderingLayers);
        visit("sortingLayer", &Renderer::SortingLayer);
        visit("sortingOrder", &Renderer::SortingOrder);
        visit("block", &Renderer::_block);
    }

private:
    friend class DrawList;
    friend class RenderScene;

    std::vector<std::shared_ptr<Engine::Material>> _materials;
    std::vector<std::weak_ptr<Engine::Material>> _owned;
    PropertyBlock _block;
    uint32_t _place = UINT32_MAX;     // in the list of what may be drawn
    mutable int64_t _drawnIn = -2;    // frame
};

}
