#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <map>

namespace Zelk::Items {
class ZelkGroundItem;
}

namespace Zelk::UI {

/// The keys of all actions that say what to do, and those for what the player does often: asking others to join, picking things
/// up, hiding the interface or other players.
class ZelkShortcutKeys : public Engine::Component {
public:
    static Ref<ZelkShortcutKeys> Attach(Node& host, const Ref<ZelkGameClient>& client);

    using GroundItem = Ref<Items::ZelkGroundItem>;
    GroundItem AutoPickup(double now);    // unset: nothing, and the player is told why
    static GroundItem Nearest(const std::map<uint32_t, GroundItem>& items, Vec2 from, uint32_t selfGid,
                              const std::function<bool(uint32_t gid)>& isMate, int32_t& found);

    void Update() override;
    void LateUpdate() override;
    void Destroyed() override;

private:
    void InTheWorld();
    void Outside();

    Ref<ZelkGameClient> _client;
    double _lastPickup = -10;
    bool _savedApplied = false;    // whether the interface is hidden, as the player left it
};

}
