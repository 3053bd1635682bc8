#pragma once

#include "Base/DateTime.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Zelk::GameData::Tables {
struct ActivityRow;
}

/// What the calendar of activities has to show, worked out anew from the client's table.
namespace Zelk::SelfTests::CalendarFacts {

constexpr int32_t Battlefield = 125, Arena = 148;    // a season's server tells their hours

std::vector<int32_t> OthersOn(Base::DateTime day);              // their ids, ascending
std::string Hours(const GameData::Tables::ActivityRow& row);    // "20: 00-20: 20"

}
