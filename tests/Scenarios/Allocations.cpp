// Loaded before the client (LD_PRELOAD), it counts the memory that each thread asks for. A scenario finds the count by its name.

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <new>

namespace {

thread_local int64_t allocated = 0;

}

extern "C" int64_t ZelkAllocatedBytes() { return allocated; }

void* operator new(size_t bytes)
{
    allocated += int64_t(bytes);
    if (void* memory = std::malloc(std::max<size_t>(bytes, 1)))
        return memory;
    throw std::bad_alloc();
}

void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }
