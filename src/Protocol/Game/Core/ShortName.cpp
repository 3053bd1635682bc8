/*
 * Writes and reads a text behind a one-byte count of its UTF-16 units, with Field choosing the
 * direction from the archive.
 */
#include "Protocol/Game/Core/ShortName.h"

#include "Base/Format.h"
#include "Base/Text.h"
#include "Protocol/ProtocolException.h"

namespace Zelk::Protocol::Game {

void ShortName::Write(ArchiveWriter& w, std::string_view s)
{
    // Counts units, not characters: one outside the basic plane takes two.
    const size_t count = Base::Utf16Length(s);
    if (count > UINT8_MAX)
        throw Base::ArgumentError("shortname en çok 255 karakter");
    w.U8(uint8_t(count));
    w.Utf16(s);
}

std::string ShortName::Read(ArchiveReader& r, int32_t max, std::string_view what)
{
    const int32_t count = r.U8();
    // The caller's limit is checked before the text itself is read.
    if (count > max)
        throw ProtocolException(Base::Format("posta {0} {1} > {2} karakter", what, count, max));
    return r.Utf16(count);
}

void ShortName::Field(ArchiveFields& f, std::string& s, int32_t max, std::string_view what)
{
    if (f.Reading())
        s = Read(f.Reader(), max, what);
    else
        Write(f.Writer(), s);
}

}
