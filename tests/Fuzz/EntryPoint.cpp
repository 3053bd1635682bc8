#include "Base/Errors.h"
#include "Base/Log.h"
#include "Fuzz/Fuzz.h"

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

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    static const bool isHeard = (Log::SetHandler(&Hear), true);
    static_cast<void>(isHeard);
    Fuzz::MayRefuse([&] { Fuzz::Run({reinterpret_cast<const char*>(data), size}); });
    return 0;
}
