/*
 * Turns table rows into spans of places and looks up the title for a place in a list. FromBin
 * passes each row's cells to FromCells and skips those without a type or title.
 */
#include "GameData/Tables/RankPrizeTable.h"

#include "GameData/Tables/ExcelBinTable.h"

namespace Zelk::GameData::Tables {

namespace {
constexpr int32_t SpanFactor = 1000;
}

RankPrizeTable RankPrizeTable::Load(const std::filesystem::path& tablesDir)
{
    return FromBin(ExcelBinTable::Load(tablesDir / FileName));
}

RankPrizeTable RankPrizeTable::FromBin(const ExcelBinTable& table)
{
    RankPrizeTable prizes;
    for (int32_t row = 0; row < table.RowCount(); row++)
        if (const auto prize = FromCells(table.GetInt(row, 0, -1), table.GetInt(row, 1, -1), table.GetInt(row, 2, -1)))
            prizes.Rows.push_back(*prize);
    return prizes;
}

std::optional<int32_t> RankPrizeTable::TitleFor(int32_t type, int32_t index) const
{
    // Where spans overlap, the earlier row wins, so the file order matters.
    for (const RankPrizeRow& row : Rows)
        if (row.Type == type && row.Min <= index && index <= row.Max)
            return row.TitleId;
    return {};
}

std::optional<RankPrizeRow> RankPrizeTable::FromCells(int32_t type, int32_t index, int32_t titleId)
{
    if (type == -1 || titleId == -1)
        return {};
    // 4010 becomes places 4 to 10; 5 becomes 5 to 5. The last place must therefore stay below
    // 1000.
    if (index >= SpanFactor)
        return RankPrizeRow{type, index / SpanFactor, index % SpanFactor, titleId};
    return RankPrizeRow{type, index, index, titleId};
}

}
