/*
 * Keeps one build function per place; a later registration for the same place replaces the earlier
 * one.
 */
#include "UI/Hud/HudAddOn.h"

#include <array>

namespace Zelk::UI {

static auto& AddOns()
{
    // Local to the function, so it is ready even when a static HudAddOn in another source
    // registers before this source's statics exist.
    static std::array<HudAddOn::Build, HudAddOn::Count> addOns;
    return addOns;
}

HudAddOn::HudAddOn(Place place, Build build) { AddOns()[place] = std::move(build); }
const HudAddOn::Build& HudAddOn::At(Place place) { return AddOns()[place]; }

}
