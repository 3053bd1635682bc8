/*
 * Pins down how typed values become packed bytes and come back. ArchiveWriter and ArchiveReader
 * are checked first on single values, then through Pair, whose Fields method serves both saving
 * and loading. Expected bytes are written in hex, where 00*10 stands for ten zero bytes. A read
 * past the end has to throw with an exact message and leave the position alone.
 */
#include "Protocol/Game/Core/ArchiveFields.h"

#include "TestData/Hex.h"

#include <gtest/gtest.h>

using namespace Zelk::Protocol::Game;
using TestData::Hex;
using Zelk::Base::ArgumentError;
using Zelk::Base::ArgumentOutOfRange;

namespace {

// Returns the exception text so that its wording can be compared; if nothing is thrown, the word
// read comes back and fails that comparison.
std::string Underflow(const std::function<void()>& read)
{
    try {
        read();
    } catch (const ArchiveUnderflowException& e) {
        return e.what();
    }
    return "read";
}

struct Pair : ArchiveRecord<Pair> {
    uint16_t First = 0;
    float Second = 0;
    void Fields(ArchiveFields& f) { f(First, Second); }
};

}

TEST(Archive, ValuesAreLittleEndianAndPacked)
{
    ArchiveWriter w;
    w.U8(0xFE);
    w.I16(-2);
    w.U32(0x01020304);
    w.U64(0x1122334455667788);
    w.F32(1.0f);
    w.Bool32(true);
    // Four UTF-16 units: the emoji takes a surrogate pair, D83D DE00. No length or terminator is
    // written, so the reader must be told 4.
    w.Utf16("aş😀");
    const std::string bytes = Hex("FE | FE FF | 04 03 02 01 | 88 77 66 55 44 33 22 11 | 00 00 80 3F | 01 00 00 00"
                                  "| 61 00 5F 01 3D D8 00 DE");
    EXPECT_EQ(w.ToArray(), bytes);

    ArchiveReader r(bytes);
    EXPECT_EQ(r.I8(), -2);
    EXPECT_EQ(r.I16(), -2);
    EXPECT_EQ(r.U32(), 0x01020304u);
    EXPECT_EQ(r.U64(), 0x1122334455667788u);
    EXPECT_EQ(r.F32(), 1.0f);
    EXPECT_TRUE(r.Bool32());
    EXPECT_EQ(r.Utf16(4), "aş😀");
    EXPECT_EQ(r.Remaining(), 0);
}

TEST(Archive, AReadPastTheWindowSaysWhereAndMovesNothing)
{
    const std::string bytes = Hex("00*10 01 02 03 04 05 06 00*10");
    // The window is bytes 10 to 15, and offsets in the messages count from its start.
    ArchiveReader r(bytes, 10, 6);
    EXPECT_EQ(r.Bytes(3), Hex("01 02 03"));
    EXPECT_EQ(Underflow([&] { r.U32(); }), "archive underflow: need 4 byte(s) at offset 3, buffer is 6");
    EXPECT_EQ(r.U16(), 0x0504);
    EXPECT_EQ(r.U8(), 6);
    EXPECT_EQ(Underflow([&] { r.U8(); }), "archive underflow: need 1 byte(s) at offset 6, buffer is 6");
    // Twice 0x7FFFFFFF is 4294967294, beyond int32_t, so the byte count needs a wider type.
    EXPECT_EQ(Underflow([&] { r.Utf16(0x7FFFFFFF); }), "archive underflow: need 4294967294 byte(s) at offset 6, buffer is 6");
    EXPECT_THROW(r.Bytes(-1), ArgumentError);
    EXPECT_THROW(r.Utf16(-1), ArgumentError);

    EXPECT_THROW(ArchiveReader(bytes, -1, 2), ArgumentOutOfRange);
    EXPECT_THROW(ArchiveReader(bytes, 20, 7), ArgumentOutOfRange);
    // In 32 bits this offset plus length would wrap to -2 and slip under the size of 26.
    EXPECT_THROW(ArchiveReader(bytes, 0x7FFFFFFF, 0x7FFFFFFF), ArgumentOutOfRange);
}

TEST(Archive, TextKeepsItsZeros)
{
    const std::string bytes = Hex("41 00 00 00 00 00");
    EXPECT_EQ(ArchiveReader(bytes).Utf16(3), std::string("A\0\0", 3));
}

TEST(Archive, ARecordLoadsFromBytesOrTellsThatTheyEndEarly)
{
    Pair pair;
    pair.First = 7;
    pair.Second = -1;
    const std::string bytes = ArchiveExtensions::ToBytes(pair);
    EXPECT_EQ(bytes, Hex("07 00 00 00 80 BF"));

    const struct {
        std::string bytes;
        int32_t result;
    } cases[] = {
        {"", -1},
        {bytes.substr(0, 5), -1},
        {bytes, 6},
        {bytes + "more", 6},
    };
    for (const auto& c : cases) {
        Pair read;
        EXPECT_EQ(ArchiveExtensions::LoadFromBuffer(read, c.bytes), c.result) << c.bytes.size();
        // With five bytes First is already loaded when Second fails, so a failed load leaves a
        // partly filled record.
        EXPECT_EQ(read.First, c.bytes.empty() ? 0 : 7);
    }
}

TEST(Archive, BitsOfAMask)
{
    const auto bits = [](uint32_t mask, int32_t count) {
        std::vector<int32_t> found;
        for (const int32_t i : ArchiveExtensions::Bits(mask, count))
            found.push_back(i);
        return found;
    };
    using List = std::vector<int32_t>;
    EXPECT_EQ(bits(0b1010, 4), (List{1, 3}));
    EXPECT_EQ(bits(0b1010, 3), (List{1}));
    // Bit numbers wrap at 32: 32 tests bit 0 again, and 33 tests bit 1, which is clear.
    EXPECT_EQ(bits(0x80000001, 34), (List{0, 31, 32})) << "the mask repeats";
    EXPECT_EQ(bits(0xFF, 0), List());
    EXPECT_EQ(bits(0, 32), List());

    EXPECT_TRUE(ArchiveExtensions::Has(5, 0));
    EXPECT_FALSE(ArchiveExtensions::Has(5, 3)) << "every bit is needed";
}
