/*
 * Checks the reader on which the binary formats rest: plain values, arrays, texts and tags, taken
 * in order from a block of bytes. Every read starts at Position and moves it on. A read that would
 * leave the data has to throw and leave Position alone, whereas a tag that doesn't match has
 * already been passed when the error comes.
 */
#include "Formats/IO/ByteReader.h"

#include "TestData/ErrorOf.h"
#include "TestData/Hex.h"

#include <gtest/gtest.h>

using TestData::ErrorOf;
using TestData::Hex;
using Zelk::Formats::IO::ByteReader;

TEST(ByteReader, ReadsLittleEndianValuesInOrder)
{
    // The lowest byte comes first: 01 02 is 0x0201, FE FF FF FF is -2, and 00 00 C0 3F is
    // 0x3FC00000, or 1.5.
    const std::string data = Hex("FE  02  01 02  FF FF FF 7F  FE FF FF FF  00 00 C0 3F  00 00 80 3F 00 00 00 C0 00 00 00 3F");
    ByteReader reader(data);
    EXPECT_EQ(reader.U8(), 0xFE);
    EXPECT_TRUE(reader.Bool8());
    EXPECT_EQ(reader.U16(), 0x0201);
    EXPECT_EQ(reader.U32(), 0x7FFFFFFFu);
    EXPECT_EQ(reader.I32(), -2);
    EXPECT_EQ(reader.F32(), 1.5f);
    EXPECT_EQ(reader.Vec3(), (Zelk::Base::Vec3{1, -2, 0.5f}));
    EXPECT_EQ(reader.Remaining(), 0);
    // Taking nothing is allowed even at the very end.
    EXPECT_EQ(reader.Take(0), "");
}

TEST(ByteReader, ReadsAMatrixRowByRow)
{
    std::string data;
    // The numbers 1 to 16 show the order: row 2 begins with the fifth, so M21 is 5, where a matrix
    // read by columns would have 2 there.
    for (int i = 1; i <= 16; i++) {
        const float value = float(i);
        data.append(reinterpret_cast<const char*>(&value), 4);
    }
    const auto matrix = ByteReader(data).Matrix();
    EXPECT_EQ(matrix.M12, 2);
    EXPECT_EQ(matrix.M21, 5);
    EXPECT_EQ(matrix.M44, 16);
}

TEST(ByteReader, RefusesWhatWouldLeaveTheDataAndStaysWhereItWas)
{
    const std::string data = Hex("01 02 03 04 05 06 07 08 09 0A");
    // Position 12 leaves -2 bytes, so even taking none fails. At -2 there seem to be 12 left, so
    // the position must be checked apart from what remains. 1 << 32 would become 0 if cut to 32
    // bits, and 2147483647 × 4 doesn't fit into them either. The text's length is made of the
    // bytes 05 to 08, which gives 0x08070605 = 134678021.
    const struct {
        int64_t position;
        std::function<void(ByteReader&)> read;
        const char* error;
    } cases[] = {
        {10, [](auto& r) { r.Take(1); }, "Dosya sonu aşıldı: konum 10, istenen 1, kalan 0."},
        {10, [](auto& r) { r.Take(-1); }, "Dosya sonu aşıldı: konum 10, istenen -1, kalan 0."},
        {7, [](auto& r) { r.U32(); }, "Dosya sonu aşıldı: konum 7, istenen 4, kalan 3."},
        {12, [](auto& r) { r.Take(0); }, "Dosya sonu aşıldı: konum 12, istenen 0, kalan -2."},
        {-2, [](auto& r) { r.U8(); }, "Dosya sonu aşıldı: konum -2, istenen 1, kalan 12."},
        {4, [](auto& r) { r.Skip(7); }, "Dosya sonu aşıldı: konum 4, atlanan 7, kalan 6."},
        {4, [](auto& r) { r.Skip(int64_t(1) << 32); }, "Dosya sonu aşıldı: konum 4, atlanan 4294967296, kalan 6."},
        {4, [](auto& r) { r.CheckCount(-1, 0); }, "Konum 4: -1 öğe × 0 bayt kalan 6 baytı aşıyor."},
        {4, [](auto& r) { r.U32Array(0x7FFFFFFF); }, "Konum 4: 2147483647 öğe × 4 bayt kalan 6 baytı aşıyor."},
        {4, [](auto& r) { r.LStr(); }, "Konum 4: dizgi uzunluğu 134678021 dosyayı aşıyor."},
    };
    for (const auto& c : cases) {
        ByteReader reader(data, c.position);
        EXPECT_EQ(ErrorOf([&] { c.read(reader); }), std::string("DataFormatError: ") + c.error);
        // This holds for the text too, although its length had to be read before it could be
        // refused.
        EXPECT_EQ(reader.Position, c.position) << c.error;
    }
    // No elements need no room, whatever their size.
    EXPECT_NO_THROW(ByteReader(data, 10).CheckCount(0, 1000));
}

TEST(ByteReader, ReadsArraysAndTextsBehindTheirLength)
{
    const std::string data = Hex("01 00 00 00 02 00 00 00  04 00 00 00 41 42 00 00  00 00 00 00  02 00 00 00 C4 E3");
    ByteReader reader(data);
    EXPECT_EQ(reader.U32Array(2), (std::vector<uint32_t>{1, 2}));
    // The text ends at its first zero byte, but all four bytes of its length are consumed: 8 for
    // the array, 4 for the length and 4 for the text make 16.
    EXPECT_EQ(reader.LStr(), "AB");
    EXPECT_EQ(reader.Position, 16);
    EXPECT_EQ(reader.LStr(), "");
    // C4 E3 is the GBK form of this character; the reader returns it as UTF-8.
    EXPECT_EQ(reader.LStr(), "你");
    EXPECT_EQ(reader.U32Array(0).size(), 0u);
}

TEST(ByteReader, ComparesTags)
{
    const std::string data = Hex("4D 41 50 00 00 00 00 80  01");
    ByteReader reader(data);
    EXPECT_EQ(reader.PeekTag(), std::string_view(data).substr(0, 8));
    EXPECT_EQ(reader.Position, 0);
    // All eight bytes are compared, and those that can't be printed appear as dots in the message.
    EXPECT_EQ(ErrorOf([&] { reader.ExpectTag("MAPFILE1"); }),
              "DataFormatError: Konum 0: 'MAPFILE1' etiketi beklendi, 'MAP.....' bulundu.");
    EXPECT_EQ(reader.Position, 8);
    // One byte is left, too few for a tag, and that gives an empty one instead of an error.
    EXPECT_EQ(reader.PeekTag(), "");
    reader.Position = 0;
    EXPECT_NO_THROW(reader.ExpectTag(std::string_view(data).substr(0, 8)));
    // A tag at 2 would end at 10, beyond the 9 bytes. With a position given by the caller this is
    // an error and not an empty tag.
    EXPECT_EQ(ErrorOf([&] { reader.PeekTagAt(2); }), "ArgumentOutOfRange: position");
}
