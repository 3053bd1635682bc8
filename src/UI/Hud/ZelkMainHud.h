#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <string>
#include <vector>

namespace Zelk::UI {

/// The interface around the world. Not built yet, but for its names.
class ZelkMainHud : public Engine::Component {
public:
    static Ref<ZelkMainHud> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&) { return {}; }

    Ref<ZelkUiWindow> QuickBar, Radar, PlayerState;
    Ref<class ZelkQuestTrace> QuestTrace;
    std::vector<Ref<Box>> HitPanels() const { return {}; }

    // Names: ZelkMainHud.Names.cpp
    static std::string SceneName(int32_t scene, const std::string& otherwise);
    static std::string PortraitName(int32_t profession);    // of the picture in ZelkUI/Portrait; empty: there is none
};

}
