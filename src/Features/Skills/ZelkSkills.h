#pragma once

#include "Engine/Core/Component.h"

#include <cstdint>
#include <string>

namespace Zelk::Game {
class ZelkNpc;
}

namespace Zelk::Skills {

/// The player's skills, and what clicks on monsters do. Not built yet.
class ZelkSkills : public Engine::Component {
public:
    static inline Engine::Ref<ZelkSkills> Instance;

    enum Click { Selected = 0, AttackStarted = 1, Refused = 2 };

    Click ClickMonster(Game::ZelkNpc&, bool, std::string&) { return Refused; }    // whether it was selected before
    bool DoubleClickMonster(Game::ZelkNpc&, std::string&) { return false; }
    bool ApproachPending() const { return false; }    // on the way to where a skill can be used
};

}
