#pragma once

#include "UI/Hud/HudPart.h"
#include "UI/W5Kit/ZelkW5Windows.h"

namespace Zelk::UI::TalvorHosts {

/// Registers what needs the windows and the HUD alike: `Host::Build(windows, hud)` is called whenever these two stand and
/// `Host::Instance` doesn't.
template <typename Host>
UiPart OnWindowsAndHud()
{
    return OnHud<Host>([](const Ref<HudPlaces>& hud) {
        const Ref<ZelkW5Windows> windows = ZelkW5Windows::Instance;
        if (windows && windows->Scaled && hud->PlayerRect() && hud->TrackerRect())
            Host::Build(windows, hud);
    });
}

}
