#pragma once

#include "Base/NumberMap.h"
#include "Engine/Core/Component.h"
#include "Game/Client/Turns.h"

#include <string>

namespace Zelk::Engine {
class AnimationController;
}
namespace Zelk::Game {
class ZelkAvatar;
class ZelkGameClient;
}
namespace Zelk::Net {
class NetEvent;
}

namespace Zelk::Character {

class ZelkStance;

/// Shows how players sit, jump and walk. A figure without a clip for sitting sinks into the ground and holds still.
class ZelkStanceVisual : public Engine::Component {
public:
    Engine::Ref<Game::ZelkGameClient> client;
    float sitDepth = 0.38f;
    float sitSpeed = 2.5f;                       // depths a second
    float jumpHeight = 0.7f, jumpTime = 0.6f;    // the game's formulas replace them

    float SinkOf(const Game::ZelkAvatar& avatar) const { return Of(avatar).sink; }
    bool Jumping(const Game::ZelkAvatar& avatar) const { return Of(avatar).jumpT >= 0; }
    bool SitClipUsed(const Game::ZelkAvatar& avatar) const { return !Of(avatar).sitClip.empty(); }
    static float WalkAnimSpeed(const Game::ZelkAvatar& avatar);

    int32_t JumpAnims = 0, JumpArcs = 0, JumpFx = 0;
    std::string LastJumpClip;

    void Start() override;
    void Update() override;

private:
    struct V {
        Engine::Ref<Game::ZelkAvatar> avatar;
        float sink = 0;
        float jumpT = -1;    // seconds into the jump
        bool frozen = false, walkAnim = false, sat = false;
        std::string sitClip;
        const Engine::AnimationController* sitClipOf = nullptr;    // only compared: in which the clip was looked for
    };

    const V& Of(const Game::ZelkAvatar& avatar) const;
    V& RecordOf(Game::ZelkAvatar& avatar);
    void OnNet(const Net::NetEvent& e);
    void Apply(Game::ZelkAvatar& avatar, const ZelkStance& stance);
    static void PlaySitting(Game::ZelkAvatar& avatar, V& v, bool seated);
    float StepJump(V& v) const;
    void SetPace(Game::ZelkAvatar& avatar, V& v, bool seated) const;
    void OnJump(uint32_t crid);

    Game::Turns _turns;
    Base::NumberMap<V> _avatars;
    Base::NumberMap<float> _walkSpeeds;
    const ZelkStance* _hooked = nullptr;    // only compared
    Base::Subscription _jumps;
};

}
