/*
 * Gives a feature's radar button a count dot and a pulsing ring. Decorate creates both once,
 * ShowOnRadar refreshes them from then on, and the pulse functions keep the end time that Pulsing
 * compares with the unscaled clock.
 */
#include "UI/Season/ZelkW5RadarExtras.h"

#include "Engine/Core/Time.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Esc.h"

namespace Zelk::UI {

using namespace HudParts;
namespace Keys = Settings::ZelkKeyBindings;

bool ZelkW5RadarExtras::KeyPressed(std::string_view binding, Engine::Key defaultKey)
{
    return Keys::BindingDown(binding, defaultKey);
}

bool ZelkW5RadarExtras::KeysFree() { return !Keys::Typing() && !ZelkW5Esc::OverlayOpen(); }

void ZelkW5RadarExtras::Decorate(std::string_view button, std::string_view ringName)
{
    const Ref<Box> rect = ZelkW5HudRadar::Instance->RadarButtonRect(button);
    if (!rect)
        return;
    // The ring starts transparent and inactive; it appears with the first ShowOnRadar that asks
    // for a pulse.
    RadarPulse = Hoop(Inset(ringName, rect, -6), 80, Th().goldHi.WithAlpha(0));
    RadarPulse->Box().SetActive(false);
    RadarDot = ZelkW5NotifyDot::Add(rect, 14, {-1, -1});
}

void ZelkW5RadarExtras::ShowOnRadar(int32_t count, bool pulsing) const
{
    constexpr float period = 1.2f;
    if (RadarDot && RadarDot->Count != count)
        RadarDot->Set(count);
    if (!RadarPulse)
        return;
    RadarPulse->Box().SetActive(pulsing);
    if (!pulsing)
        return;
    // The phase runs from 0 to 1 in each period while the ring grows and fades. At 3.0 seconds it
    // is 0.6 / 1.2 = 0.5, which gives an alpha of 0.45 and a scale of 1.075.
    const float phase = std::fmod(Engine::Time::Unscaled(), period) / period;
    RadarPulse->SetAlpha((1 - phase) * 0.9f);
    RadarPulse->Box().SetScale(0.9f + 0.35f * phase);
}

void ZelkW5RadarExtras::PulseFor(float seconds) { PulseUntil = Engine::Time::Unscaled() + seconds; }
// Taking the later end means that a short pulse can't cut a longer one.
void ZelkW5RadarExtras::PulseAtLeast(float seconds) { PulseUntil = std::max(PulseUntil, Engine::Time::Unscaled() + seconds); }
bool ZelkW5RadarExtras::Pulsing() const { return Engine::Time::Unscaled() < PulseUntil; }

}
