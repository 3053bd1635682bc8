#include "UI/Hud/HudLook.h"

#include "Engine/Core/Application.h"
#include "UI/Login/ZelkLoginScreens.h"

namespace Zelk::UI {

bool HudLook::Legacy()
{
    if (!LegacyWanted)
        LegacyWanted =
            Engine::Application::HasArgument("-zelkLegacyHud") || Engine::Application::Environment("ZELK_LEGACY_HUD") == "1";
    return *LegacyWanted || ZelkLoginScreens::Legacy();
}

}
