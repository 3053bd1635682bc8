#pragma once

#include <string>

namespace Zelk::SelfTests {

std::string EscWinner();    // the type of what took the last press of Escape; "yok": nothing did

}
