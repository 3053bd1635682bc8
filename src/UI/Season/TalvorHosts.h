#pragma once

#include "UI/Hud/HudPart.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/W5Kit/ZelkW5Windows.h"

namespace Zelk::UI::TalvorHosts {

/// Calls `Host::Build(windows, hud)` whenever these two stand and `Host::Instance` doesn't: once in each scene.
template <typename Host>
void KeepBuilt(std::string watcher)
{
    KeepOnHud<Host>(std::move(watcher), [](const Ref<HudPlaces>& hud) {
        const Ref<ZelkW5Windows> windows = ZelkW5Windows::Instance;
        if (windows && windows->Scaled && hud->PlayerRect() && hud->TrackerRect())
            Host::Build(windows, hud);
    });
}

}
