#pragma once

#include "Figure.h"

#include <vector>

namespace Figures {

std::vector<Figure> Things();     // what lies about: a purse, a chest, herbs, a market stall
std::vector<Figure> Wonders();    // what stories tell of: a tunnel, the parts of a giant, a gong, a worm

}
