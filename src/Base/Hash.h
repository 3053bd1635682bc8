#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace Zelk::Base {

std::array<uint8_t, 16> Md5(std::string_view bytes);
std::string Md5Hex(std::string_view bytes);    // lower case
uint32_t Crc32(std::string_view bytes);

}
