/*
 * Writes and reads a player's chat message, using the same Fields for both directions. Lengths of
 * wide text are worked out by Len, and PutWsz and Wsz write and read the text itself by the same
 * rule. The ChatFields helpers pick the direction and add counted text and attachments. Data that
 * breaks the checked limits or the text format ends in a ProtocolException.
 */
#include "Protocol/Game/Social/ChatCtoS.h"

#include "Base/Format.h"
#include "Base/Text.h"
#include "Protocol/ProtocolException.h"

namespace Zelk::Protocol::Game {

void ChatCtoS::Fields(ArchiveFields& f)
{
    uint16_t textLength = Len(Text), nameLength = Len(ListenerName);
    f(Channel, textLength, nameLength);
    // Checked before the texts are read. The limits include the closing zero, so 320 bytes are 159
    // UTF-16 units and 40 are 19.
    if (f.Reading() && (textLength > MaxChatBytes || nameLength > MaxNameBytes))
        throw ProtocolException(Base::Format("sohbet boyu {0}/{1} sınırı aşıyor", textLength, nameLength));
    f(ListenerGlobalId);
    // Present for this channel only, so Channel has to be read before it.
    if (Channel == ChatChannel::Offline)
        f(ListenerUserId);
    // The name comes before the text, although its length comes second.
    ChatFields::Text(f, ListenerName, nameLength);
    ChatFields::Text(f, Text, textLength);
    ChatFields::Attachments(f, Attachments, MaxAttachments, MaxAttachmentBytes);
    f(Color, RoomId, Reputation);
    if (Channel == ChatChannel::Super)
        f(NoticeType);
    ChatFields::CountedText(f, GateName);
    f(Country, GateIndex, TitleId);
    ChatFields::CountedText(f, ZoneName);
}

uint16_t ChatCtoS::Len(std::string_view text)
{
    // "abc" gives 2 * 3 + 2 = 8; empty text gives 0 and then has no closing zero either.
    const size_t length = text.empty() ? 0 : 2 * Base::Utf16Length(text) + 2;
    if (length > UINT16_MAX)
        throw Base::ArgumentError("chat text too long");
    return uint16_t(length);
}

void ChatCtoS::PutWsz(ArchiveWriter& writer, std::string_view text)
{
    if (text.empty())
        return;
    writer.Utf16(text);
    writer.U16(0);
}

std::string ChatCtoS::Wsz(ArchiveReader& reader, uint16_t byteLen)
{
    if (byteLen == 0)
        return {};
    // An odd length would leave a byte unread and shift everything after it.
    if (byteLen % 2 != 0)
        throw ProtocolException(Base::Format("UTF-16 boyu tek: {0}", byteLen));
    // The closing zero is counted in the length but not part of the text: 8 bytes are 3 units and
    // the zero.
    std::string text = reader.Utf16(byteLen / 2 - 1);
    if (reader.U16() != 0)
        throw ProtocolException("UTF-16 metin NUL ile bitmiyor");
    return text;
}

void ChatFields::Text(ArchiveFields& f, std::string& text, uint16_t length)
{
    if (f.Reading())
        text = ChatCtoS::Wsz(f.Reader(), length);
    else
        ChatCtoS::PutWsz(f.Writer(), text);
}

void ChatFields::CountedText(ArchiveFields& f, std::string& text)
{
    // When reading, this value is replaced by the length from the data.
    uint16_t length = ChatCtoS::Len(text);
    f(length);
    Text(f, text, length);
}

void ChatFields::Attachments(ArchiveFields& f, std::vector<ChatAttachment>& attachments, size_t most, size_t mostBytes)
{
    uint16_t count = uint16_t(attachments.size());
    f(count);
    if (f.Reading()) {
        // Refused before any attachment is added.
        if (count > most)
            throw ProtocolException(Base::Format("ek paket {0} > {1}", count, most));
        attachments.clear();
    }
    for (uint16_t i = 0; i < count; i++) {
        ChatAttachment& attachment = f.Reading() ? attachments.emplace_back() : attachments[i];
        uint16_t length = uint16_t(attachment.Data.size());
        f(length, attachment.Type);
        // The length is tested before the bytes are taken.
        if (f.Reading() && length > mostBytes)
            throw ProtocolException(Base::Format("ek paket boyu {0}", length));
        f.Raw(attachment.Data, length);
    }
}

}
