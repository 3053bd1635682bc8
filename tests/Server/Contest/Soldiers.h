#pragma once

#include "Base/Vector.h"
#include "Server/Core/Player.h"

/// Those whom nobody plays. Where there is company they take part in a contest, and fight whoever of the other camp comes near.
namespace Server::Soldiers {

struct Camp {
    int32_t Number = 0;
    SceneStart At;
    int32_t Soldiers = 0;
    std::optional<uint32_t> Guild = {};    // in whose name they fight; else each in that of his own
};

struct Goal {
    Zelk::Base::Vec2 At;
    float Apart = 1;    // 0: all go to the same spot
};

struct Orders {
    std::array<Camp, 2> Camps;
    /// Where a soldier goes; none: he fights whoever is near. Unset: he fights, or makes for the middle between the camps.
    std::optional<Goal> (*GoalOf)(Player& soldier, bool meetsEnemy) = nullptr;
};

bool Exist(GameWorld& world);                        // there is company
void Muster(Player& first, const Orders& orders);    // into the scene where he stands, for as long as a player is there
std::vector<Player*> In(GameWorld& world, uint8_t scene);
void Dismiss(GameWorld& world, uint8_t scene);    // never while one of them falls
bool Is(const Player& player);

}
