#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// Numbers as the language of the windows writes them.
namespace Zelk::UI::ZelkUiText {

std::string Num(int64_t value);                             // 1.234.567; in English 1,234,567
std::string Num(double value, std::string_view pattern);    // "F1", "0.##"

}
