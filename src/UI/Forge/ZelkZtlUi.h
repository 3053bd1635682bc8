#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The legacy forge window. Not built yet.
class ZelkZtlUi : public Engine::Component {
public:
    static Ref<ZelkZtlUi> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&, const Ref<ZelkBagUi>&) { return {}; }

    static inline Ref<ZelkZtlUi> Instance;
    bool Open() const { return false; }
    bool Owns(const Ref<Node>&) const { return false; }    // also what draws it instead
    void Toggle() {}
    void ShowTab(int32_t /*page*/) {}
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
