/*
 * Parses the input as a table and reads its cells both as text and as a number, whatever they
 * hold.
 */
#include "Base/Compression.h"
#include "Fuzz/Fuzz.h"
#include "GameData/Tables/ExcelBinTable.h"
#include "TestData/RuleTable.h"

using TestData::RuleTable;
using Zelk::GameData::Tables::ExcelBinTable;

std::vector<std::string> Fuzz::Seeds()
{
    RuleTable indexed({{10, "bir", 2.5f}, {11, {}, int64_t(7)}, {12, "iki", {}}});
    // The index has a gap, NoRow, between rows 1 and 2.
    indexed.Indexes = {{10, {0, 1, ExcelBinTable::NoRow, 2}}};
    const std::string plain = RuleTable({{1, 2, "üç"}, {4, {}, "你好"}}).Bytes();
    return {plain, indexed.Bytes(), Zelk::Base::Gzip(plain)};
}

void Fuzz::Run(std::string_view input)
{
    const ExcelBinTable table = ExcelBinTable::Parse(std::string(input));
    // Capped, so that a damaged column count can't make the run endless.
    const int32_t columns = std::min(table.ColumnCount(), 64);
    for (int32_t row = 0; row < table.RowCount(); row++)
        for (int32_t col = 0; col < columns; col++) {
            // Refusing a cell as text must not prevent reading it as a number.
            MayRefuse([&] { table.GetString(row, col, ""); });
            MayRefuse([&] { table.GetInt64(row, col, 0); });
        }
    MayRefuse([&] { table.TryFindRowById(10); });
}
