#pragma once

#include "Server/Catalog.h"
#include "Server/Player.h"

namespace Server {

/// Someone to talk to. What can be said comes from the areas (Area::Rows::Choices).
class Npc final : public WorldObject {
public:
    Npc(GameWorld& world, uint32_t crid, uint8_t scene, float x, float z, const Kind& what)
        : WorldObject(world, crid, scene, x, z), What(what)
    {}
    const Kind What;
    SPackMessage Appear() const override;
};

namespace Talks {

void Say(Player& player, Npc& npc, uint32_t textId);    // with all that can be answered
void End(Player& player);

}

}
