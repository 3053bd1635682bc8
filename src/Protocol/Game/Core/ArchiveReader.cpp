/*
 * Tests each length before the position moves, so a read that fails leaves the reader where it
 * was.
 */
#include "Protocol/Game/Core/ArchiveReader.h"

#include "Base/Format.h"
#include "Base/Text.h"

namespace Zelk::Protocol::Game {

ArchiveReader::ArchiveReader(std::string_view buffer, int32_t offset, int32_t count)
{
    // Adding in 64 bits keeps an offset and a count near INT32_MAX from overflowing and passing
    // the test.
    if (offset < 0 || count < 0 || int64_t(offset) + count > int64_t(buffer.size()))
        throw Base::ArgumentOutOfRange("count");
    _buf = buffer.substr(size_t(offset), size_t(count));
}

std::string_view ArchiveReader::View(int64_t n)
{
    // This comes first because a negative count would pass the next test and turn huge as a
    // size_t.
    if (n < 0)
        throw Base::ArgumentError("negative count");
    if (n > Remaining())
        ThrowUnderflow(n);
    const std::string_view bytes = _buf.substr(_pos, size_t(n));
    _pos += size_t(n);
    return bytes;
}

std::string ArchiveReader::Utf16(int64_t charCount) { return Base::FromUtf16Bytes(View(2 * charCount)); }

void ArchiveReader::ThrowUnderflow(int64_t need) const
{
    throw ArchiveUnderflowException(
        Base::Format("archive underflow: need {0} byte(s) at offset {1}, buffer is {2}", need, Position(), Length()));
}

}
