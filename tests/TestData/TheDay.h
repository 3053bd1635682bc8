#pragma once

#include "Base/Clock.h"

#include <cstdlib>
#include <ctime>
#include <iomanip>
#include <sstream>

namespace TestData {

/// Tests begin on an ordinary Wednesday at half past twelve, whenever they run, so that they say the same at any hour.
/// ZELK_DATE='2026-12-31 23:55' chooses another moment.
inline void BeginTheDay()
{
    const char* const wanted = std::getenv("ZELK_DATE");
    std::tm local{};
    std::istringstream(wanted ? wanted : "2026-05-13 12:30") >> std::get_time(&local, "%Y-%m-%d %H:%M");
    Zelk::Base::Clock::SetDate(Zelk::Base::DateTime::FromUnixSeconds(std::mktime(&local)));
}

}
