#include "Protocol/NetIp.h"

#include "Base/Errors.h"
#include "Base/Format.h"

#include <charconv>

namespace Zelk::Protocol::NetIp {

uint32_t ToRaw(std::string_view dotted)
{
    if (dotted.find(':') != dotted.npos)
        throw Base::ArgumentError("IPv4 address required");
    uint32_t raw = 0;
    const char* at = dotted.data();
    const char* const end = at + dotted.size();
    for (int octet = 0; octet < 4; octet++) {
        uint8_t value = 0;
        const auto [behind, error] = std::from_chars(at, end, value);
        const bool separated = octet == 3 ? behind == end : behind != end && *behind == '.';
        if (error != std::errc() || !separated)
            throw Base::ArgumentError(Base::Format("not an IP address: {0}", dotted));
        raw |= uint32_t(value) << (8 * octet);
        at = behind + 1;
    }
    return raw;
}

std::string FromRaw(uint32_t raw)
{
    return Base::Format("{0}.{1}.{2}.{3}", raw & 0xFF, raw >> 8 & 0xFF, raw >> 16 & 0xFF, raw >> 24);
}

}
