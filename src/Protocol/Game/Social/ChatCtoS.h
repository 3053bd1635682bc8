#pragma once

#include "Protocol/Game/Social/ChatAttachment.h"
#include "Protocol/Game/Social/ChatChannel.h"

namespace Zelk::Protocol::Game {

/// What a player says. Reading throws ProtocolException beyond the limits; writing leaves them to the sender.
struct ChatCtoS : ArchiveRecord<ChatCtoS> {
    static constexpr size_t MaxChatBytes = 320, MaxNameBytes = 40, MaxAttachments = 16, MaxAttachmentBytes = 512;

    ChatChannel Channel = ChatChannel(0);
    uint32_t ListenerGlobalId = 0xFFFFFFFF;
    uint32_t ListenerUserId = 0;    // for the offline channel
    std::string ListenerName = {};
    std::string Text = {};
    std::vector<ChatAttachment> Attachments = {};
    uint32_t Color = 0;
    int32_t RoomId = -1;
    uint8_t Reputation = 0;
    uint8_t NoticeType = 255;    // for the super channel
    std::string GateName = {};
    uint16_t Country = 0;
    uint8_t GateIndex = 0;
    uint32_t TitleId = 0xFFFFFFFF;
    std::string ZoneName = {};
    void Fields(ArchiveFields& f);

    static ChatCtoS Parse(std::string_view bytes) { return ArchiveExtensions::FromBytes<ChatCtoS>(bytes); }
    std::string ToArray() const { return ArchiveExtensions::ToBytes(*this); }

    // Wide text: its length in bytes with the closing zero, 0 for none, stands somewhere before it.
    static uint16_t Len(std::string_view text);
    static void PutWsz(ArchiveWriter& writer, std::string_view text);
    static std::string Wsz(ArchiveReader& reader, uint16_t byteLen);
};

/// The parts that both directions share.
namespace ChatFields {

void Text(ArchiveFields& f, std::string& text, uint16_t length);
void CountedText(ArchiveFields& f, std::string& text);
void Attachments(ArchiveFields& f, std::vector<ChatAttachment>& attachments, size_t most, size_t mostBytes);

}

}
