#pragma once

#include "Engine/Core/Routine.h"

#include <functional>
#include <string>

/// The server may ask about the PK mode when a character has entered, in a box that dims all else.
namespace Zelk::SelfTests::ZelkW5PkOnayTest {

/// Waits so many seconds for that box and taps its right button; not that of a locked character, which would quit.
Engine::Routine Kapat(float sure, std::function<void(const std::string&)> log = {});

}
