#pragma once

#include <cstddef>
#include <malloc.h>

#if __has_feature(address_sanitizer)
extern "C" size_t __sanitizer_get_current_allocated_bytes();
#endif

namespace TestData {

/// With blocks that have a mapping of their own: pictures and sounds.
inline size_t HeapInUse()
{
#if __has_feature(address_sanitizer)
    return __sanitizer_get_current_allocated_bytes();
#else
    const struct mallinfo2 heap = mallinfo2();
    return heap.uordblks + heap.hblkhd;
#endif
}

}
