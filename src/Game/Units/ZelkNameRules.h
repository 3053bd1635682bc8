#pragma once

/// Whose names the player wants to see. Not built yet: everybody's.
namespace Zelk::Game::ZelkNameRules {

inline bool NpcHideActive() { return false; }    // some names of NPCs show under the pointer only

}
