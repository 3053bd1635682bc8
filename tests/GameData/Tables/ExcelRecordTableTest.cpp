/*
 * Checks the table reader that leaves the layout of a row to its caller. The caller passes one
 * function that reads a row and another that gives its id; the reader handles the header, the
 * index tables and the lookup. A tiny row of five bytes keeps the expected positions easy to work
 * out.
 */
#include "GameData/Tables/ExcelRecordTable.h"

#include "TestData/ErrorOf.h"
#include "TestData/Hex.h"

#include <gtest/gtest.h>

using TestData::ErrorOf;
using TestData::Hex;
using Zelk::Formats::IO::ByteReader;

namespace {

struct Row {
    uint32_t Id = 0;
    uint8_t Value = 0;
};
using Table = Zelk::GameData::Tables::ExcelRecordTable<Row>;

// Braces evaluate their parts from left to right, so the id is read before the value; arguments of
// a function call would not promise that order.
Row ReadRow(ByteReader& reader) { return {reader.U32(), reader.U8()}; }
uint32_t IdOf(const Row& row) { return row.Id; }

Table Parse(const std::string& hex) { return Table::Parse(Hex(hex), ReadRow, IdOf); }

}

TEST(ExcelRecordTable, ReadsItsRows)
{
    // A header of 16 bytes and three rows of 5 make 31. Id 7 occurs twice, and the lookup gives
    // the first.
    const Table table = Parse("02 00 00 00  05 00 00 00  00 00 00 00  03 00 00 00"
                              " FF FF FF FF 0A  07 00 00 00 0B  07 00 00 00 0C");
    ASSERT_EQ(table.Count(), 3);
    EXPECT_EQ(table.IdColumn(), 5);
    EXPECT_EQ(table.ByteLength(), 31);
    EXPECT_EQ(table[2].Value, 0x0C);
    EXPECT_EQ(table.Find(7)->Value, 0x0B);
    EXPECT_EQ(table.Find(-1)->Value, 0x0A);
    EXPECT_EQ(table.Find(8), nullptr);
    EXPECT_EQ(ErrorOf([&] { table[3]; }), "ArgumentOutOfRange: row");
}

TEST(ExcelRecordTable, AnIndexTableDecidesWhichIdsThereAre)
{
    // Version 0 has no id column in its header. The index table starts at id 7 and sends 8 to row
    // 0, so that row is found as 8 although its own id is 7.
    const Table table = Parse("00 00 00 00  01 00 00 00  00 00 00 00  07 00 00 00  02 00 00 00  FF FF FF FF  00 00 00 00"
                              " 01 00 00 00  07 00 00 00 0A");
    EXPECT_EQ(table.IdColumn(), -1);
    EXPECT_EQ(table.Find(7), nullptr);
    EXPECT_EQ(table.Find(8)->Value, 0x0A);
}

TEST(ExcelRecordTable, SaysWhatIsWrongWithAFile)
{
    // Gzip data is not unpacked here; its first bytes are taken for a version. In the third case
    // row 1 starts at 12 + 5 = 17, and its value is missing at 21.
    const struct {
        const char* data;
        const char* error;
    } cases[] = {
        {"1F 8B 08 00", "Tablo sürümü 559903 desteklenmiyor."},
        {"00*8 02 00 00 00 00*7", "Konum 12: 2 öğe × 4 bayt kalan 7 baytı aşıyor."},
        {"00*8 02 00 00 00 00*9", "Satır 1 (konum 17): Dosya sonu aşıldı: konum 21, istenen 1, kalan 0."},
        {"00*8 00 00 00 00 00", "Tablo tam tüketilmedi: 1 bayt kaldı."},
    };
    for (const auto& c : cases)
        EXPECT_EQ(ErrorOf([&] { Parse(c.data); }), std::string("DataFormatError: ") + c.error);

    // The functions are checked before the data, or the empty text would give a format error.
    EXPECT_EQ(ErrorOf([] { Table::Parse("", nullptr, nullptr); }), "ArgumentNull: readRow");
    EXPECT_EQ(ErrorOf([] { Table::Parse("", ReadRow, nullptr); }), "ArgumentNull: idOf");

    const Zelk::Base::Files::TemporaryFolder folder;
    Zelk::Base::Files::Write(folder.At() / "skill.bin", Hex("03 00 00 00"));
    EXPECT_EQ(ErrorOf([&] { Table::Load(folder.At() / "skill.bin", ReadRow, IdOf); }),
              "DataFormatError: skill.bin: Tablo sürümü 3 desteklenmiyor.");
}
