#pragma once

#include "Films.h"

namespace LoginMedia {

void Classes(Films& films);        // each that one can play: idle, greeting, attack and skill
void Overlays(Films& films);       // embers, the logo, a heading
void Backgrounds(Films& films);    // places of the sample world

}
