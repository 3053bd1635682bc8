/*
 * Keeps the least prestige for each level and turns a prestige value into a level. Levels that the
 * file or list leaves out hold a threshold that no value below INT_MAX meets.
 */
#include "GameData/Tables/PrestigeLevelTable.h"

#include "GameData/Tables/ExcelBinTable.h"

#include <algorithm>
#include <climits>

namespace Zelk::GameData::Tables {

namespace {
constexpr int32_t OutOfReach = INT_MAX;
}

const PrestigeLevelTable PrestigeLevelTable::Default({0, 212, 844, 2917, 8542, 22260, 53568, 122034});

PrestigeLevelTable PrestigeLevelTable::Load(const std::filesystem::path& tablesDir)
{
    return FromBin(ExcelBinTable::Load(tablesDir / FileName));
}

PrestigeLevelTable PrestigeLevelTable::FromBin(const ExcelBinTable& table)
{
    PrestigeLevelTable levels({0});
    // Level 0 and levels from 8 up are skipped; if a level comes twice, the later row counts.
    for (int32_t row = 0; row < table.RowCount(); row++)
        if (const int32_t level = table.GetInt(row, 0, -1); level >= 1 && level < LevelCount)
            levels._minValues[level] = table.GetInt(row, 1, OutOfReach);
    return levels;
}

PrestigeLevelTable::PrestigeLevelTable(const std::vector<int32_t>& minValues)
{
    _minValues.fill(OutOfReach);
    std::copy_n(minValues.begin(), std::min(minValues.size(), _minValues.size()), _minValues.begin());
}

// Gives 0 for level 0 and also for levels out of range.
int32_t PrestigeLevelTable::MinValue(int32_t level) const { return level >= 1 && level < LevelCount ? _minValues[level] : 0; }

int32_t PrestigeLevelTable::LevelOf(int32_t prestigeValue) const
{
    // Goes from the top down, so the first match is the highest level: by Default, 1000 passes 844
    // but not 2917 and gives 2.
    for (int32_t level = LevelCount - 1; level >= 1; level--)
        if (_minValues[level] <= prestigeValue)
            return level;
    return 0;
}

}
