/*
 * Moves through a block of bytes and turns bad lengths, tags and counts into errors that name the
 * position. Callers check counts with CheckCount or Limited before they loop or allocate. Position
 * is what the reads share, and callers may also set it directly.
 */
#include "Formats/IO/ByteReader.h"

#include "Base/Errors.h"
#include "Base/Format.h"
#include "Formats/Text/Gbk.h"

#include <bit>

namespace Zelk::Formats::IO {

// A big-endian build would read every number with its bytes reversed, so it is refused at compile
// time.
static_assert(std::endian::native == std::endian::little, "values are copied as they stand in the files");

void ByteReader::Skip(int64_t n)
{
    // Position is tested too, as a caller could have set it below 0.
    if (n < 0 || n > Remaining() || Position < 0)
        ThrowOverrun("atlanan", n);
    Position += n;
}

Matrix4 ByteReader::Matrix()
{
    // The braces fix the order of evaluation; as arguments of a plain function call the sixteen
    // reads could happen in any order.
    return {F32(), F32(), F32(), F32(), F32(), F32(), F32(), F32(), F32(), F32(), F32(), F32(), F32(), F32(), F32(), F32()};
}

std::string ByteReader::LStr()
{
    const uint32_t length = U32();
    if (length > Remaining()) {
        // Steps back over the length, so that the error and the reader both stand where the string
        // begins.
        Position -= 4;
        throw Base::DataFormatError(Base::Format("Konum {0}: dizgi uzunluğu {1} dosyayı aşıyor.", Position, length));
    }
    return Text::Gbk::DecodeCString(Take(length));
}

void ByteReader::ExpectTag(std::string_view tag)
{
    const int64_t at = Position;
    const std::string_view found = Tag();
    if (found != tag)
        throw Base::DataFormatError(Base::Format("Konum {0}: '{1}' etiketi beklendi, '{2}' bulundu.", at, tag, Printable(found)));
}

std::string_view ByteReader::PeekTagAt(int64_t position) const
{
    // A tag takes eight bytes, so the last valid position is eight before the end.
    if (position < 0 || position > Length() - 8)
        throw Base::ArgumentOutOfRange("position");
    return Data.substr(size_t(position), 8);
}

std::string ByteReader::Printable(std::string_view text)
{
    std::string printable(text);
    for (char& c : printable)
        if (c < 32 || c > 126)
            c = '.';
    return printable;
}

void ByteReader::CheckCount(int64_t count, int64_t bytesPerItem) const
{
    int64_t bytes = 0;
    // The product is checked for overflow before it is compared. With 40 bytes left, 3 items of 16
    // need 48 and are refused.
    if (count < 0 || __builtin_mul_overflow(count, bytesPerItem, &bytes) || bytes > Remaining())
        throw Base::DataFormatError(
            Base::Format("Konum {0}: {1} öğe × {2} bayt kalan {3} baytı aşıyor.", Position, count, bytesPerItem, Remaining()));
}

int64_t ByteReader::Limited(int64_t count, int64_t most, std::string_view message) const
{
    if (count < 0 || count > most)
        throw Base::DataFormatError(Base::Format(message, count, Position - 4));
    return count;
}

void ByteReader::ThrowOverrun(std::string_view what, int64_t n) const
{
    throw Base::DataFormatError(
        Base::Format("Dosya sonu aşıldı: konum {0}, {1} {2}, kalan {3}.", Position, what, n, Remaining()));
}

}
