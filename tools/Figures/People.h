#pragma once

#include "Figure.h"

#include <vector>

namespace Figures {

std::vector<Figure> Players();    // one for each class and sex that can be played
std::vector<Figure> Townsfolk();
std::vector<Figure> Foes();    // on two feet, or on none

}
