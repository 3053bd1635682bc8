#pragma once

#include <cstdint>

/// Properties of objects that change one by one.
namespace Zelk::Protocol::Game::Nupl {

enum : uint16_t {
    LEVEL = 3,
    EXP = 4,
    MAXHP = 12,
    MAXHP0 = 13,
    HP = 14,
    MAXMP = 15,
    MP = 17,
    PATK0 = 47,
    SKILL_STATE = 89,
    STR0 = 92,
    SKILL_POINT = 104,
    FACTION_ID = 109,
    PATK1 = 177,
};

}
