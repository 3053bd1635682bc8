/*
 * Manages a renderer's material slots and enters it into the RenderScene or takes it out as it is
 * switched.
 */
#include "Engine/Render/Renderer.h"

#include "Engine/Core/Time.h"
#include "Engine/Render/RenderScene.h"

namespace Zelk::Engine {

void Renderer::SetMaterial(std::shared_ptr<Engine::Material> material, size_t slot)
{
    if (slot >= _materials.size())
        _materials.resize(slot + 1);
    _materials[slot] = std::move(material);
}

std::shared_ptr<Material> Renderer::OwnMaterial(size_t slot)
{
    if (slot >= _materials.size() || !_materials[slot])
        return nullptr;
    _owned.resize(_materials.size());
    // A copy counts as its own only while it still sits in the slot. After SetMaterial puts
    // another there, the next call copies that one.
    if (_owned[slot].lock() != _materials[slot]) {
        _materials[slot] = _materials[slot]->Copy();
        _owned[slot] = _materials[slot];
    }
    return _materials[slot];
}

bool Renderer::Visible() const { return _drawnIn >= Time::Frame() - 1; }

void Renderer::Enable()
{
    if (!ForcedOff)
        RenderScene::Get().Add(*this);
    RenderScene::Get().Came.Raise(*this);
}
void Renderer::Disable() { RenderScene::Get().Remove(*this); }

}
