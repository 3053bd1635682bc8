/*
 * Tells which kind of login screens is wanted and permitted, and whether the present ones are
 * showing their loading picture.
 */
#include "UI/Login/ZelkLoginScreens.h"

#include "Base/Switch.h"
#include "Engine/Core/Application.h"
#include "Net/ZelkLoginPolicy.h"
#include "UI/Login/ZelkW5LoginUi.h"

namespace Zelk::UI {

namespace Application = Engine::Application;

const Base::Switch legacyScreens("-zelkLegacyUi", "with the older client's login screens, for developers' log-ins");

bool ZelkLoginScreens::Loading()
{
    // The cast gives null for no screens and for the legacy kind, so both count as not loading.
    const auto* const screens = dynamic_cast<const ZelkW5LoginUi*>(Active.Get());
    return screens && screens->LoadingShown();
}

bool ZelkLoginScreens::Flag()
{
    static const bool wanted = legacyScreens.IsGiven() || Application::Environment("ZELK_LEGACY_UI") == "1";
    return wanted;
}

bool ZelkLoginScreens::Legacy() { return Flag() && Net::ZelkLoginPolicy::Current() == Net::ZelkLoginGate::Developer; }

}
