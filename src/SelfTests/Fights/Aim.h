#pragma once

#include "SelfTests/Scenario.h"

#include <functional>

/// Units in the picture, as a player finds and taps them.
namespace Zelk::SelfTests::Aim {

using Npc = Scenario::Npc;

Npc Nearest(const Scenario& by, float radius, const std::function<bool(const Npc&)>& fits);    // unset: none does
bool IsInMiddle(const Scenario& by, const Npc& npc);                                           // of the picture

}
