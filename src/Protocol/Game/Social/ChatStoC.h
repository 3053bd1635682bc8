#pragma once

#include "Protocol/Game/Core/SPackMessage.h"
#include "Protocol/Game/Social/ChatAttachment.h"
#include "Protocol/Game/Social/ChatChannel.h"

namespace Zelk::Protocol::Game {

/// What a player hears. With an error it is no more than that: the channel refused what was said.
struct ChatStoC : ArchiveRecord<ChatStoC> {
    ChatChannel Channel = ChatChannel(0);
    uint16_t Error = 0;
    std::string Text = {};
    uint32_t SpeakerCrid = 0;
    uint32_t SpeakerGlobalId = 0;
    std::string SpeakerName = {};
    uint32_t ListenerGlobalId = 0xFFFFFFFF;
    std::string ListenerName = {};
    uint32_t Portrait = 0xFFFFFFFF;    // in the private channel
    uint32_t Color = 0;
    int32_t RoomId = -1;
    uint8_t Reputation = 0;
    std::string GateName = {};
    uint16_t Country = 0;
    uint8_t GateIndex = 0;
    uint8_t Level = 0;
    uint8_t Profession = 0;
    uint8_t NoticeType = 255;
    uint32_t TitleId = 0xFFFFFFFF;
    std::string ZoneName = {};
    std::vector<ChatAttachment> Attachments = {};
    int64_t Time = 0;    // when it was said, in the offline channel
    void Fields(ArchiveFields& f);

    static ChatStoC Parse(std::string_view bytes);    // throws ProtocolException, for spare bytes too
    std::string ToArray() const;
    SPackMessage ToSPack(ChatShowPos position) const;
};

}
