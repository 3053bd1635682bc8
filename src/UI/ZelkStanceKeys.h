#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Keys.h"
#include "Game/Settings/ZelkKeyRepeat.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>

namespace Zelk::Character {
class ZelkStanceVisual;
}

namespace Zelk::UI {

/// Keys for jumping, sitting, walking or running, holding the weapon, and asking somebody to trade.
class ZelkStanceKeys : public Engine::Component {
public:
    enum class KeyAction : int32_t { None, TradeCursor, Sit, Run };

    static Ref<ZelkStanceKeys> Attach(Node& host, const Ref<ZelkGameClient>& client);

    // Of several that are bound to the same key, only the first acts. Bindings are values of the player's settings.
    using WentDown = std::function<bool(Engine::Key key)>;
    static KeyAction RouteKeys(const WentDown& down, int32_t flags, bool typing, int32_t trade, int32_t sit, int32_t run);
    static bool Bound(const WentDown& down, int32_t flags, int32_t value);
    static int32_t Shortcut(std::string_view name);    // 0: none

    bool CanJump();
    int32_t JumpKeyEvents = 0, JumpRefused = 0;

    void Update() override;

private:
    void Act(KeyAction action);
    void WeaponAndJump(bool jumps);

    Ref<ZelkGameClient> _client;
    Ref<Character::ZelkStanceVisual> _visual;
    Settings::ZelkKeyRepeat _jump1, _jump2;
};

}
