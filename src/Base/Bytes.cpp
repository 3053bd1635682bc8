#include "Base/Bytes.h"

#include "Base/Errors.h"
#include "Base/Format.h"

namespace Zelk::Base {

void ThrowOutside(size_t at, size_t width, size_t size)
{
    throw ArgumentOutOfRange("at", Format("{0} byte(s) at offset {1} of {2}", width, at, size));
}

void Wipe(std::string& secret)
{
    volatile char* const bytes = secret.data();    // or the compiler sees that nobody reads the zeros
    for (size_t i = 0; i < secret.size(); i++)
        bytes[i] = 0;
    secret.clear();
}

}
