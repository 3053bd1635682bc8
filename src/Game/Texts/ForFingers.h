#pragma once

#include <string>

namespace Zelk::Game {

/// A packaged text as this device says it: where the desktop clicks, a phone taps, and holds for the right button.
std::string ForFingers(std::string text);

}
