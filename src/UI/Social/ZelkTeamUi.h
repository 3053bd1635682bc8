#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The legacy frames of the team. Not built yet.
class ZelkTeamUi : public Engine::Component {
public:
    static Ref<ZelkTeamUi> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&) { return {}; }
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
