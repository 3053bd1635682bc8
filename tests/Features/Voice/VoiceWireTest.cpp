/*
 * Checks voice messages of the game protocol and Mumble frames against bytes written out by hand,
 * so that a reader and a writer with the same mistake can't agree with each other. Game messages
 * put a 16-bit little-endian length before each text. Mumble frames start with a big-endian 16-bit
 * type and 32-bit length, and the reader collects bytes until a frame is whole.
 */
#include "Engine/Voice/MumbleWire.h"
#include "Protocol/Game/Social/VoiceMessages.h"
#include "TestData/Hex.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Protocol::Game;
using TestData::Hex;
namespace Mumble = Engine::Mumble;

TEST(VoiceMessages, AConfigurationAndATokenByHand)
{
    // 01 00 73 is a length of 1 and "s"; the last four bytes, 58 02 00 00, are 0x258, or 600
    // seconds.
    const std::string head = Hex("01 00 73 | 01 00 64 | 01 00 69 | 02 00 75 35 | 01 00 55 | 58 02 00 00");
    const std::string whole = head + Hex("01 | 01 | 02 00 67 37 | 01 00 47 | 07 00 00 00 | 09 00*7");
    const VoiceConfigInfo config = VoiceMessages::ParseConfig({14900, 0, 3, 0, whole}).value();
    EXPECT_EQ(config.Server + config.Domain + config.Issuer + config.UserName + config.UserUri, "sdiu5U");
    EXPECT_EQ(config.TokenLifetimeSeconds, 600u);
    EXPECT_EQ(config.GuildChannel.value().Name + config.GuildChannel->Uri, "g7G");
    EXPECT_EQ(config.GuildChannel->TargetId, 7u);
    EXPECT_EQ(config.MutedUntil, 9);
    EXPECT_EQ(VoiceMessages::Config(3, config).Data, whole);
    EXPECT_FALSE(VoiceMessages::ParseConfig({14900, 0, 3, 0, head + Hex("02 | 00*8")})->GuildChannel);
    EXPECT_FALSE(VoiceMessages::ParseConfig({14900, 1, 3, 0, whole}));
    EXPECT_THROW(VoiceMessages::ParseConfig({14900, 0, 3, 0, head}), ArchiveUnderflowException);

    const VoiceTokenInfo token =
        VoiceMessages::ParseToken({14901, 0, 4, 0, Hex("01 00 74 | 05 00*7 | 01 00 61 | 01 00 66 | 01 00 63")}).value();
    EXPECT_EQ(token.Token + token.Action + token.FromUserUri + token.ChannelUri, "tafc");
    // The negative number has to become zero and not wrap to a huge unsigned one.
    EXPECT_EQ(VoiceMessages::TokenError(1, 6, "", -5).Data, Hex("00*4"));
    EXPECT_EQ(VoiceMessages::TokenRequestPayload({"a", "c", "f", ""}), Hex("01 00 61 | 01 00 63 | 01 00 66 | 00 00"));
    EXPECT_TRUE(VoiceMessages::ParseTokenRequest(""));
    // 01 02 is a length of 0x0201, or 513, and all 513 bytes are there, so the text is refused for
    // its length and not for missing data.
    EXPECT_FALSE(VoiceMessages::ParseTokenRequest(Hex("01 02") + std::string(513, 'a')));
}

TEST(MumbleWire, FramesByHand)
{
    // 300 is split into groups of seven bits, the lowest first: 0x2C with the continuation bit
    // gives AC, then 02.
    EXPECT_EQ(Mumble::Move(3, 300), Hex("00 09 | 00 00 00 05 | 08 03 | 28 AC 02"));
    // Voice packets use Mumble's own number format: 80 C8 is 200 in two bytes. A0 02 is 0x2002,
    // the size 2 plus the bit 0x2000 that marks the end of the speech.
    EXPECT_EQ(Mumble::Speech(200, "ab", true), Hex("00 01 | 00 00 00 07 | 80 | 80 C8 | A0 02 | 61 62"));

    Mumble::Reader reader;
    const std::string bytes =
        Hex("00 09 | 00 00 00 0A | 08 07 | 10 01 | 1A 02 76 75 | 28 02 | 00 01 | 00 00 00 08 | 80 | C1 00 00 | 05 | 02 | 61 62");
    std::vector<Mumble::Message> messages;
    // Fed byte by byte, the reader must return nothing until the last byte of a frame and must
    // keep what it has so far.
    for (const char byte : bytes) {
        reader.Add({&byte, 1});
        if (const auto message = reader.Next())
            messages.push_back(*message);
    }
    ASSERT_EQ(messages.size(), 2u);
    EXPECT_TRUE(messages[0].Session == 7u && messages[0].Name == "vu" && messages[0].Channel == 2u);
    EXPECT_TRUE(messages[1].Session == 0x10000u && messages[1].Opus == "ab");

    // A voice packet that claims 5 bytes of sound it lacks, a text field longer than its message,
    // and a frame length that is refused from the head alone, before any body arrives.
    for (const char* bad : {"00 01 | 00 00 00 04 | 80 01 01 05", "00 09 | 00 00 00 02 | 1A 05", "00 03 | 7F 00 00 00"}) {
        Mumble::Reader refusing;
        refusing.Add(Hex(bad));
        EXPECT_THROW(refusing.Next(), Base::ProtocolError) << bad;
    }
}
