#pragma once

#include "Engine/Core/Routine.h"

#include <cstdint>

/// Loads models, tables and effects before they are needed. Not built yet.
namespace Zelk::Game::ZelkPreload {

inline bool Enabled() { return false; }
inline bool Done() { return true; }
inline void SinifIsit(int32_t) {}    // what a class needs
inline void UzakIsit() {}            // what others have brought along
inline Engine::Routine Wait() { co_return; }

}
