#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Time.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The legacy system menu, which opens on an Escape that nothing else has used. Not built yet.
class ZelkSystemMenuUi : public Engine::Component {
public:
    static Ref<ZelkSystemMenuUi> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&) { return {}; }

    void Toggle() {}
    std::vector<Ref<Box>> HitPanels() const { return {}; }

    static void ConsumeEsc() { _escUsedFrame = Engine::Time::Frame(); }
    static inline int64_t _escUsedFrame = -1;
};

}
