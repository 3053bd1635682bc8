#pragma once

#include "Base/Clock.h"
#include "Base/Random.h"

#include <cstdlib>
#include <ctime>
#include <iomanip>
#include <sstream>
#include <string>

namespace TestData {

/// All chance in the tests follows from one number. ZELK_SEED=7 tries another.
inline uint64_t TheNumber()
{
    const char* const wanted = std::getenv("ZELK_SEED");
    return wanted ? std::stoull(wanted) : 1;
}

/// Tests begin on an ordinary Wednesday at half past twelve, whenever they run, and with the same luck: so they say the same at any
/// hour. ZELK_DATE='2026-12-31 23:55' chooses another moment.
inline void BeginTheDay()
{
    Zelk::Base::Random::BeginRun(TheNumber());
    const char* const wanted = std::getenv("ZELK_DATE");
    std::tm local{};
    std::istringstream(wanted ? wanted : "2026-05-13 12:30") >> std::get_time(&local, "%Y-%m-%d %H:%M");
    Zelk::Base::Clock::SetDate(Zelk::Base::DateTime::FromUnixSeconds(std::mktime(&local)));
}

}
