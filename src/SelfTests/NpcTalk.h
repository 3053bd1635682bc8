#pragma once

#include "SelfTests/Scenario.h"

namespace Zelk::SelfTests::NpcTalk {

/// Walks up to the nearest of these kinds of people, talks to him, and chooses what reads so. Nobody, or no such choice, is a
/// failure of the scenario. The picture is taken before the choice, unless its name is empty.
Engine::Routine Choose(Scenario& by, std::vector<uint32_t> kinds, std::string words, std::string picture = {});

/// Talks to the nearest of a kind until that is so or he has said all: about a topic, if an answer names it, else with the first
/// answer on the page. The picture is of the first one.
Engine::Routine HearOut(Scenario& by, uint32_t kind, std::string topic, Scenario::Condition isEnough, std::string picture = {});

}
