#pragma once

#include "Server/Combat/Fighter.h"
#include "Server/Core/GameWorld.h"

namespace Server {

/// Something to pick up. It dissolves after a while.
class GroundItem final : public WorldObject {
public:
    GroundItem(GameWorld& world, uint32_t crid, uint8_t scene, float x, float z, Item what);

    const Item What;
    bool IsLoot = false;                // of a monster: a team may roll for it
    bool PickedUpBy(Player& player);    // or won by a mate; false: no room, and it lies there still
    SPackMessage Appear() const override;
    void Tick(float) override;

private:
    const int64_t _until;
};

void LeaveLoot(const Fighter& dead, uint32_t excelId);    // beside him

}
