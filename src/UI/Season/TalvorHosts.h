#pragma once

#include "UI/Hud/ZelkW5Hud.h"
#include "UI/W5Kit/ZelkW5Watcher.h"
#include "UI/W5Kit/ZelkW5Windows.h"

namespace Zelk::UI::TalvorHosts {

/// Calls `Host::Build(windows, hud)` whenever these two stand and `Host::Instance` doesn't: once in each scene.
template <typename Host>
void KeepBuilt(std::string watcher)
{
    if (ZelkW5Hud::Legacy())
        return;
    ZelkW5Watcher::Keep(std::move(watcher), 0.25f, [](ZelkW5Watcher&) {
        const Ref<ZelkW5Windows> windows = ZelkW5Windows::Instance;
        const Ref<ZelkW5Hud> hud = ZelkW5Hud::Instance;
        if (!Host::Instance && windows && windows->Scaled && hud && hud->PlayerRect() && hud->TrackerRect())
            Host::Build(windows, hud);
    });
}

}
