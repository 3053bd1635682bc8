#pragma once

#include <string>
#include <string_view>

namespace TestData {

/// Bytes as one writes them by hand: "1F01 FF*8" is ten bytes. Throws on anything else.
std::string Hex(std::string_view text);

}
