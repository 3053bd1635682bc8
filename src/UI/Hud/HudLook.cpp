/*
 * Answers whether the legacy interface is wanted: the switch and the environment are read once,
 * the log-in screens are asked again as long as those say no.
 */
#include "UI/Hud/HudLook.h"

#include "Base/Switch.h"
#include "Engine/Core/Application.h"
#include "UI/Login/ZelkLoginScreens.h"

namespace Zelk::UI {

const Base::Switch legacyHud("-zelkLegacyHud", "with the older client's windows", "", Base::Switch::Players);

bool HudLook::Legacy()
{
    // A value set beforehand wins over both sources, and clearing it makes the next call read them
    // again.
    if (!LegacyWanted)
        LegacyWanted = legacyHud.IsGiven() || Engine::Application::Environment("ZELK_LEGACY_HUD") == "1";
    return *LegacyWanted || ZelkLoginScreens::Legacy();
}

}
