#pragma once

#include "Server/Season/Season.h"

namespace Server::Season {

namespace Events {
enum : uint16_t { Battlefield = 1, Arena, Hell };
}

/// The events and the hours of bonus as they stand now, without anybody's queue.
Zelk::Protocol::Game::TalvorEventsInfo CalendarNow(GameWorld& world);

int64_t WithBonus(GameWorld& world, uint8_t kind, int64_t amount);    // while the hours of that bonus run

void ShowEvents(Player& player);    // with his queue, and to who is in a battle also when that one ends

}
