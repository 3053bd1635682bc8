#pragma once

#include "Engine/Core/Component.h"

namespace Zelk::Game {
class ZelkAvatar;
}

namespace Zelk::Character {

/// How stances look. Not built yet.
class ZelkStanceVisual : public Engine::Component {
public:
    bool Jumping(const Game::ZelkAvatar&) const { return false; }
};

}
