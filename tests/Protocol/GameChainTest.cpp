/*
 * Checks the framing of client (HPACK) and server (SPACK) messages against exact bytes, in both
 * directions. Writers collect messages through Add and give them up as blocks on Flush. Server
 * messages too long for one block are cut into pieces, and a reader fed block after block joins
 * them again by key. That reader keeps state between calls: it notes faulty pieces in Errors and
 * goes on, but throws on a broken size.
 */
#include "Protocol/Game/Core/HPackChainWriter.h"
#include "Protocol/Game/Core/SPackChainReader.h"
#include "Protocol/Game/Core/SPackChainWriter.h"

#include "Base/Errors.h"
#include "Protocol/ProtocolException.h"
#include "TestData/ByteWriter.h"
#include "TestData/Hex.h"

#include <gtest/gtest.h>

using namespace Zelk::Protocol;
using namespace Zelk::Protocol::Game;
using TestData::ByteWriter;
using TestData::Hex;
using TestData::Sizes;

namespace {

std::string Unit(uint16_t cmd, uint16_t p1, uint16_t p2, uint16_t p3, std::string_view data = {})
{
    return ByteWriter().U16(uint16_t(10 + data.size())).U16(cmd).U16(p1).U16(p2).U16(p3).Raw(data).Bytes;
}

constexpr uint16_t Split = FmiCmd::FMI_STOC_SPLIT_PACK;
const std::string Head = Hex("10 27 01 00 02 00 03 00 04 00");    // message 10000 {1, 2, 3} with 4 bytes

/// What a reader makes of blocks: the messages, then the errors.
std::string Story(const std::vector<std::string>& blocks)
{
    // One reader serves all the blocks, so a message begun in one can be finished in the next.
    SPackChainReader reader;
    std::string story;
    for (const std::string& block : blocks)
        for (const SPackMessage& message : reader.Feed(block))
            story += message.ToString() + " " + message.Data + "; ";
    for (const std::string& error : reader.Errors)
        story += error + "; ";
    return story;
}

}

TEST(FmiCmd, SplitPieces)
{
    for (const auto& [cmd, split] : {std::pair(19999, false), {20000, true}, {20010, true}, {20011, false}})
        EXPECT_EQ(FmiCmd::IsSplitPackRange(uint16_t(cmd)), split) << cmd;
}

TEST(HPackChain, AClientMessageOnTheWire)
{
    HPackChainWriter writer;
    const HPackMessage message = writer.Add(FmiCmd::FMI_CTOS_ER_CHAT, 1, 0, 0xFFFF, "hello");
    EXPECT_EQ(message.ToString(), "HPACK {4223, 1, 0, 65535, seq 0x0010} + 5 B");
    const std::string bytes = Hex("11 00  7F 10  01 00  00 00  FF FF  10 00  68 65 6C 6C 6F");
    EXPECT_EQ(writer.Flush(), std::vector<std::string>{bytes});
    EXPECT_TRUE(writer.Flush().empty());

    const auto read = HPackChain::Parse(bytes + bytes);
    ASSERT_EQ(read.size(), 2u);
    EXPECT_EQ(read[1].ToArray(), bytes);
}

TEST(HPackChain, RequestsToTheGameAreNumbered)
{
    HPackChainWriter writer;
    // Only numbered commands move the counter, in steps of 0x10 on the wire: 4219 gets 0x20
    // although 18102 came between. In this list those from 4201 to 18098 are numbered and the
    // others get 0.
    const struct {
        int cmd, sequence;
    } cases[] = {
        {4223, 0x10}, {18102, 0}, {4219, 0x20}, {4200, 0}, {18099, 0}, {4201, 0x30}, {18098, 0x40}, {2109, 0},
    };
    for (const auto& c : cases)
        EXPECT_EQ(writer.Add(uint16_t(c.cmd), 0, 0, 0).Sequence, c.sequence) << c.cmd;
    // Four numbers are used up above, so this loop takes the 5th to the 4095th. The wire form
    // turns the 16 bits left by four: 1 gives 0x0010, and 4096, which is 0x1000, gives 0x0001.
    for (int i = 5; i < 4096; i++)
        writer.Sequence.Next(4223);
    EXPECT_EQ(writer.Sequence.Next(4223), 0x0001) << "the 4096th";
    EXPECT_EQ(PacketSequence::Decode(0x0001), 4096);
    for (int i = 4097; i < 65536; i++)
        writer.Sequence.Next(4223);
    // The 65536th number wraps to 0, which looks like an unnumbered message, and the next starts
    // again at 1.
    EXPECT_EQ(writer.Sequence.Next(4223), 0);
    EXPECT_EQ(writer.Sequence.Next(4223), 0x10);
}

TEST(HPackChain, BlocksHoldWholeMessages)
{
    HPackChainWriter writer;
    for (int i = 0; i < 3; i++)
        writer.Add(4223, 0, 0, 0, std::string(200, 'x'));
    // Each message takes 212 bytes; two make 424, and a third would make 636, over the 488 that a
    // block can hold.
    EXPECT_EQ(Sizes(writer.Flush()), (std::vector<size_t>{424, 212}));
    writer.Add(4223, 0, 0, 0, std::string(476, 'x'));
    EXPECT_THROW(writer.Add(4223, 0, 0, 0, std::string(477, 'x')), Zelk::Base::ArgumentError);
    EXPECT_EQ(writer.Sequence.Current(), 4) << "a refused message takes no number";
    EXPECT_EQ(Sizes(writer.Flush()), (std::vector<size_t>{488}));
}

TEST(HPackChain, ABrokenChainIsRefusedWithItsReason)
{
    const std::string empty = HPackMessage{4223}.ToArray();
    // Each chain is wrong in one way: a byte left over, a size of 11 below the header, 489 above a
    // block, and 13 where twelve bytes remain.
    const struct {
        std::string bytes;
        const char* reason;
    } cases[] = {
        {empty + "x", "HPACK chain: 1 trailing byte(s)"},
        {Hex("0B 00 00*10"), "HPACK size 11 outside [12, 488]"},
        {Hex("E9 01 00*500"), "HPACK size 489 outside [12, 488]"},
        {Hex("0D 00 00*10"), "HPACK size 13 exceeds remaining 12"},
    };
    for (const auto& c : cases)
        try {
            HPackChain::Parse(c.bytes);
            ADD_FAILURE() << c.reason;
        } catch (const ProtocolException& e) {
            EXPECT_STREQ(e.what(), c.reason);
        }
}

TEST(SPackChain, AServerMessageOnTheWire)
{
    const std::string bytes = Hex("0E 00  F3 33  01 00  FF FF  00 00  07 00 00 00");
    SPackChainWriter writer;
    writer.Add(FmiCmd::FMI_STOC_PING_TEST_RETURN, 1, 0xFFFF, 0, Hex("07 00 00 00"));
    EXPECT_EQ(writer.Flush(), std::vector<std::string>{bytes});
    // 19999 and 20011 lie just outside the range of pieces, so the reader hands them out as
    // ordinary messages.
    const auto read = SPackChainReader().Feed(bytes + Unit(19999, 0, 0, 0) + Unit(20011, 0, 0, 0));
    ASSERT_EQ(read.size(), 3u);
    EXPECT_EQ(read[0].ToString(), "SPACK {13299, 1, 65535, 0} + 4 B");
    EXPECT_EQ(read[0].ToArray(), bytes);
    EXPECT_EQ(read[2].Cmd, 20011);
}

TEST(SPackChain, LongMessagesTravelInPieces)
{
    // The first piece holds the ten-byte head with the command, parameters and total length. The
    // data follows in pieces of up to 478, since 478 and a header of ten make 488.
    const auto pieces = [](size_t data) {
        std::vector<size_t> sizes;
        for (const SPackMessage& piece : SPackChainWriter::Split({1, 2, 3, 4, std::string(data, 'x')}, 5))
            sizes.push_back(piece.Data.size());
        return sizes;
    };
    EXPECT_EQ(pieces(1000), (std::vector<size_t>{10, 478, 478, 44}));
    EXPECT_EQ(pieces(479), (std::vector<size_t>{10, 478, 1}));
    EXPECT_THROW(pieces(65536), Zelk::Base::ArgumentError);

    // The key goes out low half first, as the second and third parameters of the pieces.
    SPackChainWriter writer(0x00020001);
    std::string data(65535, '\0');
    // The pattern repeats every 251 bytes, which does not divide 478, so a lost or swapped piece
    // would show.
    for (size_t i = 0; i < data.size(); i++)
        data[i] = char(i % 251);
    writer.Add(13364, 1, 2, 3, data);
    writer.Add(13299, 0, 0, 0);
    const std::vector<std::string> blocks = writer.Flush();
    EXPECT_EQ(blocks[0], Hex("14 00  24 4E  00 00  01 00  02 00 | 34 34  01 00  02 00  03 00  FF FF"));

    SPackChainReader reader;
    std::vector<SPackMessage> read;
    for (const std::string& block : blocks)
        for (SPackMessage& message : reader.Feed(block))
            read.push_back(std::move(message));
    ASSERT_EQ(read.size(), 2u);
    EXPECT_EQ(read[0].ToString(), "SPACK {13364, 1, 2, 3} + 65535 B");
    EXPECT_EQ(read[0].Data, data);
}

TEST(SPackChain, WhatTheReaderMakesOfEveryKindOfPiece)
{
    // A piece tells its kind in the first parameter: 0 head, 1 middle, 2 end. The other two are
    // the key.
    const std::string head = Unit(Split, 0, 7, 0, Head), end = Unit(Split, 2, 7, 0, "cd");
    const std::string joined = "SPACK {10000, 1, 2, 3} + 4 B abcd; ";
    // A second head under the same key drops what was collected. A middle piece that would
    // overflow is dropped whole, so ab and cd still join, and an early end leaves the message open
    // for another end. A long head counts by its first ten bytes; a short one opens nothing.
    const struct {
        const char* what;
        std::vector<std::string> blocks;
        std::string story;
    } cases[] = {
        {"nothing", {""}, ""},
        {"over several blocks", {head + Unit(Split, 1, 7, 0, "a"), Unit(Split, 1, 7, 0, "b") + end}, joined},
        {"under two keys at once",
         {head + Unit(20000, 0, 7, 1, Head) + Unit(Split, 1, 7, 0, "ab") + Unit(20010, 1, 7, 1, "xy") + end
          + Unit(Split, 2, 7, 1, "z!")},
         joined + "SPACK {10000, 1, 2, 3} + 4 B xyz!; "},
        {"started again", {head + Unit(Split, 1, 7, 0, "xyz") + head + Unit(Split, 2, 7, 0, "abcd")}, joined},
        {"without a head", {end}, "split fragment without head; "},
        {"after its end", {head + Unit(Split, 2, 7, 0, "abcd") + end}, joined + "split fragment without head; "},
        {"too long",
         {head + Unit(Split, 1, 7, 0, "ab") + Unit(Split, 1, 7, 0, "xyz") + end},
         joined + "split fragment overflows (2+3 > 4); "},
        {"ended early, then completed", {head + Unit(Split, 2, 7, 0, "ab") + end}, joined + "split end with 2/4 bytes; "},
        {"an empty message", {Unit(Split, 0, 7, 0, Hex("10 27 00*8")) + Unit(Split, 2, 7, 0)}, "SPACK {10000, 0, 0, 0} + 0 B ; "},
        {"a long head",
         {Unit(Split, 0, 7, 0, Head + "xx") + Unit(Split, 2, 7, 0, "abcd")},
         joined + "split head data 12 != 10; "},
        {"a short head",
         {Unit(Split, 0, 7, 0, Head.substr(0, 8)) + end},
         "split head data 8 != 10; split fragment without head; "},
        {"an unknown kind", {Unit(Split, 3, 7, 0)}, "split pack para1=3 unknown; "},
        {"spare bytes", {Unit(5, 0, 0, 0) + "abc"}, "SPACK {5, 0, 0, 0} + 0 B ; 3 trailing byte(s) after SPACK chain; "},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Story(c.blocks), c.story) << c.what;
}

TEST(SPackChain, OldOnesThatNeverEndKeepNoNewOneAway)
{
    constexpr uint16_t many = 300;
    // 301 messages are begun and none ended, then the last is finished. The check looks only at
    // the start of the story, so errors may follow.
    std::string blocks;
    for (uint16_t key = 0; key <= many; key++)
        blocks += Unit(Split, 0, key, 0, Head);
    EXPECT_TRUE(Story({blocks + Unit(Split, 2, many, 0, "abcd")}).starts_with("SPACK {10000, 1, 2, 3} + 4 B abcd; "));
}

TEST(SPackChain, ABrokenSizeEndsTheChain)
{
    const std::string good = Unit(5, 0, 0, 0);
    // The good unit takes bytes 0 to 9, so the bad one is at 10. Size 9 is less than a header, and
    // 11 is one more than the ten bytes left.
    for (const auto& [bytes, reason] : {std::pair(Hex("09 00 00*8"), "SPACK size 9 invalid at offset 10 (block 20)"),
                                        std::pair(Hex("0B 00 00*8"), "SPACK size 11 invalid at offset 10 (block 20)")})
        try {
            SPackChainReader().Feed(good + bytes);
            ADD_FAILURE() << reason;
        } catch (const ProtocolException& e) {
            EXPECT_STREQ(e.what(), reason);
        }
}
