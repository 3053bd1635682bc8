/*
 * Grows the buffer either by text as bare UTF-16 units or by a zeroed window that the caller fills
 * in place.
 */
#include "Protocol/Game/Core/ArchiveWriter.h"

#include "Base/Text.h"

namespace Zelk::Protocol::Game {

void ArchiveWriter::Utf16(std::string_view text)
{
    const std::u16string units = Base::ToUtf16(text);
    Bytes({reinterpret_cast<const char*>(units.data()), 2 * units.size()});
}

std::span<char> ArchiveWriter::Window(int32_t n)
{
    _buf.append(size_t(n), '\0');
    return std::span(_buf).last(size_t(n));
}

}
