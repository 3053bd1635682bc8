#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// A row of the legacy skill window. Not built yet.
class ZelkSkillRow {
public:
    static inline int32_t DragSlot = -1;    // the skill that is being dragged
};

/// The legacy skill window. Not built yet.
class ZelkSkillUi : public Engine::Component {
public:
    static Ref<ZelkSkillUi> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&, const Ref<ZelkMainHud>&) { return {}; }

    Ref<ZelkUiWindow> Win;
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
