/*
 * Writes and reads short UTF-16 texts with a counting byte in front and a closing zero behind.
 */
#include "Protocol/Game/Social/RoomText.h"

#include "Base/Format.h"
#include "Base/Text.h"
#include "Protocol/ProtocolException.h"

namespace Zelk::Protocol::Game {

void RoomText::Put(ArchiveWriter& writer, std::string_view text, int32_t maxChars)
{
    // One unit is kept for the zero, so a maxChars of 10 leaves nine for text.
    const std::string cut = Base::Utf16Substring(text, 0, size_t(std::max(0, maxChars - 1)));
    writer.U8(uint8_t(Base::Utf16Length(cut) + 1));
    writer.Utf16(cut);
    writer.U16(0);
}

std::string RoomText::Get(ArchiveReader& reader, int32_t maxChars)
{
    const uint8_t count = reader.U8();
    if (count > maxChars)
        throw ProtocolException(Base::Format("oda metni {0} > {1} WCHAR", count, maxChars));
    const std::string text = reader.Utf16(count);
    // Without a zero, find gives npos and the whole text stays.
    return text.substr(0, text.find('\0'));
}

}
