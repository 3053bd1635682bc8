/*
 * Finds how much larger the interface is drawn, from the screen's shorter side and its density.
 * UiMul lets Decide work it out once and keeps it in factor; a number given by the switch goes
 * before the screen.
 */
#include "Game/Start/ZelkMobileMode.h"

#include "Base/Numbers.h"
#include "Base/Program.h"
#include "Base/Switch.h"
#include "Engine/Core/Screen.h"

namespace Zelk::Game {

namespace {

std::optional<bool> chosen;
float factor = 0;    // 0: not decided yet

const Base::Switch phoneFactor(ZelkMobileMode::MulArg, "how much larger a phone draws its interface: 1.7", "FACTOR");

float Decide()
{
    constexpr float LeastGiven = 0.5f, MostGiven = 3;
    // 0.5 or less, or no number, falls through to the screen; 8 is cut to 3.
    if (const auto given = Base::ParseFloat(phoneFactor.Value()); given && *given > LeastGiven)
        return std::min(*given, MostGiven);

    constexpr float LeastOfPhones = 200;
    const float dpi = Engine::Screen::Dpi();
    const bool playsPhone = ZelkMobileMode::AsPhone.IsGiven() && dpi < LeastOfPhones;    // on a monitor
    // A density of 0 makes FactorFor answer with its value for unknown screens.
    return ZelkMobileMode::FactorFor(std::min(Engine::Screen::Width(), Engine::Screen::Height()), playsPhone ? 0 : dpi);
}

}

float ZelkMobileMode::FactorFor(int shorterSide, float dpi)
{
    constexpr float Unknown = 1.7f, Most = 1.9f;
    constexpr float LargeEnough = 5;    // inches
    if (dpi < 50 || shorterSide < 100)
        return Unknown;
    // 1080 pixels at 400 dpi are 2.7 inches, which gives 1.85; 9 inches would give 0.56 and are
    // raised to 1.
    return std::clamp(LargeEnough / (float(shorterSide) / dpi), 1.0f, Most);
}

const Base::Switch ZelkMobileMode::AsPhone("-zelkMobile", "with a phone's stick and skill pad", "", Base::Switch::Players);

bool ZelkMobileMode::On() { return chosen.value_or(true); }

float ZelkMobileMode::UiMul()
{
    if (!On())
        return 1;
    if (factor <= 0)
        factor = Decide();
    return factor;
}

float ZelkMobileMode::LoginMul() { return std::min(UiMul(), 1.6f); }

void ZelkMobileMode::ForTests(std::optional<bool> on, float mul)
{
    chosen = on;
    factor = mul;
}

}
