#pragma once

#include "SelfTests/Scenario.h"
#include "UI/Season/ZelkW5EventsWin.h"

/// How often the player has taken part today: on the cards of the events window, beside what the server has told.
namespace Zelk::SelfTests::EventCounts {

std::string Shown(const UI::ZelkW5EventsWin::Card& card);    // empty: none
std::string Wanted(int32_t activity);                        // empty: the server doesn't count it
int32_t Check(Scenario& by);                                 // every activity's card fails that is wrong; how many there are
std::string Told();                                          // "105:0/1, 106:3/100"

}
