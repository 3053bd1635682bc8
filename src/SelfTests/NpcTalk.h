#pragma once

#include "SelfTests/Scenario.h"

namespace Zelk::SelfTests::NpcTalk {

/// Walks up to the nearest of these kinds of people, talks to him, and chooses what reads so. Nobody, or no such choice, is a
/// failure of the scenario.
Engine::Routine Choose(Scenario& by, std::vector<uint32_t> kinds, std::string words);

}
