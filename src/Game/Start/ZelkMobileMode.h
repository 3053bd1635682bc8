#pragma once

#include <optional>

namespace Zelk::Base {
class Switch;
}

/// The interface is made for fingers, on every platform. Its size is decided once, from the screen.
namespace Zelk::Game::ZelkMobileMode {

extern const Base::Switch AsPhone;                  // "-zelkMobile": a phone's HUD on a desktop
constexpr const char* MulArg = "-zelkMobileMul";    // sets UiMul

bool On();
float UiMul();       // how much larger than on a desktop everything is drawn
float LoginMul();    // the same for the login screens
float FactorFor(int shorterSide, float dpi);
void ForTests(std::optional<bool> on, float mul);    // none, 0: decides again

}
