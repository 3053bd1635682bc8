#pragma once

#include <cstdint>

namespace Zelk::Game {

/// What the own character is about to do, one thing at a time. Whoever gives it an order says his name with it. Whoever finds
/// another name there than his own gives up his plan without a word to the character.
enum class Errand : int32_t {
    None,
    Walk,    // where the player points
    Talk,
    Attack,
    Skill,    // at an enemy, or into its reach
    Loot,
    Gather,
    Stall,
    Follow,
    Journey,
    Hunt,    // back to where it began
};

}
