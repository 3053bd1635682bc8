#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <string>
#include <vector>

namespace Zelk::UI {

/// The interface around the world. Not built yet.
class ZelkMainHud : public Engine::Component {
public:
    static Ref<ZelkMainHud> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&) { return {}; }

    Ref<ZelkUiWindow> QuickBar, Radar, PlayerState;
    std::vector<Ref<Box>> HitPanels() const { return {}; }
    static std::string SceneName(int32_t, const std::string& otherwise) { return otherwise; }
};

}
