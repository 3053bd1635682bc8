#pragma once

#include <cstdint>

namespace Server {

/// Of a character. Several areas keep bits in it, and it is always sent whole.
struct SpecialFlags {
    uint64_t Bits = 0;
};

}
