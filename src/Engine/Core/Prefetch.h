#pragma once

#include <cstddef>

namespace Zelk::Engine {

/// Sends for an object that will be needed a few turns of a loop from now. Nodes and components lie all over the memory,
/// and in a crowd the wait for them costs more than the work.
inline void Prefetch(const void* object, size_t bytes)
{
    constexpr size_t CacheLine = 64;
    for (size_t at = 0; at < bytes; at += CacheLine)
        __builtin_prefetch(static_cast<const char*>(object) + at);
}

}
