#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The legacy interface of fights. Not built yet.
class ZelkCombatUi : public Engine::Component {
public:
    static Ref<ZelkCombatUi> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&) { return {}; }
    Ref<Box> SkillBar;
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
