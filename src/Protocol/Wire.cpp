/*
 * Moves text and bytes between strings and fields of fixed width. The three writers go through
 * Cleared first, which checks the window and zeroes the field, so that copying what fits leaves
 * the rest as zeros. The two text readers stop at the first zero or at the field's end.
 */
#include "Protocol/Wire.h"

#include "Base/Bytes.h"
#include "Base/Errors.h"
#include "Base/Text.h"

namespace Zelk::Protocol::Wire {

namespace {

std::span<char> Cleared(std::span<char> dest, size_t width)
{
    if (dest.size() < width)
        throw Base::ArgumentOutOfRange("dest");
    std::memset(dest.data(), 0, width);
    return dest.first(width);
}

std::string Latin1Bytes(std::string_view text)
{
    std::string bytes;
    // Counted by UTF-16 units, so a character outside the basic plane gives two '?'.
    for (const char16_t unit : Base::ToUtf16(text))
        bytes += unit <= 255 ? char(unit) : '?';
    return bytes;
}

}

void WriteWString(std::span<char> dest, int32_t charCount, std::string_view value)
{
    const std::span<char> field = Cleared(dest, 2 * size_t(charCount));
    // With a charCount of 0 the subtraction below would wrap round to a huge size.
    if (value.empty() || charCount == 0)
        return;
    const std::u16string units = Base::ToUtf16(value);
    // A field of 8 units takes 7 of a longer text, and the cleared eighth ends it.
    std::memcpy(field.data(), units.data(), 2 * std::min(units.size(), size_t(charCount) - 1));
}

std::string ReadWString(std::string_view src, int32_t charCount)
{
    std::u16string units;
    while (units.size() < size_t(charCount)) {
        const char16_t unit = Base::Load<char16_t>(src, 2 * units.size());
        if (unit == 0)
            break;
        units += unit;
    }
    return Base::FromUtf16(units);
}

void WriteAnsi(std::span<char> dest, int32_t byteCount, std::string_view value, const TextEncoding* encoding)
{
    const std::span<char> field = Cleared(dest, size_t(byteCount));
    if (value.empty() || byteCount == 0)
        return;
    const std::string bytes = encoding ? encoding->Encode(value) : Latin1Bytes(value);
    std::memcpy(field.data(), bytes.data(), std::min(bytes.size(), size_t(byteCount) - 1));
}

std::string ReadAnsi(std::string_view src, int32_t byteCount, const TextEncoding* encoding)
{
    if (src.size() < size_t(byteCount))
        throw Base::ArgumentOutOfRange("src");
    std::string_view bytes = src.substr(0, size_t(byteCount));
    // Without a zero, find gives npos and the whole field is the text.
    bytes = bytes.substr(0, bytes.find('\0'));
    return encoding ? encoding->Decode(bytes) : Base::FromLatin1(bytes);
}

void WriteBytes(std::span<char> dest, int32_t byteCount, std::string_view value)
{
    const std::span<char> field = Cleared(dest, size_t(byteCount));
    std::memcpy(field.data(), value.data(), std::min(value.size(), field.size()));
}

}
