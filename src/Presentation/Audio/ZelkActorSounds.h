#pragma once

#include "Base/NumberMap.h"
#include "Base/Random.h"
#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"
#include "Game/Client/Turns.h"

namespace Zelk::Net {
class NetEvent;
struct DamageEvent;
}

namespace Zelk::Game {
class ZelkAvatar;
class ZelkGameClient;
}

namespace Zelk::Audio {

struct ZelkActorSound;
struct ZelkFootstepCycle;

/// The voices and footsteps of everybody in view.
class ZelkActorSounds : public Engine::Component {
public:
    using Vec3 = Engine::Vec3;
    static inline Engine::Ref<ZelkActorSounds> Instance;

    static constexpr int32_t DamageTypeMagic = 2, DamageTypeToxin = 5;
    static constexpr float IdleFirstMin = 10, IdleFirstMax = 50, IdleTimeOff = 0.5f, FootstepMinInterval = 0.1f;    // seconds
    static constexpr int32_t MountDeathBox = 454, MountHurtBox = 455, RideKindWarhorse = 0;

    void OnNet(const Net::NetEvent& e);
    bool Play(const Vec3& pos, int32_t box, std::string_view what, uint32_t actor);
    bool Resolve(uint32_t crid, uint32_t& actor, Vec3& pos, bool& player) const;
    static int32_t MountKind(uint32_t crid);    // -1: on foot

    int32_t BeHitSounds = 0, DieSounds = 0, AttackShouts = 0, AttackRolls = 0, IdleSounds = 0, FootstepSounds = 0, Skipped = 0;
    int32_t MountDeathSounds = 0, MountHurtSounds = 0;
    Base::Random Dice;    // who shouts or neighs, and when somebody idles aloud
    uint32_t LastBeHitActor = 0, LastDieActor = 0, LastAttackActor = 0, LastIdleActor = 0, LastFootstepActor = 0;

    void Wake() override { Instance = this; }
    void Update() override;

private:
    struct Step {
        float Phase = 0;                        // seconds into the cycle
        double Last = -1;                       // when a foot was last heard
        const std::string* Figure = nullptr;    // for which the cycle was looked up
        const ZelkFootstepCycle* Cycle = nullptr;
    };

    void OnDamage(const Net::DamageEvent& damage);
    void Shout(uint32_t crid);
    void TickIdle(uint32_t crid, const ZelkActorSound& sounds, const Engine::Node& unit, float seconds);
    void TickAvatar(const Game::ZelkAvatar& avatar, float seconds);    // since the last time
    static bool Crosses(const ZelkFootstepCycle& cycle, float footfall, float from, float to);

    Engine::Ref<Game::ZelkGameClient> _client;
    double _clientCheck = 0;
    Base::NumberMap<float> _idleTimer;    // by unit
    Base::NumberMap<Step> _steps;         // by unit
    Game::Turns _turns;
};

}
