#pragma once

#include "Base/DateTime.h"

#include <cstdint>
#include <vector>

/// What the calendar of activities has to show, worked out anew from the client's table.
namespace Zelk::SelfTests::CalendarFacts {

constexpr int32_t Battlefield = 125, Arena = 148;    // a season's server tells their hours

std::vector<int32_t> OthersOn(Base::DateTime day);    // their ids, ascending

}
