#pragma once

#include "UI/Hud/HudLook.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/W5Kit/ZelkW5Watcher.h"
#include "UI/W5Kit/ZelkW5Windows.h"

namespace Zelk::UI::TalvorHosts {

/// Calls `Host::Build(windows, hud)` whenever these two stand and `Host::Instance` doesn't: once in each scene.
template <typename Host>
void KeepBuilt(std::string watcher)
{
    if (HudLook::Legacy())
        return;
    ZelkW5Watcher::Keep(std::move(watcher), 0.25f, [](ZelkW5Watcher&) {
        const Ref<ZelkW5Windows> windows = ZelkW5Windows::Instance;
        const Ref<HudPlaces> hud = HudPlaces::Instance;
        if (!Host::Instance && windows && windows->Scaled && hud && hud->PlayerRect() && hud->TrackerRect())
            Host::Build(windows, hud);
    });
}

}
