#pragma once

#include <cstdint>
#include <string>

/// The actions that a script of the server has a player's character play.
namespace Zelk::Character::ZelkScriptAction {

constexpr int32_t ActionEnd = 71;    // those below are ordinary ones
constexpr int32_t GutBegin = 136, GutCount = 7;

inline int32_t Plays = 0;
inline std::string LastClip;

bool Play(uint32_t crid, int32_t action);
void Init();
std::string SlotName(int32_t action);    // empty, as the clip: none
std::string ClipFor(const std::string& figure, int32_t action);

}
