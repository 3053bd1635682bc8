#pragma once

#include <string>
#include <string_view>

/// The text of the legacy files: GBK in fields of a fixed width or behind a length, ended by a NUL where it is shorter.
namespace Zelk::Formats::Text::Gbk {

using Decoder = std::string (*)(std::string_view bytes);

Decoder Encoding();    // chosen on first use
bool IsFallback();     // true once the system turned out to know no GBK: text is then read as ISO-8859-1

std::string DecodeCString(std::string_view field);      // up to the first NUL
std::string_view RawCString(std::string_view field);    // its bytes

}
