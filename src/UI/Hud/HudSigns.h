#pragma once

#include "UI/W5Kit/ZelkW5Fwd.h"

/// The blinking signs of news above the menu: a letter, a whisper, an achievement. Each has a place of its own, but on small
/// screens and on phones these meet.
namespace Zelk::UI::HudSigns {

/// Left of those that came before it, of the tracker and of the caravan's box; each frame, once it has taken its place.
void StandApart(const Ref<Box>& sign);

}
