#pragma once

#include <cstdint>

namespace Zelk::Game {

/// The classes of players' characters. Only their sex stands here; models and attacks are not built yet.
class ZelkClassCatalog {
public:
    static uint8_t SexOf(int32_t profession) { return profession < 8 ? 1 : 0; }    // 1: female
};

}
