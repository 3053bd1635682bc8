#pragma once

#include "Engine/Core/Component.h"

namespace Zelk::Game {
class ZelkAvatar;
}

namespace Zelk::Character {

/// Whether characters hold their weapons. Not built yet.
class ZelkWeaponStance : public Engine::Component {
public:
    static inline Engine::Ref<ZelkWeaponStance> Instance;

    bool ToggleOwn() { return false; }    // draws the own weapon, or puts it away
    uint8_t HoldOf(uint32_t) const { return 0; }
    int32_t PlayFx(Game::ZelkAvatar&, const std::string&, const std::string&) { return 0; }
    static std::string WithHold(const std::string& slot, uint8_t) { return slot; }
    static std::string ClipFor(const std::string&, const std::string&, uint8_t) { return {}; }
};

}
