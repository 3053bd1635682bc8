#pragma once

#include "Base/Event.h"
#include "Server/Core/Player.h"

/// Mounts, flights and pets.
namespace Server::Riding {

constexpr uint32_t Groom = 30601;    // the NPC who has them all
constexpr uint32_t BayHorse = 450009, BlackHorse = 450010, WingedHorse = 450020, FoxCub = 649001;
constexpr int32_t WhipPlace = 9, PetPlace = 18;

uint32_t WornAt(Player& player, int32_t place);                // the item; 0: none
bool Hand(Player& player, uint32_t excelId, int32_t place);    // worn at once when that place is free; false: no room
void SetRiding(Player& player, bool riding);                   // the mount of the whip that is worn
void GetDown(Player& player);                                  // whoever rides
void Lift(Player& player, uint32_t thing);                     // onto his back
void Unload(Player& player);                                   // of what is there
Zelk::Base::Event<Player&, uint32_t>& PutDowns();              // of such a thing

}
