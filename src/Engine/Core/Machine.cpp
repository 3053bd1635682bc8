#include "Engine/Core/Machine.h"

#include "Base/Text.h"

#include <fstream>

#include <malloc.h>
#include <sys/utsname.h>
#include <unistd.h>

namespace Zelk::Engine::Machine {

namespace {

/// Of one of the system's files: what follows the colon in the first line with that beginning, or all of a line without one.
std::string Told(const char* file, std::string_view beginning = {})
{
    std::ifstream lines(file);
    for (std::string line; std::getline(lines, line);)
        if (line.starts_with(beginning))
            return std::string(Base::Trim(std::string_view(line).substr(line.find(':') + 1)));
    return {};
}

}

Facts About()
{
    Facts facts{.Model = Told("/sys/devices/virtual/dmi/id/product_name"),
                .Processor = Told("/proc/cpuinfo", "model name"),
                .Cores = int32_t(::sysconf(_SC_NPROCESSORS_ONLN)),
                .MemoryMb = int32_t(int64_t(::sysconf(_SC_PHYS_PAGES)) * ::sysconf(_SC_PAGESIZE) >> 20)};
    if (utsname system{}; ::uname(&system) == 0) {
        facts.System = system.sysname;
        if (facts.Processor.empty())
            facts.Processor = system.machine;
    }
    return facts;
}

Memory MemoryNow()
{
    Memory memory;
    if (const struct mallinfo2 heap = ::mallinfo2(); heap.arena > 0) {    // another allocator leaves it empty
        memory.Allocated = int64_t(heap.uordblks + heap.hblkhd);
        memory.Reserved = int64_t(heap.arena + heap.hblkhd);
    }
    if (int64_t pages, resident; std::ifstream("/proc/self/statm") >> pages >> resident)
        memory.Resident = resident * ::sysconf(_SC_PAGESIZE);
    return memory;
}

}
