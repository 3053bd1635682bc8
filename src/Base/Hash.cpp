#include "Base/Hash.h"

#include <zlib.h>

extern "C" {
#include <libavutil/md5.h>
}

namespace Zelk::Base {

std::array<uint8_t, 16> Md5(std::string_view bytes)
{
    std::array<uint8_t, 16> digest;
    av_md5_sum(digest.data(), reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size());
    return digest;
}

std::string Md5Hex(std::string_view bytes)
{
    constexpr char digits[] = "0123456789abcdef";
    std::string hex;
    for (const uint8_t each : Md5(bytes))
        hex.append({digits[each >> 4], digits[each & 15]});
    return hex;
}

uint32_t Crc32(std::string_view bytes)
{
    return uint32_t(crc32_z(0, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size()));
}

}
