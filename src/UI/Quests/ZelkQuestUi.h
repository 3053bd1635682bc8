#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The legacy quest log. Not built yet.
class ZelkQuestUi : public Engine::Component {
public:
    static Ref<ZelkQuestUi> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&, const Ref<ZelkMainHud>&) { return {}; }

    Ref<ZelkUiWindow> Win;
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
