#pragma once

#include <cstdint>

namespace Zelk::Game {

/// The phase code when a map that lies on this machine could not be read: the line has no part in it.
constexpr int32_t DamagedMapCode = 1;

}
