#pragma once

#include "Server/Core/Player.h"

/// Rooms where a quest has rules of its own. The steps of the story set the stage.
namespace Server::Rooms {

bool IsGuide(uint32_t npc);    // to one of them: he waits where he is
void ThiefAppears(Player& player);
void LeaveCave(Player& player);
void Bait(Player& player);    // what the giant's eye and nose can't stand, as far as he lacks it
void WakeSoon(Player& player);
void GaveUp(Player& player, int32_t quest);    // in its room he would be stuck

}
