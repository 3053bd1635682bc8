#pragma once

#include "Engine/Ui/Button.h"

#include <string>
#include <vector>

/// What spoils windows for a player with a phone, a line for each fault. They are told by buttons that are in them.
namespace PhoneScreen {

using Buttons = std::vector<Zelk::Engine::Ref<Zelk::Engine::Ui::Button>>;

bool IsOfAWindow(const Zelk::Engine::Ui::Selectable& control);    // of one that is seen; the HUD is none
std::string PathOf(const Zelk::Engine::Node& piece);

std::vector<std::string> OffScreen(const Buttons& shown);
std::vector<std::string> Covered(const Buttons& shown);

struct Sizes {    // in millimetres, on a phone of 6.5 inches
    float Letters = 2, Reach = 5.45f;
};
constexpr Sizes Least{1.5f, 4.7f};    // to which pages come down that hold much

/// For the eye or for a finger. Right a second after they have opened.
std::vector<std::string> TooSmall(const Buttons& shown, const Sizes& sizes = {});

}
