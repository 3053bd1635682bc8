#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// The tip about a new level. Not built yet.
class ZelkW5LevelUpTipUi : public Engine::Component {
public:
    static inline bool RoleIcon = false;    // the player has not looked at the character since
};

}
