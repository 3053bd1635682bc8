#pragma once

#include "Server/Combat/Fighter.h"
#include "Server/Core/GameWorld.h"

namespace Server {

/// Roams about its place and fights back; some attack first.
class Monster final : public Fighter {
public:
    Monster(GameWorld& world, uint32_t crid, uint8_t scene, float x, float z, const Kind& what, bool returns = true);

    const Kind What;
    int64_t Exp() const { return 10 * What.Level; }    // for whoever kills it
    SPackMessage Appear() const override;
    float MaxHp() const override { return What.Hp; }
    uint32_t ActorId() const override { return What.ActorId; }
    void Tick(float seconds) override;

private:
    void OnHit(Fighter& by) override;
    void OnDeath(Fighter& by) override;
    void Fight(Fighter& enemy);
    void Roam();
    void LookForPrey();

    const float _homeX, _homeZ;
    const bool _returns;    // another one takes its place
    uint32_t _enemy = 0;
    int64_t _nextMove = 0;
    int64_t _nextAttack = 0;
    int64_t _nextLook = 0;
};

}
