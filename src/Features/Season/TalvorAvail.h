#pragma once

#include <cstdint>

namespace Zelk::Talvor {

/// What the server has answered to the question whether it runs a feature of the season.
enum class TalvorAvail : int32_t { Unknown, Probing, Enabled, Disabled };

}
