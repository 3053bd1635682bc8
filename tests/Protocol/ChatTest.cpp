/*
 * Fixes the wire form of chat in both directions, together with item links and room texts. A table
 * row gives a message and its bytes; the message is written and compared, then the bytes are
 * parsed and written again, which must reproduce them. Which parts are present depends on the
 * channel and on the texts that are filled in, so the rows cover different combinations. Bad
 * lengths have to be refused with an exact reason.
 */
#include "Protocol/Game/Social/ChatCtoS.h"
#include "Protocol/Game/Social/ChatMessages.h"
#include "Protocol/Game/Social/ChatStoC.h"
#include "Protocol/Game/Social/RoomText.h"

#include "Protocol/ProtocolException.h"
#include "TestData/ErrorOf.h"
#include "TestData/Hex.h"

#include <gtest/gtest.h>

using namespace Zelk::Protocol;
using namespace Zelk::Protocol::Game;
using TestData::Hex;
using TestData::MessageOf;

// Text lengths count bytes and include the NUL: hi takes 06 00, while an empty text takes 00 00
// and no bytes. In these rows the listener's user id and name appear only for the friend who is
// away, and the notice type only in the super shout. An attachment puts its size before its type:
// 03 00, then 64 00 00 00, then xyz.
TEST(Chat, WhatAPlayerSaysOnTheWire)
{
    const struct {
        const char* what;
        ChatCtoS chat;
        const char* bytes;
    } cases[] = {
        {"near",
         {.Channel = ChatChannel::Near, .Text = "hi"},
         "01 00 | 06 00 | 00 00 | FF FF FF FF | 68 00 69 00 00 00 | 00 00 | 00*4 | FF*4 | 00 | 00 00 | 00 00 | 00 | FF*4 | 00 "
         "00"},
        {"to a friend who is away",
         {.Channel = ChatChannel::Offline, .ListenerGlobalId = 7, .ListenerUserId = 9, .ListenerName = "A", .Text = "b"},
         "06 00 | 04 00 | 04 00 | 07 00 00 00 | 09 00 00 00 | 41 00 00 00 | 62 00 00 00 | 00 00 | 00*4 | FF*4 | 00"
         "| 00 00 | 00 00 | 00 | FF*4 | 00 00"},
        {"a super shout with an item",
         {.Channel = ChatChannel::Super,
          .Attachments = {{ChatAttachmentType::CtosItem, "xyz"}},
          .Color = 1,
          .RoomId = 2,
          .Reputation = 3,
          .NoticeType = 4,
          .GateName = "G",
          .Country = 5,
          .GateIndex = 6,
          .TitleId = 7,
          .ZoneName = "Z"},
         "16 00 | 00 00 | 00 00 | FF*4 | 01 00 | 03 00 64 00 00 00 78 79 7A | 01 00 00 00 | 02 00 00 00 | 03 | 04"
         "| 04 00 47 00 00 00 | 05 00 | 06 | 07 00 00 00 | 04 00 5A 00 00 00"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(c.chat.ToArray(), Hex(c.bytes)) << c.what;
        // Bytes after the message are dropped here, whereas ChatStoC::Parse refuses them.
        EXPECT_EQ(ChatCtoS::Parse(Hex(c.bytes) + "ignored").ToArray(), Hex(c.bytes)) << c.what;
    }
}

// An error ends the message after four bytes, so the refusal's text is not sent. In the other rows
// speaker ids go out only beside a speaker name, and the eight-byte time only for the offline
// channel. The super shout carries its notice type 06 twice, after the reputation and again before
// the last FF*4.
TEST(Chat, WhatAPlayerHearsOnTheWire)
{
    const struct {
        const char* what;
        ChatStoC chat;
        const char* bytes;
    } cases[] = {
        {"a refusal", {.Channel = ChatChannel::World, .Error = 3, .Text = "not sent"}, "03 00 | 03 00"},
        {"near",
         {.Channel = ChatChannel::Near, .Text = "hi", .SpeakerCrid = 1, .SpeakerGlobalId = 2, .SpeakerName = "A", .Level = 8},
         "01 00 | 00 00 | 06 00 | 04 00 | 00 00 | 01 00 00 00 02 00 00 00 41 00 00 00 | 68 00 69 00 00 00 | 00 00 | 00*4 | FF*4"
         "| 00 | 00 00 | 00 00 | 00 | 08 | 00 | FF | FF*4 | 00 00"},
        {"private",
         {.Channel = ChatChannel::Private, .ListenerGlobalId = 3, .ListenerName = "B", .Portrait = 4},
         "05 00 | 00 00 | 00 00 | 00 00 | 04 00 | 04 00 00 00 | 03 00 00 00 42 00 00 00 | 00 00 | 00*4 | FF*4"
         "| 00 | 00 00 | 00 00 | 00 | 00 | 00 | FF | FF*4 | 00 00"},
        {"while away",
         {.Channel = ChatChannel::Offline, .Time = 5},
         "06 00 | 00 00 | 00 00 | 00 00 | 00 00 | 05 00*7 | 00 00 | 00*4 | FF*4 | 00 | 00 00 | 00 00 | 00 | 00 | 00 | FF | FF*4 "
         "| 00 00"},
        {"a super shout",
         {.Channel = ChatChannel::Super, .NoticeType = 6},
         "16 00 | 00 00 | 00 00 | 00 00 | 00 00 | 00 00 | 00*4 | FF*4 | 00 | 06 | 00 00 | 00 00 | 00 | 00 | 00 | 06 | FF*4 | 00 "
         "00"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(c.chat.ToArray(), Hex(c.bytes)) << c.what;
        EXPECT_EQ(ChatStoC::Parse(Hex(c.bytes)).ToArray(), Hex(c.bytes)) << c.what;
    }
    EXPECT_EQ(cases[1].chat.ToSPack(ChatShowPos::Chat).ToString(), "SPACK {13311, 65535, 65535, 2} + 53 B");
    EXPECT_EQ(MessageOf([&] { ChatStoC::Parse(cases[1].chat.ToArray() + "xx"); }), "13311 artık 2 bayt");
    EXPECT_THROW(ChatStoC{.Channel = ChatChannel::Npc}.ToArray(), Zelk::Base::NotSupported);
    EXPECT_EQ(MessageOf([] { ChatStoC{.Attachments = std::vector<ChatAttachment>(17)}.ToArray(); }), "ek paket 17 > 16");
    EXPECT_EQ(ChatMessages::UserVipLevel(3).ToArray(), Hex("0E 00 | F0 33 | 00*6 | 03 00 00 00"));
}

// 0x0142 is 322 and 0x2A is 42. The first two cases end right after the lengths, so the limit must
// be checked before any text is read; otherwise an underflow would be reported instead.
TEST(Chat, HostileLengthsAreRefusedBeforeTheTextIsRead)
{
    // An empty near message up to the attachment count, which the case then supplies.
    const std::string attached = "01 00 | 00 00 | 00 00 | FF*4 | ";
    const struct {
        std::string bytes;
        const char* reason;
    } cases[] = {
        {"01 00 | 42 01 | 00 00", "sohbet boyu 322/0 sınırı aşıyor"},
        {"01 00 | 40 01 | 2A 00", "sohbet boyu 320/42 sınırı aşıyor"},
        {"01 00 | 05 00 | 00 00 | FF*4 | 00*9", "UTF-16 boyu tek: 5"},
        {"01 00 | 04 00 | 00 00 | FF*4 | 41 00 42 00", "UTF-16 metin NUL ile bitmiyor"},
        {attached + "11 00", "ek paket 17 > 16"},
        {attached + "01 00 | 01 02 | 64 00 00 00", "ek paket boyu 513"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(MessageOf([&] { ChatCtoS::Parse(Hex(c.bytes)); }), c.reason);
    // A length within the limits but longer than the data is left to the reader, which throws its
    // underflow.
    EXPECT_THROW(ChatCtoS::Parse(Hex("01 00 | 06 00 | 00 00 | FF*4 | 68 00")), ArchiveUnderflowException);
}

TEST(Chat, AnItemLinkHasOneSize)
{
    // Four 32-bit values and two bytes make 18; the 01 00 00 00 before the levels is a field left
    // at its default. One byte less or more yields no link.
    const ChatItemLink link{.Erid = 1, .ExcelId = 2, .Owner = 3, .SonLevel = 4, .StarLevel = 5};
    const std::string bytes = Hex("01 00 00 00 | 02 00 00 00 | 03 00 00 00 | 01 00 00 00 | 04 | 05");
    EXPECT_EQ(link.ToAttachment().Data, bytes);
    EXPECT_EQ(ChatItemLink::Parse(bytes)->StarLevel, 5);
    EXPECT_FALSE(ChatItemLink::Parse(bytes.substr(1)));
    EXPECT_FALSE(ChatItemLink::Parse(bytes + "x"));
}

TEST(Chat, RoomTextsAreCutToTheirField)
{
    ArchiveWriter writer;
    // A field of 10 holds nine letters and the NUL, so twelve letters are cut to nine and the
    // count byte is 0A. An empty text still has its NUL and counts 1.
    RoomText::Put(writer, "abcdefghijkl", 10);
    RoomText::Put(writer, "", 10);
    EXPECT_EQ(writer.ToArray(), Hex("0A 61 00 62 00 63 00 64 00 65 00 66 00 67 00 68 00 69 00 00 00 | 01 00 00"));
    ArchiveReader reader(writer.WrittenSpan());
    EXPECT_EQ(RoomText::Get(reader, 10), "abcdefghi");
    EXPECT_EQ(RoomText::Get(reader, 10), "");
    ArchiveReader again(writer.WrittenSpan());
    EXPECT_EQ(MessageOf([&] { RoomText::Get(again, 9); }), "oda metni 10 > 9 WCHAR");
}
