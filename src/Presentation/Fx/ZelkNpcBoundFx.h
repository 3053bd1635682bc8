#pragma once

namespace Zelk::Game {
class ZelkNpc;
}

namespace Zelk::Fx {

/// Effects that belong to an NPC for as long as it is there. Not built yet: nobody has one.
class ZelkNpcBoundFx {
public:
    static void Attach(Game::ZelkNpc&) {}
    static void Detach(Game::ZelkNpc&) {}
};

}
