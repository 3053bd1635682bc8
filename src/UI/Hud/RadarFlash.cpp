/*
 * Draws a gold ring over a world position on the radar: Make builds it hidden, On tests the
 * unscaled clock against Until, and Show, called every frame, moves and pulses it.
 */
#include "UI/Hud/RadarFlash.h"

#include "Engine/Core/Time.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/ZelkW5RadarLayer.h"

#include <cmath>

namespace Zelk::UI {

using namespace HudParts;
using Engine::Time::Unscaled;

RadarFlash RadarFlash::Make(std::string_view name, const Ref<Box>& mask)
{
    const Ref<Box> rect = Square(name, mask, 22);
    Hoop(Inset("Kenar", rect, -2), 60, Th().ink);
    rect->SetActive(false);
    return {.Rect = rect, .Ring = Hoop(Stretch("Altin", rect), 55, Th().goldHi)};
}

bool RadarFlash::On() const { return Unscaled() < Until; }

void RadarFlash::Show(bool on) const
{
    constexpr float period = 0.8f, fromRim = 5;
    if (!Rect)
        return;
    Rect->SetActive(on);
    const std::optional<RadarDisc> disc = on ? RadarDisc::Of() : std::nullopt;
    if (!disc)
        return;
    // Runs from 0 to 1 in 0.8 seconds, then starts again: at 0.5 the scale is 1.025 and the alpha
    // 0.75.
    const float beat = std::fmod(Unscaled(), period) / period;
    Rect->SetPosition(disc->Within(disc->Offset(At), fromRim));
    Rect->SetScale(0.85f + 0.35f * beat);
    Ring->SetAlpha(1 - 0.5f * beat);
}

}
