/*
 * Helpers that the feature codecs share for matching messages, opening panels and carrying text.
 * Plain text is bare UTF-16, terminated text adds a zero unit, and long text puts a 32-bit unit
 * count in front. Voice strings carry a 16-bit byte count and UTF-8 instead, and their reader
 * answers bad input with nullopt where long text throws.
 */
#include "Protocol/Game/Core/FeatureWire.h"

#include "Base/Format.h"
#include "Base/Text.h"

namespace Zelk::Protocol::Game {

bool FeatureWire::Is(const SPackMessage& m, uint16_t cmd, std::initializer_list<uint16_t> para1)
{
    return m.Cmd == cmd && std::ranges::find(para1, m.Para1) != para1.end();
}

SPackMessage FeatureWire::OpenPanel(uint16_t panel, uint32_t value, uint16_t para2, uint16_t para3)
{
    return {FmiCmd::FMI_STOC_OPEN_PLAYER_PANEL, panel, para2, para3, ArchiveExtensions::Pack(value)};
}

void FeatureWire::ExpectEnd(const ArchiveReader& r, int32_t number)
{
    if (r.Remaining() != 0)
        throw ProtocolException(Base::Format("{0} artık {1} bayt", number, r.Remaining()));
}

std::string FeatureWire::PlainText(std::string_view text)
{
    ArchiveWriter w;
    w.Utf16(text);
    return std::move(w).ToArray();
}

std::string FeatureWire::TerminatedText(std::string_view text) { return PlainText(text).append(2, '\0'); }

std::string FeatureWire::ReadTerminatedText(std::string_view data)
{
    const std::string text = Base::FromUtf16Bytes(data);
    // Without a terminator find gives npos, and substr then keeps the whole text.
    return text.substr(0, text.find('\0'));
}

void FeatureWire::LongText(ArchiveWriter& w, std::string_view text)
{
    w.I32(int32_t(Base::Utf16Length(text)));
    w.Utf16(text);
}

std::string FeatureWire::LongText(ArchiveReader& r)
{
    const int32_t count = r.I32();
    // The cast makes one test cover both bounds: -1 becomes 4294967295 and is refused just as
    // 40961 is.
    if (uint32_t(count) > MaxLongText)
        throw ProtocolException(Base::Format("metin boyu {0}", count));
    return r.Utf16(count);
}

void FeatureWire::LongText(ArchiveFields& f, std::string& text)
{
    if (f.Reading())
        text = LongText(f.Reader());
    else
        LongText(f.Writer(), text);
}

void VoiceMessages::Str(ArchiveWriter& w, std::string_view s)
{
    // The limit counts bytes, not characters, since the U16 in front can announce no more than
    // 65535.
    if (s.size() > UINT16_MAX)
        throw Base::ArgumentError("string too long");
    w.U16(uint16_t(s.size()));
    w.Bytes(s);
}

std::optional<std::string> VoiceMessages::Str(ArchiveReader& r, int32_t max)
{
    if (r.Remaining() < int32_t(sizeof(uint16_t)))
        return std::nullopt;
    const int32_t count = r.U16();
    // The reader has already moved past the count when this gives up.
    if (count > max || count > r.Remaining())
        return std::nullopt;
    std::string text = r.Bytes(count);
    if (Base::ValidUtf8(text) != text)
        return std::nullopt;
    return text;
}

}
