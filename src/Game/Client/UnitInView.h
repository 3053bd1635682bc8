#pragma once

#include "Engine/Core/Node.h"
#include "Engine/Core/Scene.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"

namespace Zelk::Game {

/// Whoever stands behind an object id: the own character, another player or an NPC. At most one of the two is set.
struct UnitInView {
    Engine::Ref<ZelkAvatar> Avatar;
    Engine::Ref<ZelkNpc> Npc;

    static UnitInView Find(const ZelkGameClient& client, uint32_t crid);
    static Engine::Ref<ZelkAvatar> Player(const ZelkGameClient& client, uint32_t crid);    // the own character too
    static Engine::Ref<ZelkAvatar> OtherPlayer(const ZelkGameClient& client, uint32_t crid);

    explicit operator bool() const { return Avatar || Npc; }
    Engine::Ref<Engine::Node> Node() const;    // unset: nobody

    // These throw MissingObject for nobody.
    uint32_t Crid() const { return Npc ? Npc->crid : Avatar->crid; }
    Base::Vec2 Pos2() const { return Npc ? Npc->Pos2() : Avatar->Pos2(); }
    bool Moving() const { return Npc ? Npc->Moving() : Avatar->Moving(); }
    bool Dead() const { return Npc ? Npc->dead : Avatar->Dead(); }
    const std::string& Name() const { return Npc ? Npc->displayName : Avatar->displayName; }
};

/// The own character first, then the others. The visit must not add or remove players.
template <typename Visit>
void EachAvatar(const ZelkGameClient& client, Visit visit)
{
    if (client.Self)
        visit(*client.Self);
    for (const auto& [crid, avatar] : client.Others)
        if (avatar)
            visit(*avatar);
}

/// Fills an unset reference: with the component beside `owner`, else with the first in the scenes.
template <typename T>
void FindBeside(const Engine::Component& owner, Engine::Ref<T>& wanted)
{
    if (!wanted)
        wanted = owner.MyNode().Find<T>();
    if (!wanted)
        wanted = Engine::FindAny<T>();
}

}
