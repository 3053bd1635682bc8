#include "Protocol/Nfx/NfxPackWriter.h"
#include "Protocol/Nfx/NfxReader.h"

#include "Base/Errors.h"
#include "Protocol/ProtocolException.h"
#include "TestData/ByteWriter.h"
#include "TestData/Hex.h"

#include <gtest/gtest.h>

using namespace Zelk::Protocol;
using namespace Zelk::Protocol::Nfx;
using TestData::ByteWriter;
using TestData::Hex;
using TestData::Sizes;
using Zelk::Base::ArgumentOutOfRange;

namespace {

/// A login command with two bytes of data, as it stands on the wire: the halves of the body have changed places.
const std::string LoginPack = Hex("00 00  20 00  01 00"
                                  "| 00 00 00  C9 00  01 00  02 00  03 00  41 42"
                                  "| 18 00  01 00  18 00  00*4  00 00  00");

/// A PACK around a body that is written in the clear.
std::string PackOf(uint16_t count, std::string body)
{
    ByteWriter pack;
    pack.U16(0).U16(uint16_t(6 + body.size())).U16(count);
    NfxCipher::EncodeSwap(body, 1);
    return pack.Raw(body).Bytes;
}

std::string MPackBytes(uint16_t prefix, uint16_t packSize, size_t data)
{
    return ByteWriter().U16(prefix).U16(0).U16(packSize).Raw(std::string(18 + data, '\0')).Bytes;
}

std::string Refusal(std::string_view bytes)
{
    NfxReader reader;
    try {
        reader.Append(bytes);
    } catch (const ProtocolException& e) {
        EXPECT_FALSE(reader.TryRead()) << "nothing of a bad PACK gets through";
        return e.what();
    }
    return "accepted";
}

}

TEST(NfxCipher, SwapExchangesTheHalves)
{
    const struct {
        const char* clear;
        int32_t depth;
        const char* scrambled;
    } cases[] = {
        {"01 02 03 04 05", 1, "04 05 01 02 03"},
        {"01 02 03 04 05 06 07", 2, "07 05 06 03 04 01 02"},
        {"01 02", 1, "01 02"},
        {"", 1, ""},
    };
    for (const auto& c : cases) {
        std::string bytes = Hex(c.clear);
        NfxCipher::EncodeSwap(bytes, c.depth);
        EXPECT_EQ(bytes, Hex(c.scrambled)) << c.clear;
        NfxCipher::DecodeSwap(bytes, c.depth);
        EXPECT_EQ(bytes, Hex(c.clear));
    }
}

TEST(NfxCipher, AddXorShiftsAndInvertsEveryByte)
{
    const struct {
        int32_t key, modulus;
        const char* scrambled;
    } cases[] = {
        {0, 256, "EF 00 FF"},
        {256 + 3, 256, "EC FD FC"},
        {-3, 256, "EC FD FC"},
        {259, 100, "B4 C5 C4"},
    };
    for (const auto& c : cases) {
        std::string bytes = Hex("10 FF 00");
        NfxCipher::EncodeAddXor(bytes, c.key, c.modulus);
        EXPECT_EQ(bytes, Hex(c.scrambled)) << c.key;
    }
}

TEST(NfxCipher, UnscramblingGivesBackEveryLength)
{
    for (size_t length = 0; length <= 1100; length++) {
        std::string clear(length, '\0');
        for (size_t i = 0; i < length; i++)
            clear[i] = char(i * 7 + i / 256);
        for (const NfxScrambling& how :
             {NfxScrambling(NfxEncodeType::AddXor), NfxScrambling(NfxEncodeType::Swap), NfxScrambling(NfxEncodeType::Swap, 4)}) {
            std::string bytes = clear;
            NfxCipher::Encode(bytes, -77, how);
            NfxCipher::Decode(bytes, -77, how);
            ASSERT_EQ(bytes, clear) << length;
        }
    }
    std::string bytes = "abc";
    EXPECT_THROW(NfxCipher::Encode(bytes, 0, NfxEncodeType(2)), ArgumentOutOfRange);
    EXPECT_THROW(NfxCipher::Decode(bytes, 0, NfxEncodeType(2)), ArgumentOutOfRange);
    EXPECT_EQ(bytes, "abc");
}

TEST(NfxPack, ACommandOnTheWire)
{
    NfxPackWriter writer;
    ASSERT_TRUE(writer.SendCommand(NetMiddleCommand::NMC_LOGIN, 1, 2, 3, "AB"));
    EXPECT_EQ(writer.Flush(), LoginPack);
    EXPECT_EQ(writer.Flush(), "");

    NfxReader reader;
    reader.Append(LoginPack);
    const auto mpack = reader.TryRead();
    ASSERT_TRUE(mpack);
    EXPECT_EQ(mpack->Header.Type, MPackType::MPT_COMMAND);
    EXPECT_EQ(mpack->Command(), NetMiddleCommand::NMC_LOGIN);
    EXPECT_EQ(mpack->Header.GetPara(3), 3);
    EXPECT_THROW(mpack->Header.GetPara(4), ArgumentOutOfRange);
    EXPECT_EQ(mpack->Data, "AB");
    EXPECT_FALSE(reader.TryRead());
}

TEST(NfxPack, TheOtherScramblingHasAKeyForEachPack)
{
    const std::string pack =
        NfxPack::Encode({MPack::CreateCommand(NetMiddleCommand::NMC_LOGIN, 1, 2, 3, "AB")}, NfxEncodeType::AddXor);
    EXPECT_EQ(pack, Hex("00 00  20 00  01 00"    // 32 - 1 is added to each byte
                        "| C8 E0  DF E0  C8 E0  E0*4  E0 E0  E0*4  17 E0  DF E0  DE E0  DD E0  9F 9E"));
}

TEST(NfxReader, PacksArriveInAnyPieces)
{
    NfxReader reader;
    for (size_t i = 0; i + 1 < LoginPack.size(); i++) {
        reader.Append(LoginPack.substr(i, 1));
        ASSERT_FALSE(reader.TryRead()) << i;
    }
    EXPECT_EQ(reader.Buffered(), 31u);
    reader.Append(LoginPack.substr(31) + LoginPack + LoginPack.substr(0, 5));
    EXPECT_TRUE(reader.TryRead());
    EXPECT_TRUE(reader.TryRead());
    EXPECT_FALSE(reader.TryRead());
    EXPECT_EQ(reader.PacksReceived, 2);
    EXPECT_EQ(reader.Buffered(), 5u);
}

TEST(NfxReader, GarbageIsRefusedWithItsReason)
{
    const struct {
        std::string bytes;
        const char* reason;
    } cases[] = {
        {Hex("01 00 20 00 01 00"), "PACK type 1 != 0"},
        {Hex("00 00 58 02 01 00"), "PACK size 600 > 518"},    // before the rest arrives
        {Hex("00 00 05 00 00 00"), "PACK size 5 < 6"},
        {Hex("00 00 06 00 00 00"), "accepted"},
        {PackOf(1, ""), "MPACK length prefix past end of PACK"},
        {PackOf(1, MPackBytes(22, 22, 0).substr(0, 23)), "MPACK len 22 exceeds PACK remainder 21"},
        {PackOf(1, MPackBytes(511, 511, 488)), "MPACK len 511 exceeds PACK remainder 510"},
        {PackOf(1, MPackBytes(21, 21, 0)), "MPACK len 21 < 22"},
        {PackOf(1, MPackBytes(22, 23, 0)), "MPACK len 22 != m_nPackSize 23"},
        {PackOf(1, MPackBytes(22, 22, 0) + "x"), "1 trailing bytes in PACK"},
        {PackOf(2, MPackBytes(22, 22, 0)), "MPACK length prefix past end of PACK"},
        {PackOf(1, MPackBytes(22, 22, 0)), "accepted"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Refusal(c.bytes), c.reason);
}

TEST(NfxReader, AStreamMayEndBetweenPacksOnly)
{
    std::string bytes = LoginPack + LoginPack;
    const ByteSource stream = [&](char* into, size_t most) {
        const size_t count = std::min({bytes.size(), most, size_t(20)});
        bytes.copy(into, count);
        bytes.erase(0, count);
        return count;
    };
    NfxReader reader;
    EXPECT_TRUE(reader.Read(stream));
    EXPECT_TRUE(reader.Read(stream));
    EXPECT_FALSE(reader.Read(stream));
    bytes = LoginPack.substr(0, 31);
    EXPECT_THROW(reader.Read(stream), Zelk::Base::EndOfData);
}

TEST(NfxPackWriter, PacksCloseBeforeTheyOverflow)
{
    const struct {
        std::vector<size_t> data, packs;
    } cases[] = {
        {{200, 200, 200}, {454, 230}},
        {{488}, {518}},
        {{232, 231}, {517}},
        {{232, 232}, {262, 262}},    // one alone may fill the PACK, several stay a byte below
    };
    NfxPackWriter writer;
    for (const auto& c : cases) {
        for (const size_t size : c.data)
            EXPECT_TRUE(writer.Push({{}, std::string(size, 'x')}));
        EXPECT_EQ(Sizes(writer.FlushPacks()), c.packs);
    }
    EXPECT_FALSE(writer.Push({{}, std::string(489, 'x')}));
    EXPECT_FALSE(writer.HasPending());
}

TEST(NfxPackWriter, OnlyCommandsAreNumbered)
{
    NfxPackWriter writer;
    writer.SendCommand(1, 0, 0, 0);
    writer.ResetIds();
    writer.SendCommand(1, 0, 0, 0);
    EXPECT_FALSE(writer.SendCommand(1, 0, 0, 0, std::string(489, 'x')));
    writer.Push(MPack::Create(MPackType::MPT_DATA, 0xFFFF, 0, 0, 0, "data"));
    writer.SendCommand(1, 0, 0, 0);

    NfxReader reader;
    reader.Append(writer.Flush());
    std::vector<uint32_t> ids;
    while (const auto mpack = reader.TryRead())
        ids.push_back(mpack->Header.Id);
    EXPECT_EQ(ids, (std::vector<uint32_t>{0, 0, 0, 1}));
}
