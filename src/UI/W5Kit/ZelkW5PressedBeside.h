#pragma once

#include <initializer_list>

#include "Engine/Ui/Box.h"

namespace Zelk::UI {

/// Whether the player has just pressed somewhere else than on these, which closes an open menu. Those that are missing don't
/// count. Name the control that opens it, too: its click would open the menu again.
bool PressedBeside(std::initializer_list<Ref<Box>> pieces);

}
