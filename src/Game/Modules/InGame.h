#pragma once

#include "Game/Modules/ZelkLink.h"

namespace Zelk::Systems {

/// A character is in the game: it stands in a scene, or is on its way to another. What ends with the character's stay asks
/// this; ZelkLink::InWorld is false at every change of the map.
inline bool InGame(const ZelkLink& link) { return link.InWorld || link.Scene >= 0; }

}
