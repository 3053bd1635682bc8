/*
 * Numbers for what an object does. GsMessages writes them into Para1 and compares them there, so
 * changing a value changes the wire format.
 */
#pragma once

#include <cstdint>

/// What an object does, in the first argument of the message that reports it.
namespace Zelk::Protocol::Game::Nucl {

// Unscoped and 16 bits wide, so a name can be passed as a message parameter without a cast.
enum : uint16_t {
    NUCL_SETPOS = 0,
    NUCL_SETDIR = 1,
    NUCL_USE_ER_ITEM = 2,
    NUCL_DO_ATTACK = 3,
    NUCL_DAMAGE = 4,
    NUCL_IDLE = 5,
    NUCL_LIE = 6,
    NUCL_MOVE = 7,
    NUCL_BEAT_BACK = 8,
    NUCL_RUN_EVENT = 9,
    NUCL_DEATH = 10,
    NUCL_MURECTIFY = 11,
    NUCL_POSRECTIFY = 12,
    NUPL_SOUL = 13,
    NUCL_CHANGE_EQUIPMENT = 14,
    NUCL_DO_ACTION = 15,
    NUCL_RIDE = 16,
    NUCL_CHANGE_RIDE_EQUIP = 17,
    // 18 is left out; without its explicit value this would become 18 and no longer match.
    NUCL_FLYSTATE = 19,
    NUCL_SPECIAL_ACTION = 20,
    NUCL_TOJUMP = 21,
    NUCL_PET_REBOUND_SKILL = 22,
    NUCL_RELIVE = 23,
    NUCL_CHANGE_HOLDWEAPONSTATE = 24,
    NUCL_DO_COLLECTION = 25,
    NUCL_DO_SKILL_ATTACK = 26,
    NUCL_UPDATE_GATHER_NUMBER = 27,
    NUCL_MOUNT = 28,
    NUCL_DRESS_MODE = 29,
    NUCL_PET_FOLLOW = 30,
    NUCL_DO_TRANSPORT = 31,
    NUCL_TRANSFORM = 32,
    NUCL_WING_MODE = 33,
    NUCL_FOLLOWPET_MODE = 34,
};

}
