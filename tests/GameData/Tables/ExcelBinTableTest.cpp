#include "GameData/Tables/ExcelBinTable.h"

#include "TestData/RuleTable.h"

#include <gtest/gtest.h>

using TestData::RuleTable;
using Zelk::GameData::Tables::ExcelBinTable;

TEST(ExcelBinTable, ReadsWhatTheWriterWrites)
{
    const ExcelBinTable table = ExcelBinTable::Parse(RuleTable({{1, "bir", 2.5f}, {2, {}, {}, int64_t(1) << 40}}).Bytes());
    EXPECT_EQ(table.GetString(0, 1, ""), "bir");
    EXPECT_EQ(table.GetFloat(0, 2, 0), 2.5f);
    EXPECT_EQ(table.GetInt64(1, 3, 0), int64_t(1) << 40);
    EXPECT_EQ(table.GetInt(1, 1, 7), 7);
    EXPECT_EQ(table.TryFindRowById(2), 1);
}
