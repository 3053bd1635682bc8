#pragma once

#include "Server/WorldObject.h"

namespace Server {

/// Someone who walks, fights and dies: a player or a monster.
class Fighter : public WorldObject {
public:
    using WorldObject::WorldObject;

    float Hp = 1;
    bool Dead = false;
    bool Immortal = false;
    virtual float MaxHp() const = 0;
    virtual uint32_t ActorId() const { return 0xFFFFFFFF; }

    // Walking. The others see where it goes at once; it gets there in its time.
    float DestX = 0, DestZ = 0;
    float Speed = 5.61f;
    bool Walking = false;
    void WalkTo(float x, float z);
    void StandAt(float x, float z);
    void Step(float seconds);

    // Fighting.
    void Swing(Fighter& target, uint32_t skillId, uint32_t unit, int32_t erid);    // the others see it
    void Hit(Fighter& target, float damage);
    void SetHp(float hp);    // everybody who sees it learns it

protected:
    virtual void OnHit(Fighter& /*by*/) {}
    virtual void OnDeath(Fighter* /*by*/) {}
};

}
