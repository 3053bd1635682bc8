#pragma once

#include "UI/W5Kit/ZelkW5Esc.h"

#include <functional>
#include <vector>

namespace Zelk::UI {

/// Windows open on the left, on the right, or alone: who opens closes those that it would cover.
class ZelkWindowKinds {
public:
    enum class Kind : int32_t { Left, Right, Single };

    static void Opened(const Ref<ZelkGameUi>& ui, Kind kind, const Ref<Node>& self);    // said by a window that opens
    static void Hide(const Ref<Engine::Component>& w, const Ref<Node>& self);    // switches its node off, unless it is `self`

    // Left windows that are not among the root's.
    using Owner = ZelkW5Esc::Owner;
    struct LeftHook {
        Owner owner;
        std::function<bool(const Ref<Node>& window)> owns;
        std::function<bool()> open;
        std::function<void()> close;
    };
    static void RegisterLeft(const Owner& owner, std::function<bool(const Ref<Node>&)> owns, std::function<bool()> open,
                             std::function<void()> close);
    static void UnregisterLeft(const Owner& owner);    // and all whose owners are gone

    static bool DeadRefused(const Ref<ZelkGameClient>& client);    // true while the player is dead, who is told so

private:
    static void CloseLeft(ZelkGameUi& ui, const Ref<Node>& self);
    static inline std::vector<LeftHook> _left;
};

}
