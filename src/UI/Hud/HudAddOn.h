#pragma once

#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>

namespace Zelk::UI {

/// What other features build on the HUD, in this order. One line in their source registers it:
/// `const HudAddOn addOn(HudAddOn::Team, &ZelkW5TeamUi::Build);`
struct HudAddOn {
    enum Place { AutoCure, Guides, PrivateChat, Team, AutoKill, PlayerMenu, Count };
    using Build = std::function<void(const Ref<Box>& scaled, const Ref<ZelkGameUi>& ui)>;

    HudAddOn(Place place, Build build);
    static const Build& At(Place place);    // may be empty
};

}
