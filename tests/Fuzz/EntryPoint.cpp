#include "Base/Errors.h"
#include "Base/Log.h"
#include "Fuzz/Fuzz.h"

#include <sys/mman.h>
#include <unistd.h>

namespace Log = Zelk::Base::Log;

/// Guards keep the game going when a module fails, and only log it. Here that ends the program, unless the module has refused what
/// it read.
static void Hear(const Log::Line& line) noexcept
{
    if (line.Kind != Log::Kind::Exception || !std::current_exception())
        return;
    try {
        Fuzz::MayRefuse([] { throw; });
    } catch (const Zelk::Base::ArgumentError&) {}    // a message that is too short
}

std::string Fuzz::AsFile(std::string_view input)
{
    static const int memory = ::memfd_create("fuzz", 0);    // never sees a disk
    if (::ftruncate(memory, 0) != 0 || ::pwrite(memory, input.data(), input.size(), 0) != ssize_t(input.size()))
        ::abort();
    return "/proc/self/fd/" + std::to_string(memory);
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    static const bool isHeard = (Log::SetHandler(&Hear), true);
    static_cast<void>(isHeard);
    Fuzz::MayRefuse([&] { Fuzz::Run({reinterpret_cast<const char*>(data), size}); });
    return 0;
}
