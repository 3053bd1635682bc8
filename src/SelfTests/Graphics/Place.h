#pragma once

#include "Base/Vector.h"

#include <cstdint>
#include <string_view>

namespace Zelk::SelfTests {

/// A point on the ground of a scene, as switches name it: "31:174,119" or "31 174 119".
struct Place {
    int32_t Scene = 0;
    Base::Vec2 At;

    static Place Parse(std::string_view text);           // throws ArgumentError, as the next one
    static Base::Vec2 ParseXZ(std::string_view text);    // "174,119"
};

}
