#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The window of the depot's password. Not built yet.
class ZelkDepotPasswordUi : public Engine::Component {
public:
    static Ref<ZelkDepotPasswordUi> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&) { return {}; }
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
