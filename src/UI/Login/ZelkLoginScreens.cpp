#include "UI/Login/ZelkLoginScreens.h"

#include "Engine/Core/Application.h"
#include "Net/ZelkLoginPolicy.h"

namespace Zelk::UI {

namespace Application = Engine::Application;

bool ZelkLoginScreens::Flag()
{
    static const bool wanted = Application::HasArgument("-zelkLegacyUi") || Application::Environment("ZELK_LEGACY_UI") == "1";
    return wanted;
}

bool ZelkLoginScreens::Legacy() { return Flag() && Net::ZelkLoginPolicy::Current() == Net::ZelkLoginGate::Developer; }

}
