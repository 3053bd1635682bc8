#pragma once

#include <cstdint>
#include <string>

namespace Zelk::Base {

/// The same numbers for the same seed, on every platform.
class Random {
public:
    Random();    // seeded by the system, or by the run's number
    explicit Random(uint64_t seed) : _state(seed) {}

    /// Tests and scenarios can be had again: from here on each Random() takes its seed from this number, in turn. What other
    /// threads take changes nothing for this one. 0: the system seeds.
    static void BeginRun(uint64_t number);
    static bool RunHasNumber();

    uint64_t Next();
    int32_t Range(int32_t first, int32_t behindLast);    // first when the range is empty
    float Range(float least, float most);
    float Unit() { return Range(0.0f, 1.0f); }

    static std::string SecureBytes(size_t count);

private:
    uint64_t _state;
};

/// 0 .. 1, always the same for a place.
inline float Scatter(int32_t x, int32_t z, uint32_t salt = 0)
{
    uint32_t bits = uint32_t(x) * 0x9E3779B1u ^ uint32_t(z) * 0x85EBCA77u ^ salt * 0xC2B2AE3Du;
    bits = (bits ^ bits >> 15) * 0x2C1B3C6Du;
    bits = (bits ^ bits >> 12) * 0x297A2D39u;
    return float((bits ^ bits >> 15) >> 8) / float(1 << 24);
}

}
