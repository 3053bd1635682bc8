#pragma once

#include "Server/Core/Player.h"

/// The season's form of the battlefield. One battle runs for all who are there; it begins when the first one comes.
namespace Server::LastStand {

constexpr uint8_t Scene = 57;
constexpr int32_t Red = 1, Blue = 2;

void Join(Player& player);     // who stands on the field now; nothing without the season
void Muster(Player& first);    // the soldiers on both sides
bool Runs(GameWorld& world);
std::optional<int64_t> EndUnix(GameWorld& world);    // of the battle that runs; only its final phase tells it by itself
int32_t Number(GameWorld& world);                    // of the battle that runs; 0: none does
int32_t Score(GameWorld& world, int32_t camp);
SceneStart ShelterOf(GameWorld& world, int32_t camp);    // the camp, or a place within the zone once that lies far outside

}
