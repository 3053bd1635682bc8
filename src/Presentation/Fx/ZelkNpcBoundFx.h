#pragma once

#include <cstdint>

namespace Zelk::Game {
class ZelkNpc;
}

/// Effects that belong to an NPC for as long as it is there.
namespace Zelk::Fx::ZelkNpcBoundFx {

void Attach(Game::ZelkNpc& n);    // once it has its model
void Detach(Game::ZelkNpc& n);

int32_t LiveCount();
inline int32_t Attached = 0, Missing = 0;

}
