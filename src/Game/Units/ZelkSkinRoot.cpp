/*
 * Repairs the renderers below a node: FixAll moves skinned meshes from mirrored root bones to
 * bones that aren't mirrored, and hides parts with placeholder materials on skinned and plain
 * meshes alike.
 */
#include "Game/Units/ZelkSkinRoot.h"

#include "Engine/Render/MeshRenderer.h"
#include "Engine/Render/SkinnedMeshRenderer.h"

namespace Zelk::Game {

using Engine::Material;
using Engine::Node;
using Engine::Ref;

namespace {
// A negative determinant means an odd number of mirrored axes; two of them cancel out.
bool IsMirrored(const Node& node) { return node.World().Determinant() < 0; }
}

bool ZelkSkinRoot::IsNoMaterial(const Material* material)
{
    return material && (material->Name.ends_with("_-1") || material->Name.ends_with("_-1 (Instance)"));
}

bool ZelkSkinRoot::HideNoMaterial(const Ref<Engine::Renderer>& renderer)
{
    if (!renderer || !renderer->Enabled())
        return false;
    auto materials = renderer->Materials();
    int hidden = 0;
    for (std::shared_ptr<Material>& material : materials)
        if (IsNoMaterial(material.get())) {
            material = nullptr;    // an empty slot draws nothing
            hidden++;
        }
    // Slots emptied earlier don't count again, so repeated calls change nothing more.
    if (hidden == 0)
        return false;
    NoMaterialHidden++;
    if (size_t(hidden) == materials.size())
        renderer->SetEnabled(false);
    else
        renderer->SetMaterials(std::move(materials));
    return true;
}

bool ZelkSkinRoot::Fix(const Ref<Engine::SkinnedMeshRenderer>& smr, const Ref<Node>& fallback)
{
    // Comes before the checks, since meshes with a sound root bone can have such parts, too.
    HideNoMaterial(smr);
    if (!smr || !smr->RootBone || !IsMirrored(*smr->RootBone))
        return false;
    // Takes the nearest ancestor that isn't mirrored; the fallback serves only if there is none.
    Ref<Node> bone = smr->RootBone->Parent();
    while (bone && IsMirrored(*bone))
        bone = bone->Parent();
    if (!bone && fallback && !IsMirrored(*fallback))
        bone = fallback;
    if (!bone)
        return false;
    smr->RootBone = bone;
    // The stored bounds belonged to the old bone. ZelkSkinBounds::Freeze also skips meshes without
    // this flag.
    smr->UpdateOffScreen = true;
    Fixed++;
    return true;
}

int32_t ZelkSkinRoot::FixAll(const Ref<Node>& object)
{
    int32_t fixed = 0;
    if (!object)
        return fixed;
    for (const auto& skinned : object->All<Engine::SkinnedMeshRenderer>(true))
        fixed += Fix(skinned, object);
    for (const auto& plain : object->All<Engine::MeshRenderer>(true))
        HideNoMaterial(plain);
    return fixed;
}

}
