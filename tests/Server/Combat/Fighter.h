#pragma once

#include "Server/Core/Walker.h"

namespace Server {

/// Someone who walks, fights and dies: a player or a monster.
class Fighter : public Walker {
public:
    using Walker::Walker;

    float Hp = 1;
    bool Dead = false;
    bool Immortal = false;
    std::optional<bool> NextBlowMisses;    // else chance decides
    virtual float MaxHp() const = 0;
    virtual uint32_t ActorId() const { return 0xFFFFFFFF; }
    virtual bool IsGuardedBy(const Player& /*who*/) const { return false; }    // who can't strike it then

    void Swing(Fighter& target, uint32_t skillId, uint32_t unit, int32_t erid);    // the others see it
    void Hit(Fighter& target, float damage, bool lucky = false);                   // as the states of both make it
    void Fall(uint32_t striker, float damage, Fighter& beatenBy);    // dead, by whoever it was; the last one has the merit
    bool Misses(Fighter& target);                                    // now and then, and everybody learns it
    void SetHp(float hp);                                            // everybody who sees it learns it

protected:
    virtual void OnHit(Fighter& /*by*/) {}
    virtual void OnDeath(Fighter& /*by*/) {}
};

}
