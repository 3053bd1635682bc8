/*
 * Replaces skinned bounds that are updated in every frame with fixed ones. An attached component
 * waits a few frames, passes the meshes below its node to Freeze and then removes itself.
 */
#include "Game/Units/ZelkSkinBounds.h"

#include "Base/Switch.h"
#include "Engine/Core/Application.h"
#include "Engine/Render/SkinnedMeshRenderer.h"

namespace Zelk::Game {

using Engine::Bounds;
using Engine::Ref;
using Engine::Vec3;

const Base::Switch withoutSkinBounds("-zelkSkinBoundsOff", "the bounds of figures are worked out in every frame");

bool ZelkSkinBounds::IsOn() { return !withoutSkinBounds.IsGiven(); }

Engine::Animator::Cull ZelkSkinBounds::CrowdCulling()
{
    using Cull = Engine::Animator::Cull;
    return IsOn() && !Engine::Application::IsBatch() ? Cull::Transforms : Cull::Nothing;
}

void ZelkSkinBounds::Attach(const Ref<Engine::Node>& object)
{
    if (IsOn() && object)
        object->Get<ZelkSkinBounds>();
}

void ZelkSkinBounds::LateUpdate()
{
    if (++_frames < WaitFrames)
        return;
    FreezeAll(&MyNode());
    Destroy();
}

int32_t ZelkSkinBounds::FreezeAll(const Ref<Engine::Node>& object)
{
    int32_t frozen = 0;
    for (const auto& skinned : object->All<Engine::SkinnedMeshRenderer>(true))
        frozen += Freeze(skinned);
    return frozen;
}

bool ZelkSkinBounds::Freeze(const Ref<Engine::SkinnedMeshRenderer>& smr)
{
    constexpr Vec3 leastHalf{1, 1.25f, 1};
    // A mesh that is already frozen has UpdateOffScreen off, so a second call leaves it alone.
    if (!smr || !smr->UpdateOffScreen || !smr->Mesh())
        return false;
    const Bounds now = smr->WorldBounds();
    // Empty or NaN bounds would be kept for good, so such a mesh stays as it is.
    if (!(now.Extents.LengthSquared() > 0) || std::isnan(now.Center.X))
        return false;
    const Vec3 half{std::max(now.Extents.X, leastHalf.X), std::max(now.Extents.Y, leastHalf.Y),
                    std::max(now.Extents.Z, leastHalf.Z)};
    // Local bounds are relative to the root bone, or to the mesh's own node without one.
    const Engine::Node& space = smr->RootBone ? *smr->RootBone : smr->MyNode();
    Bounds local = Bounds{now.Center, half}.Through(space.World().Inverse());
    // The largest half extent is added on each axis: 1, 1.25, 1 becomes 2.25, 2.5, 2.25.
    const float margin = std::max({local.Extents.X, local.Extents.Y, local.Extents.Z});
    local.Extents += Vec3{margin, margin, margin};
    smr->SetLocalBounds(local);
    smr->UpdateOffScreen = false;
    Frozen++;
    return true;
}

}
