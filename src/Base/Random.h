#pragma once

#include <cstdint>
#include <string>

namespace Zelk::Base {

/// The same numbers for the same seed, on every platform.
class Random {
public:
    Random();    // seeded by the system
    explicit Random(uint64_t seed) : _state(seed) {}

    uint64_t Next();
    int32_t Range(int32_t first, int32_t behindLast);    // first when the range is empty
    float Range(float least, float most);
    float Unit() { return Range(0.0f, 1.0f); }

    static std::string SecureBytes(size_t count);

private:
    uint64_t _state;
};

}
