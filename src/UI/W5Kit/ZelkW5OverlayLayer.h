#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <vector>

namespace Zelk::UI {

/// A box that lies above all windows: a tooltip, a menu, a question.
class ZelkW5OverlayLayer : public Engine::Component {
public:
    /// `extra` orders such layers among each other; one that doesn't block lets the pointer through to the world.
    static void Make(const Ref<Box>& r, int32_t extra = 0, bool blocksWorld = true);
    static std::vector<Ref<Box>> HitRects();    // of those that block and are seen now

    void Enable() override;
    void Disable() override;

private:
    bool _blocks = false;
};

/// The order of the roots below the game's canvas. A window that opens, or is pressed, comes to the top with all that its feature
/// shows. ZelkW5Windows, legacy windows and all that registers with ZelkW5Esc do so by themselves.
namespace ZelkW5Front {
void ToTop(const Ref<Node>& window);                                        // also among its siblings
void RaiseFeature(const Ref<Node>& part);                                   // the root that this is part of
void Raise(const Ref<Node>& root, const Ref<ZelkGameUi>& ui);               // right below the legacy messages
void RaiseOverWindows(const Ref<Node>& root, const Ref<ZelkGameUi>& ui);    // and above the host's windows
void RaiseAbove(const Ref<Node>& root, const Ref<Node>& other);

/// When the feature with `below()` is raised, this one stays above it: a box that belongs to another feature's window. `below`
/// gives null while the box is closed.
void KeepAbove(const Ref<Node>& root, std::function<Ref<Node>()> below);
}

}
