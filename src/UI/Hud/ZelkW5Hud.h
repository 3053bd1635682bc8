#pragma once

#include "Engine/Core/Application.h"
#include "Engine/Core/Component.h"
#include "Engine/Ui/Box.h"

namespace Zelk::UI {

/// The interface around the world. Not built yet; others ask for its parts.
class ZelkW5Hud : public Engine::Component {
public:
    static inline Engine::Ref<ZelkW5Hud> Instance;
    static inline bool J72Eski = false;    // for comparisons: monsters that are friends have enemies' colours

    static bool Legacy()    // the legacy interface is wanted
    {
        static const bool wanted =
            Engine::Application::HasArgument("-zelkLegacyHud") || Engine::Application::Environment("ZELK_LEGACY_HUD") == "1";
        return wanted;
    }

    Engine::Ref<Engine::Ui::Box> _chat, _frame;    // lower left, upper left
    void FitNow() {}                               // to the screen
};

}
