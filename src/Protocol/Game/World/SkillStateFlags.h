#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace Zelk::Protocol::Game {

/// The buffs of an object: which states are on, and which of them it gave itself.
struct SkillStateFlags {
    static constexpr size_t ByteCount = 32, MaxPropSize = 69;
    static constexpr int32_t StateCount = 256;

    std::array<uint8_t, ByteCount> Flag = {};
    std::array<uint8_t, ByteCount> Releaser = {};

    SkillStateFlags& Set(int32_t stateId, bool on, bool self);    // throws ArgumentOutOfRange
    bool Has(int32_t stateId) const;
    bool IsSelf(int32_t stateId) const;
    uint32_t Header() const;    // the bytes that are not empty

    // The value of the property that carries them.
    std::string ToPropValue() const;
    static SkillStateFlags FromPropValue(std::string_view value);
};

}
