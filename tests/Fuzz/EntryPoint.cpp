#include "Fuzz/Fuzz.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    Fuzz::MayRefuse([&] { Fuzz::Run({reinterpret_cast<const char*>(data), size}); });
    return 0;
}
