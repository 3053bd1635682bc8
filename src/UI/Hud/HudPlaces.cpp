/*
 * Answers what is shown of the HUD; pieces that are unset count as not shown.
 */
#include "UI/Hud/HudPlaces.h"

#include "UI/Hud/HudParts.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using HudParts::IsOn;

Ref<ZelkMobileHud> HudPlaces::Touch() const { return _ui ? _ui->Mobile : nullptr; }
bool HudPlaces::Shown() const { return IsOn(_scaled); }
bool HudPlaces::ChatOpen() const { return IsOn(_chat); }

float HudPlaces::ActionBarTop() const
{
    float top = 0;
    // A bar at Y 10 whose area reaches 48 above its pivot gives 58. The higher of the seen bars
    // counts, and without one the result is 0.
    for (const Ref<Box>& bar : {_bar, _bar2})
        if (HudParts::IsSeen(bar))
            top = std::max(top, bar->Position().Y + bar->Area().Top());
    return top;
}

}
