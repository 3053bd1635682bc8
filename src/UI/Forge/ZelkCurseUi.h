#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The window of lifting curses. Not built yet.
class ZelkCurseUi : public Engine::Component {
public:
    static Ref<ZelkCurseUi> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&, const Ref<ZelkBagUi>&) { return {}; }
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
