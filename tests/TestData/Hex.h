#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace TestData {

/// Bytes as one writes them by hand: "1F01 FF*8" is ten bytes. Throws on anything else.
std::string Hex(std::string_view text);

std::vector<size_t> Sizes(const std::vector<std::string>& parts);    // of what was written in parts

}
