#pragma once

#include <array>
#include <cstdint>
#include <string>

/// A player's lists of other players. Their messages are not built yet.
namespace Zelk::Protocol::Game {

namespace FriendListType {

enum : uint8_t { Friend, Enemy, Common, Black, Count };

constexpr int32_t Limit(uint8_t type) { return type < Count ? std::array{50, 20, 30, 20}[type] : 0; }

}

struct FriendInfo {
    uint32_t GlobalId = 0;
    uint8_t Profession = 255;
    uint32_t Level = 0;
    std::string Name = {};
};

}
