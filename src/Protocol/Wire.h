#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace Zelk::Protocol {

/// An 8-bit encoding for the byte fields of a record. Without one they are Latin-1, with '?' for what that lacks.
struct TextEncoding {
    std::string (*Encode)(std::string_view text);
    std::string (*Decode)(std::string_view bytes);
};

/// Text in fields of fixed width, filled up with zeros. A text that is too long is cut so that one zero remains. The
/// window begins at the field; one that is too short is refused before anything is written.
namespace Wire {

void WriteWString(std::span<char> dest, int32_t charCount, std::string_view value);    // UTF-16 units
std::string ReadWString(std::string_view src, int32_t charCount);
void WriteAnsi(std::span<char> dest, int32_t byteCount, std::string_view value, const TextEncoding* encoding = nullptr);
std::string ReadAnsi(std::string_view src, int32_t byteCount, const TextEncoding* encoding = nullptr);
void WriteBytes(std::span<char> dest, int32_t byteCount, std::string_view value);    // no zero is kept back

}

}
