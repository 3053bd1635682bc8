#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The legacy depot window. Not built yet.
class ZelkDepotUi : public Engine::Component {
public:
    static Ref<ZelkDepotUi> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&, const Ref<ZelkBagUi>&) { return {}; }

    static inline Ref<ZelkDepotUi> Instance;
    bool Open() const { return false; }
    bool Owns(const Ref<Node>&) const { return false; }    // also what draws it instead
    void CloseWindow() {}
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
