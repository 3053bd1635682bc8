/*
 * Converts one chat line between ChatStoC and its wire form, with Fields as the single layout for
 * both ways. Parse adds the check for leftover bytes and ToArray the limits on what may be sent;
 * ToSPack wraps the result of ToArray in a message.
 */
#include "Protocol/Game/Social/ChatStoC.h"

#include "Base/Format.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/Social/ChatCtoS.h"
#include "Protocol/ProtocolException.h"

namespace Zelk::Protocol::Game {

void ChatStoC::Fields(ArchiveFields& f)
{
    f(Channel, Error);
    if (Error != 0)
        return;
    // When writing, the lengths come from the texts. When reading, the next call overwrites them,
    // and they then decide which blocks follow.
    uint16_t textLength = ChatCtoS::Len(Text), speakerLength = ChatCtoS::Len(SpeakerName),
             listenerLength = ChatCtoS::Len(ListenerName);
    f(textLength, speakerLength, listenerLength);
    if (Channel == ChatChannel::Private)
        f(Portrait);
    if (Channel == ChatChannel::Offline)
        f(Time);
    // Without a speaker name the ids are not sent either, so a reader keeps their defaults.
    if (speakerLength != 0) {
        f(SpeakerCrid, SpeakerGlobalId);
        ChatFields::Text(f, SpeakerName, speakerLength);
    }
    if (listenerLength != 0) {
        f(ListenerGlobalId);
        ChatFields::Text(f, ListenerName, listenerLength);
    }
    ChatFields::Text(f, Text, textLength);
    ChatFields::Attachments(f, Attachments, SIZE_MAX, SIZE_MAX);
    f(Color, RoomId, Reputation);
    if (Channel == ChatChannel::Super)
        f.Constant(NoticeType);    // stands again further on
    ChatFields::CountedText(f, GateName);
    f(Country, GateIndex, Level, Profession, NoticeType, TitleId);
    ChatFields::CountedText(f, ZoneName);
}

ChatStoC ChatStoC::Parse(std::string_view bytes)
{
    ArchiveReader reader(bytes);
    ChatStoC chat;
    chat.Read(reader);
    // A refusal may carry extra bytes, since Fields stops after Error.
    if (chat.Error == 0 && reader.Remaining() > 0)
        throw ProtocolException(Base::Format("13311 artık {0} bayt", reader.Remaining()));
    return chat;
}

std::string ChatStoC::ToArray() const
{
    // Both checks are skipped for a refusal, which writes neither text nor attachments.
    if (Error == 0 && Channel == ChatChannel::Npc)
        throw Base::NotSupported("NPC sohbet kanalı K2 dışında");
    if (Error == 0 && Attachments.size() > ChatCtoS::MaxAttachments)
        throw ProtocolException(Base::Format("ek paket {0} > {1}", Attachments.size(), ChatCtoS::MaxAttachments));
    return ArchiveExtensions::ToBytes(*this);
}

SPackMessage ChatStoC::ToSPack(ChatShowPos position) const
{
    return {FmiCmd::FMI_STOC_CHAT, NoPara, NoPara, uint16_t(position), ToArray()};
}

}
