#pragma once

#include "Protocol/Game/Season/TalvorMessages.h"

/// The events that a server offers on a Saturday evening: a battlefield whose queue has just opened, and an arena on Sunday.
namespace Zelk::SelfTests::EventLists {

using Protocol::Game::TalvorEventsInfo;

constexpr uint16_t Battlefield = 1, Arena = 2;
constexpr int64_t TicketPrice = 2500;                                   // of the battlefield
constexpr int64_t Evening = 1795279800, BattleStart = Evening + 600;    // Saturday, 19:50 on the season's clock

TalvorEventsInfo Battles(int64_t now);    // the battlefield alone
TalvorEventsInfo BattlesAndArena(int64_t now);

}
