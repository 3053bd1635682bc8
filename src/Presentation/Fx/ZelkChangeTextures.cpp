/*
 * Makes materials that differ from one packaged template only in name and base texture.
 * NewMaterial loads the asset, has Get find the texture by its number, and changes a copy, so the
 * template stays as it was for the next caller. With equal numbers the first entry counts.
 */
#include "Presentation/Fx/ZelkChangeTextures.h"

#include "Engine/Assets/DataAsset.h"
#include "Engine/Render/Material.h"
#include "Engine/Render/Texture.h"
#include "Game/Start/ZelkLoopTimer.h"

namespace Zelk::Fx {

namespace {
const Engine::Assets::Data<ZelkChangeTextures> kind;
}

std::shared_ptr<Engine::Texture> ZelkChangeTextures::Get(int32_t id) const
{
    const auto found = std::find_if(textures.begin(), textures.end(), [&](const Entry& entry) { return entry.id == id; });
    return found == textures.end() ? nullptr : found->texture;
}

std::shared_ptr<Engine::Material> ZelkChangeTextures::NewMaterial(int32_t textureId, std::string name)
{
    const auto packaged = Game::ZelkLoopTimer::Load<ZelkChangeTextures>("Zelk/FxDegisim");
    const auto texture = packaged && packaged->template_ ? packaged->Get(textureId) : nullptr;
    if (!texture)
        return nullptr;
    auto material = packaged->template_->Copy();
    material->Name = std::move(name);
    material->SetTexture("_BaseMap", texture);
    return material;
}

}
