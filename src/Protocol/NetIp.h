#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// IPv4 addresses as records carry them: the first number of the dotted form in the lowest byte.
namespace Zelk::Protocol::NetIp {

uint32_t ToRaw(std::string_view dotted);    // throws ArgumentError
std::string FromRaw(uint32_t raw);

}
