#pragma once

#include "Engine/Core/Input.h"
#include "Engine/Core/Ref.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <string_view>

namespace Zelk::UI {

class ZelkW5NotifyDot;

/// What a feature adds to its button at the radar: a count, a ring that calls for attention, and a key.
///
///     class ZelkW5RainUi : public Engine::Component, public ZelkW5RadarExtras { … };
///     Decorate("Yagmur", "YagmurNabiz");          // once
///     ShowOnRadar(waiting, live && Pulsing());    // every frame
class ZelkW5RadarExtras {
public:
    Ref<ZelkW5NotifyDot> RadarDot;    // both unset when the radar has no such button
    Ref<Image> RadarPulse;
    float PulseUntil = 0;    // unscaled time

    /// In this frame. Without a binding the default key counts, held alone; a binding that can't be read never fires.
    static bool KeyPressed(std::string_view binding, Engine::Key defaultKey);
    static bool KeysFree();    // the player neither types nor has a question before him

protected:
    void Decorate(std::string_view button, std::string_view ringName);
    void ShowOnRadar(int32_t count, bool pulsing) const;
    void PulseFor(float seconds);    // even if that ends a longer one sooner
    void PulseAtLeast(float seconds);
    bool Pulsing() const;
};

}
