#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// The item mall. Not built yet.
class ZelkW5MarketUi : public Engine::Component {
public:
    static inline Ref<ZelkW5MarketUi> Instance;

    static inline int64_t EnterFrame = -1;    // in which Enter confirmed a purchase
    bool ConfirmOpen() const { return false; }
};

}
