#pragma once

/// Whose names the player wants to see. The Alt keys show everybody's.
namespace Zelk::Game::ZelkNameRules {

bool ShowNpc(bool monster, bool funcNpc, bool selected);
bool ShowNpc(bool monster, bool funcNpc, bool selected, bool alt, bool hideMonster, bool hideNpc);
bool ShowPlayer(bool self);
bool ShowPlayer(bool self, bool alt, bool hidePlayer);
bool ShowsAll();         // an Alt key is held
bool NpcHideActive();    // some names of NPCs show under the pointer only

}
