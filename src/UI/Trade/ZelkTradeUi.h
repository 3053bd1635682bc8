#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::Game {
class ZelkAvatar;
}

namespace Zelk::UI {

/// The legacy window of trades between players. Not built yet.
class ZelkTradeUi : public Engine::Component {
public:
    static Ref<ZelkTradeUi> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&, const Ref<ZelkBagUi>&) { return {}; }

    Ref<ZelkUiWindow> Win;
    static inline Ref<ZelkTradeUi> Instance;
    static inline int64_t EnterFrame = -1;    // in which Enter confirmed one of its boxes
    bool BoxOpen() const { return false; }
    void BeginCursor() {}    // the next player that is clicked is asked to trade
    void EndCursor() {}
    bool CursorTap(const Ref<Game::ZelkAvatar>&) { return false; }
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
