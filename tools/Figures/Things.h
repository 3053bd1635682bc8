#pragma once

#include "Figure.h"

#include <vector>

namespace Figures {

/// What lies about: a purse, a chest, herbs, a market stall; and a lost soul.
std::vector<Figure> Things();

}
