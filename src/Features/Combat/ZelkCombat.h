#pragma once

#include "Engine/Core/Component.h"
#include "Game/Units/ZelkNpc.h"

#include <string>

namespace Zelk::Game {

/// The own character's fights. Not built yet: it keeps a target, and nobody attacks.
class ZelkCombat : public Engine::Component {
public:
    Engine::Ref<ZelkNpc> target;
    Base::Event<int32_t> LeveledUp;
    const Engine::Ref<ZelkNpc>& Target() const { return target; }
    static bool Selectable(const Engine::Ref<ZelkNpc>& npc) { return npc && !npc->dead; }
    Engine::Ref<class ZelkGameClient> client;
    int32_t Level = 1;
    float Hp = -1, MaxHp = -1, Mp = -1, MaxMp = -1;

    bool Dead() const { return false; }
    void SelectTarget(const Engine::Ref<ZelkNpc>& npc) { target = npc; }
    bool Attack(const Engine::Ref<ZelkNpc>&, std::string&) { return false; }
    void CancelEngage() {}    // no approach, no attack, no hit to come
    void ServerIdle() {}      // the server has stopped the character
};

}
