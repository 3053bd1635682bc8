/*
 * Lays out letters and lists of letters, reads them back and packs them for the client. The
 * packets share one message id, and Para1 names the operation. A long list is spread over several
 * packets, each built by the same ToSPack that refuses an empty list.
 */
#include "Protocol/Game/Social/MailMessages.h"

#include "Base/Format.h"
#include "Protocol/Game/Core/ShortName.h"

namespace Zelk::Protocol::Game {

using FmiCmd::FMI_STOC_MAIL_MSG;

namespace {

// Bounds the texts in lists and opened letters; a newly sent letter has its own, tighter limits.
constexpr int32_t AnyLength = 255;

template <typename Record>
Record Whole(std::string_view data, std::string_view where)
{
    ArchiveReader r(data);
    Record record = Record::Read(r);
    // Bytes left behind the record mean that sender and reader disagree on the layout, so the
    // record is not handed out.
    if (r.Remaining() != 0)
        throw ProtocolException(Base::Format("posta {0} artık {1} bayt", where, r.Remaining()));
    return record;
}

}

void NewMailUnit::Fields(ArchiveFields& f)
{
    f(Version, Type, ToId);
    ShortName::Field(f, Subject, MaxSubject, "konu");
    ShortName::Field(f, Content, MaxContent, "içerik");
    ShortName::Field(f, ToName, MaxName, "alıcı adı");
}

NewMailUnit NewMailUnit::Parse(std::string_view data) { return Whole<NewMailUnit>(data, "gönderiminde"); }

void MailListItem::Fields(ArchiveFields& f)
{
    f(Id, State, Type, SenderId, SendTime, UntilTime);
    ShortName::Field(f, SenderName, AnyLength, "gönderen");
    ShortName::Field(f, Subject, AnyLength, "konu");
}

void MailList::Fields(ArchiveFields& f)
{
    f.Constant(uint8_t(0));
    f(OwnerId, LastSendTime);
    f.List<uint16_t>(Items);
}

MailList MailList::Parse(std::string_view data) { return Whole<MailList>(data, "listesinde"); }

SPackMessage MailList::ToSPack() const
{
    // An empty list may crash the client, so it never becomes a packet.
    if (Items.empty())
        throw Base::InvalidState("boş posta listesi istemciyi çökertebilir");
    return {FMI_STOC_MAIL_MSG, MailOp::List, NoPara, NoPara, ToArray()};
}

std::vector<SPackMessage> MailList::Packets(uint32_t ownerId, const std::vector<MailListItem>& letters, size_t perPacket)
{
    // With 0 the size test below could never be met, and all letters would land in one packet.
    if (perPacket < 1)
        throw Base::ArgumentError("paket başına en az bir posta gerekir");
    std::vector<SPackMessage> packets;
    MailList packet{.OwnerId = ownerId};
    for (const MailListItem& letter : letters) {
        packet.Items.push_back(letter);
        // The time of the packet's last letter, not the latest one, so it depends on the order of
        // the letters given.
        packet.LastSendTime = letter.SendTime;
        // Five letters at two per packet give packets of 2, 2 and 1. The last letter is recognised
        // by its address, which works only while the loop variable is a reference.
        if (packet.Items.size() == perPacket || &letter == &letters.back()) {
            packets.push_back(packet.ToSPack());
            // Only the letters go; the owner's id stays for the next packet.
            packet.Items.clear();
        }
    }
    return packets;
}

void MailSingle::Fields(ArchiveFields& f)
{
    f(Id);
    ShortName::Field(f, Content, AnyLength, "içerik");
}

MailSingle MailSingle::Parse(std::string_view data) { return Whole<MailSingle>(data, "içeriğinde"); }
SPackMessage MailSingle::ToSPack() const { return {FMI_STOC_MAIL_MSG, MailOp::Open, NoPara, NoPara, ToArray()}; }

namespace MailMessages {

// The 1 in Para2 marks the failure; an opened letter has NoPara there.
SPackMessage OpenFailed() { return {FMI_STOC_MAIL_MSG, MailOp::Open, 1, NoPara}; }
SPackMessage SendResult(uint16_t code) { return {FMI_STOC_MAIL_MSG, MailOp::Send, code, NoPara}; }
SPackMessage NewMail(uint32_t senderId)
{
    return {FMI_STOC_MAIL_MSG, MailOp::Arrived, MailId::Hi(senderId), MailId::Lo(senderId)};
}
std::string ReceiveRequest(int64_t lastSendTime) { return ArchiveExtensions::Pack(lastSendTime); }

}

}
