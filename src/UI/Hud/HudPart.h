#pragma once

#include "UI/Hud/HudPlaces.h"
#include "UI/UiPart.h"

namespace Zelk::UI {

/// Registers a part that docks to a piece of the HUD, instead of having a root of its own as a ZelkW5Feature has. `build` is
/// asked until `Part::Instance` stands, and again for the next HUD; as long as something is missing that the part needs, it
/// does nothing.
///
///     const UiPart countdownTipsPart = OnHud<ZelkW5CountdownTips>([](const Ref<HudPlaces>& hud) {
///         if (hud->RadarRect())
///             ZelkW5CountdownTips::Build(hud);
///     });
template <typename Part>
UiPart OnHud(void (*build)(const Ref<HudPlaces>& hud))
{
    return OnInterface<Part>([build](ZelkGameUi&) {
        if (const Ref<HudPlaces> hud = HudPlaces::Instance)
            build(hud);
    });
}

/// Registers what is built together with the HUD, which is laid out after it: in the order of the places, below its scaled root.
/// The HUD tells by that name what it lacks.
template <typename Part>
UiPart WithHud(int32_t place, std::string_view name, std::function<void(const Ref<Box>& scaled, const Ref<ZelkGameUi>& ui)> build)
{
    return UiPart({.Ground = UiPart::Ground::Hud,
                   .Place = place,
                   .Name = name,
                   .Type = &typeid(Part),
                   .Build = [build = std::move(build)](ZelkGameUi& ui) { build(HudPlaces::Instance->Root(), &ui); }});
}

}
