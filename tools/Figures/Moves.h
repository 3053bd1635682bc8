#pragma once

#include "Motion.h"

#include <string>
#include <vector>

namespace Figures {

/// What somebody fights with decides how he stands and strikes.
enum class Arms { None, Blade, Spear, Staff, Torch, Fists, Fan };

/// All that a player's figure does. Clip names begin with `stem`.
std::vector<Take> PlayerMoves(const Skeleton& skeleton, const Build& build, const std::string& stem, Arms arms);
std::vector<Take> TownMoves(const Skeleton& skeleton, const Build& build, const std::string& stem, Arms arms);
/// Of somebody who is fought: as beasts do, hits and falls too.
std::vector<Take> FoeMoves(const Skeleton& skeleton, const Build& build, const std::string& stem, Arms arms);

}
