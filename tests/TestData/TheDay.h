#pragma once

#include "Base/Clock.h"

namespace TestData {

/// Tests begin on an ordinary Wednesday at half past twelve, whenever they run, so that they say the same at any hour. In UTC: OwnHome
/// sets the zone.
inline void BeginTheDay() { Zelk::Base::Clock::SetDate(Zelk::Base::DateTime(2026, 5, 13, 9, 30)); }

}
