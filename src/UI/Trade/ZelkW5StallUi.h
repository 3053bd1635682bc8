#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The stall windows. Not built yet.
class ZelkW5StallUi : public Engine::Component {
public:
    static inline Ref<ZelkW5StallUi> Instance;

    static inline int64_t EnterFrame = -1;       // in which Enter confirmed a price
    bool BuyShown() const { return false; }
    bool PriceShown() const { return false; }    // the box for a price
    void OtherLeftOpened(const Ref<Node>&) {}    // closes its own panels but for this one
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
