#include "Engine/Core/StartHook.h"

#ifdef __GLIBC__
#include <malloc.h>

namespace Zelk::Engine {

/// The heap grows in large steps and keeps what it has. So the system can back it with large pages, and no frame of a battle
/// waits for single ones.
static const StartHook heapHook("Heap", Wave::Earliest, [] {
    constexpr int Megabyte = 1 << 20;
    mallopt(M_TOP_PAD, 256 * Megabyte);    // costs nothing until it is used
    mallopt(M_TRIM_THRESHOLD, 1024 * Megabyte - 1);
    mallopt(M_MMAP_THRESHOLD, 32 * Megabyte);
});

}
#endif
