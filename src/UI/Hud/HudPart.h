#pragma once

#include "UI/Hud/HudLook.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/W5Kit/ZelkW5BuildGuard.h"
#include "UI/W5Kit/ZelkW5Watcher.h"

namespace Zelk::UI {

/// Keeps a part of the interface that docks to the HUD, instead of having a root of its own as a ZelkW5Feature has. `build` is
/// asked until `Part::Instance` stands, and again for the next HUD; as long as something is missing that the part needs, it
/// does nothing. After three failures nobody tries again.
///
///     KeepOnHud<ZelkW5CountdownTips>("W5GeriSayimWatcher", [](const Ref<HudPlaces>& hud) {
///         if (hud->RadarRect())
///             Build(hud);
///     });
template <typename Part>
void KeepOnHud(std::string watcher, void (*build)(const Ref<HudPlaces>& hud))
{
    if (HudLook::Legacy())
        return;
    ZelkW5Watcher::Keep(std::move(watcher), 0.25f, [build](ZelkW5Watcher&) {
        const Ref<HudPlaces> hud = HudPlaces::Instance;
        if (Part::Instance || !hud || ZelkW5BuildGuard::GaveUp(typeid(Part)))
            return;
        try {
            build(hud);
        } catch (...) {
            ZelkW5BuildGuard::Failed(typeid(Part), Part::Instance, std::current_exception());
            Part::Instance = {};
        }
    });
}

}
