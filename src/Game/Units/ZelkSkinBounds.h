#pragma once

#include "Engine/Animation/Animator.h"
#include "Engine/Core/Component.h"

#include <cstdint>

namespace Zelk::Engine {
class SkinnedMeshRenderer;
}

namespace Zelk::Game {

/// Gives a new model's meshes generous bounds that stay, so that crowds don't need new ones in every frame.
class ZelkSkinBounds : public Engine::Component {
public:
    static constexpr int32_t WaitFrames = 3;    // until the model has a pose

    static bool IsOn();                  // not with -zelkSkinBoundsOff
    static inline int32_t Frozen = 0;    // meshes

    static Engine::Animator::Cull CrowdCulling();    // of players' characters and NPCs
    static void Attach(const Engine::Ref<Engine::Node>& object);
    static int32_t FreezeAll(const Engine::Ref<Engine::Node>& object);
    static bool Freeze(const Engine::Ref<Engine::SkinnedMeshRenderer>& smr);

    void LateUpdate() override;

private:
    int32_t _frames = 0;
};

}
