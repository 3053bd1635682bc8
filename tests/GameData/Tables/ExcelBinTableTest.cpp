/*
 * Checks the reader of binary tables against files written out byte by byte and against tables
 * made by a builder. A file holds a header, an optional pool of texts, index tables, and rows
 * whose cells are reached through 16-bit offsets. Parse settles the layout and must use up all
 * bytes, whereas a cell is checked against its row when it is read. The shared pieces below are
 * joined in file order, and the positions in the expected errors depend on their lengths.
 */
#include "GameData/Tables/ExcelBinTable.h"

#include "Base/Compression.h"
#include "TestData/ByteWriter.h"
#include "TestData/ErrorOf.h"
#include "TestData/Hex.h"
#include "TestData/RuleTable.h"

#include <gtest/gtest.h>

using TestData::ErrorOf;
using TestData::Hex;
using TestData::RuleTable;
using Zelk::GameData::Tables::ExcelBinTable;

namespace {

const std::string Head = "02 00 00 00  00 00 00 00  00 00 00 00  02 00 00 00 ";    // version, id column, 0, two columns
// Two zero numbers, the second being the count of texts; 00*8 stands for eight zero bytes.
const std::string NoPool = "00*8 ";
const std::string NoIndex = "00*4 ";
// One row with 5 bytes of data, then an offset for each of the two columns: column 0 starts at
// byte 0, and FF FF marks column 1 as absent.
const std::string OneRow = "01 00 00 00  05 00 00 00  07 00 00 00 FF  00 00 FF FF ";

std::string ParseError(const std::string& hex)
{
    return ErrorOf([&] { ExcelBinTable::Parse(Hex(hex)); });
}

}

TEST(ExcelBinTable, ReadsTheBytesOfAFile)
{
    // A text has its length twice and then its bytes. A length of 0 or -1 stands alone and gives
    // an empty text.
    const std::string pool = "09 00 00 00  03 00 00 00"
                             " 04 00 00 00 04 00 00 00 C4 E3 00 41"    // text, a NUL, a leftover
                             " 00 00 00 00"
                             " FF FF FF FF ";
    // One index table that starts at id 100 and has two places: the first leads to no row, the
    // second to row 0.
    const std::string index = "01 00 00 00  00 00 00 00  64 00 00 00  02 00 00 00  FF FF FF FF  00 00 00 00 ";
    // The 13 bytes of data are one unused byte, a 4-byte cell at offset 1 and an 8-byte cell at
    // offset 5. The cell at 1 holds 0, the number of a text in the pool.
    const std::string rows = "01 00 00 00  0D 00 00 00  AA  00 00 00 00  01 02 03 04 05 06 07 80  01 00  05 00";
    const std::string data = Hex(Head + pool + index + rows);
    const ExcelBinTable table = ExcelBinTable::Parse(data);

    EXPECT_TRUE(table.IsFlexi());
    EXPECT_FALSE(table.WasGzipped());
    EXPECT_EQ(table.Version(), 2u);
    EXPECT_EQ(table.ByteLength(), int64_t(data.size()));
    EXPECT_EQ(table.StringCount(), 3);
    EXPECT_EQ(table.GetPoolString(0), "你");
    // The raw bytes keep what follows the NUL, while the decoded text above ends at it.
    EXPECT_EQ(table.GetPoolBytes(0).size(), 4u);
    EXPECT_EQ(table.GetPoolString(2), "");
    EXPECT_EQ(table.GetString(0, 0, "x"), "你");
    EXPECT_EQ(table.GetString(0, 1, "x"), "x");    // no such text
    EXPECT_EQ(table.GetUInt(0, 1, 0), 0x04030201u);
    EXPECT_EQ(uint64_t(table.GetInt64(0, 1, 0)), 0x8007060504030201u);

    ASSERT_EQ(table.IndexTables().size(), 1u);
    // The number 1024 is not in the bytes of the index table, so the step is not simply what the
    // file says.
    EXPECT_EQ(table.IndexTables()[0].GrowStep, 1024u);
    EXPECT_EQ(table.TryFindRowById(100), std::nullopt);
    EXPECT_EQ(table.TryFindRowById(101), 0);
}

TEST(ExcelBinTable, AnAbsentCellGivesTheDefault)
{
    const ExcelBinTable table = ExcelBinTable::Parse(RuleTable({{1, {}, 2.5f}, {2, "bir", {}}}).Bytes());
    EXPECT_EQ(table.GetInt(0, 1, 7), 7);
    // A column past the last one counts as absent, so a caller may ask for columns that a narrower
    // table lacks. A negative column is an error.
    EXPECT_EQ(table.GetInt(0, table.ColumnCount(), 7), 7);
    EXPECT_EQ(table.GetFloat(0, 2, 0), 2.5f);
    EXPECT_EQ(table.GetFloat(1, 2, -1), -1);
    EXPECT_EQ(table.GetString(0, 1, "yok"), "yok");
    EXPECT_FALSE(table.HasValue(0, 1));
    EXPECT_TRUE(table.HasValue(1, 1));

    EXPECT_EQ(ErrorOf([&] { table.GetInt(0, -1, 7); }), "ArgumentOutOfRange: col");
    EXPECT_EQ(ErrorOf([&] { table.GetInt(2, 0, 7); }), "ArgumentOutOfRange: Satır sayısı 2.");
    EXPECT_EQ(ErrorOf([&] { table.HasValue(-1, 0); }), "ArgumentOutOfRange: Satır sayısı 2.");
    // GetInt64 is more lenient than GetInt: a row or column out of range gives the default too,
    // where GetInt throws for a bad row.
    for (const auto& [row, col] : {std::pair(0, -1), {-1, 0}, {2, 0}, {0, 3}, {0, 1}})
        EXPECT_EQ(table.GetInt64(row, col, 7), 7) << row << " " << col;
}

TEST(ExcelBinTable, ACellMustLieInItsRow)
{
    // Column 0 starts at byte 1 and ends exactly with the 5 bytes of data. Column 1 starts at 2
    // and would need byte 6. Parse accepts the row all the same; the error comes with the read.
    const std::string row = "01 00 00 00  05 00 00 00  01 02 03 04 05  01 00  02 00";
    const ExcelBinTable table = ExcelBinTable::Parse(Hex(Head + NoPool + NoIndex + row));
    EXPECT_EQ(table.GetInt(0, 0, 0), 0x05040302);
    EXPECT_EQ(ErrorOf([&] { table.GetInt(0, 1, 0); }), "DataFormatError: Satır 0 sütun 1: ofset 2 veri boyunu (5) aşıyor.");
    EXPECT_EQ(ErrorOf([&] { table.GetInt64(0, 0, 0); }),
              "DataFormatError: Satır 0 sütun 0: 8 baytlık hücre veri boyunu (5) aşıyor.");
}

TEST(ExcelBinTable, ReadsATableWithoutTexts)
{
    // Read as a layout with texts, the row count becomes a count of one text whose two lengths are
    // 5 and 7. They differ, so the reader falls back to the layout without a pool.
    const ExcelBinTable table = ExcelBinTable::Parse(Hex(Head + NoIndex + OneRow));
    EXPECT_FALSE(table.IsFlexi());
    EXPECT_EQ(table.StringCount(), 0);
    EXPECT_EQ(table.GetInt(0, 0, 0), 7);
    EXPECT_EQ(table.GetString(0, 0, "yok"), "yok");
}

TEST(ExcelBinTable, UnpacksGzip)
{
    const std::string plain = RuleTable({{1, 2}}).Bytes();
    const ExcelBinTable table = ExcelBinTable::Parse(Zelk::Base::Gzip(plain));
    EXPECT_TRUE(table.WasGzipped());
    // The length is that of the unpacked table, not of the gzip data.
    EXPECT_EQ(table.ByteLength(), int64_t(plain.size()));
    EXPECT_EQ(table.GetInt(0, 1, 0), 2);

    // The third number is 1 here, where a table for this reader has 0. That is how a record table
    // is told apart, inside gzip as well as outside.
    const std::string records = Hex("01 00 00 00  00 00 00 00  01 00 00 00");
    const struct {
        std::string data;
        std::string_view error;
    } cases[] = {
        {Zelk::Base::Gzip(records),
         "UnsupportedFormat: gzip içindeki dosya CExcelTableMng kayıt tablosu; ExcelRecordTable ile okunur."},
        {Zelk::Base::Gzip("abcde"),
         "DataFormatError: gzip içeriği tablo değil (5 bayt): Tablo sürümü 1684234849 desteklenmiyor."},
        {Zelk::Base::Gzip(plain).substr(0, 20), "DataFormatError: gzip açılamadı: "},
        {Hex("1F 8B 00"), "DataFormatError: gzip açılamadı: "},
    };
    // Only the start of each message is compared, because the end of a gzip error is left open
    // here. In the second case the version is the text "abcd" read as a little-endian number.
    for (const auto& c : cases)
        EXPECT_EQ(ErrorOf([&] { ExcelBinTable::Parse(c.data); }).substr(0, c.error.size()), c.error);
}

// Counts are checked against the bytes left before anything is read with them, so a huge count
// gives an error, not a huge allocation. The limit of 4096 columns is itself allowed: that case
// gets past the check and fails at the missing data.
TEST(ExcelBinTable, SaysWhatIsWrongWithAFile)
{
    const struct {
        std::string data;
        const char* error;
    } cases[] = {
        {"01 00 00", "Dosya sonu aşıldı: konum 0, istenen 4, kalan 3."},
        {"00*40", "Sürüm 0 tablo desteklenmiyor (sütun sayısı bilinmiyor)."},
        {"03 00 00 00 00*4 01 00 00 00", "Tablo sürümü 3 desteklenmiyor."},
        {"01 00 00 00 00*8 01 10 00 00", "Sütun sayısı geçersiz: 4097."},
        {"01 00 00 00 00*8 FF FF FF FF", "Sütun sayısı geçersiz: -1."},
        {"01 00 00 00 00*8 00 10 00 00", "Dosya sonu aşıldı: konum 16, istenen 4, kalan 0."},
        // A layout with texts is tried first, and its complaint is the one to hear.
        {Head + "00*4 FF FF FF 7F", "Konum 24: 2147483647 öğe × 4 bayt kalan 0 baytı aşıyor."},
        {Head + "00*4 01 00 00 00 02 00 00 00 03 00 00 00", "Dizge 0: uzunluklar uyuşmuyor (2 / 3)."},
        {Head + NoPool + "01 00 00 00 00*8 FF FF FF 7F", "Konum 40: 2147483647 öğe × 4 bayt kalan 0 baytı aşıyor."},
        {Head + NoPool + NoIndex + "FF FF FF FF", "Konum 32: 4294967295 öğe × 8 bayt kalan 0 baytı aşıyor."},
        {Head + NoPool + NoIndex + "01 00 00 00 FE FF FF FF 00*4", "Satır 0: veri boyu -2."},
        {Head + NoPool + NoIndex + "01 00 00 00 05 00 00 00 00*4", "Konum 36: 5 öğe × 1 bayt kalan 4 baytı aşıyor."},
        {Head + NoPool + NoIndex + OneRow + "00", "Tablo tam tüketilmedi: 1 bayt kaldı."},
    };
    for (const auto& c : cases)
        EXPECT_EQ(ParseError(c.data), std::string("DataFormatError: ") + c.error) << c.data;
    // A record table is a valid file for another reader and so has its own kind of error, apart
    // from the damaged files above.
    EXPECT_EQ(ParseError("01 00 00 00  00*4  05 00 00 00"),
              "UnsupportedFormat: CExcelTableMng kayıt tablosu (indeks tablosu sayısı 5); satırlar sınıfa özgü yapı, "
              "ExcelRecordTable ile okunur.");
}

TEST(ExcelBinTable, FindsRowsByTheirIdColumnWithoutIndexTables)
{
    RuleTable rows({{5}, {-1}, {5}, {{}, 1}});
    const ExcelBinTable table = ExcelBinTable::Parse(rows.Bytes());
    // Rows 0 and 2 both have id 5; the first one is found.
    EXPECT_EQ(table.TryFindRowById(5), 0);
    EXPECT_EQ(table.TryFindRowById(-1), 1);    // also the id of rows without one
    EXPECT_EQ(table.TryFindRowById(6), std::nullopt);

    // With no id column and no index tables there is nothing left to search by.
    rows.IdColumn = -1;
    EXPECT_EQ(ExcelBinTable::Parse(rows.Bytes()).TryFindRowById(5), std::nullopt);
}

TEST(ExcelBinTable, TheFirstIndexTableThatCoversAnIdDecides)
{
    RuleTable rows({{10}, {11}, {12}});
    // Both tables start at 10. Id 11 has no row in the first, and 12 leads to row 3 of a table
    // with three rows; neither is looked up again in the second. Id 13 lies past the first table,
    // so the second answers with row 1.
    rows.Indexes = {{10, {2, ExcelBinTable::NoRow, 3}}, {10, {0, 1, 2, 1}}};
    const ExcelBinTable table = ExcelBinTable::Parse(rows.Bytes());
    EXPECT_EQ(table.TryFindRowById(10), 2);
    EXPECT_EQ(table.TryFindRowById(11), std::nullopt);
    EXPECT_EQ(table.TryFindRowById(12), std::nullopt);
    EXPECT_EQ(table.TryFindRowById(13), 1);
    EXPECT_EQ(table.TryFindRowById(9), std::nullopt);
}

TEST(ExcelBinTable, LoadNamesTheFile)
{
    TestData::TableFolder folder("good.bin", {{1}});
    EXPECT_EQ(ExcelBinTable::Load(folder.At() / "good.bin").RowCount(), 1);

    // Four zero bytes are enough to fail on the version, and the message gains the file name in
    // front.
    Zelk::Base::Files::Write(folder.At() / "bad.bin", Hex("00*4"));
    EXPECT_EQ(ErrorOf([&] { ExcelBinTable::Load(folder.At() / "bad.bin"); }),
              "DataFormatError: bad.bin: Sürüm 0 tablo desteklenmiyor (sütun sayısı bilinmiyor).");
    // A missing file has its own exception type, so callers can tell it from a damaged one.
    EXPECT_THROW(ExcelBinTable::Load(folder.At() / "none.bin"), Zelk::Base::MissingFile);
}

TEST(ExcelBinTable, IsFoundHoweverItsNameIsWritten)
{
    // The name on disk differs in case from the one asked for, which matters on file systems that
    // tell case apart.
    const TestData::TableFolder folder("TABLE.BIN", {{1}});
    EXPECT_EQ(ExcelBinTable::Load(folder.At() / "Table.bin").RowCount(), 1);
}
