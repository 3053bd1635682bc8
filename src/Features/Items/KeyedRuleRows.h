#pragma once

#include "Base/Files.h"
#include "Formats/IO/CaseInsensitivePath.h"
#include "GameData/Tables/ExcelBinTable.h"

#include <unordered_map>

namespace Zelk::Items {

using GameData::Tables::ExcelBinTable;

/// Adds what `read(table, row)` makes of each row of a rule table, by the key in a column. Negative keys are left out, and of
/// equal ones the first counts. False when there is no such file; a damaged one throws.
template <typename Value, typename Read>
bool ReadKeyedRows(const std::string& dir, const char* file, std::unordered_map<int32_t, Value>& into, Read read,
                   int32_t keyColumn = 0)
{
    const Base::Files::Path path = Formats::IO::InAnyCase(dir, file);
    if (!Base::Files::Exists(path))
        return false;
    const ExcelBinTable table = ExcelBinTable::Load(path);
    for (int32_t row = 0; row < table.RowCount(); row++)
        if (const int32_t key = table.GetInt(row, keyColumn, -1); key >= 0 && !into.contains(key))
            into.emplace(key, read(table, row));
    return true;
}

template <size_t count>
std::array<int32_t, count> IntCells(const ExcelBinTable& table, int32_t row, int32_t first, int32_t otherwise, int32_t step = 1)
{
    std::array<int32_t, count> cells;
    for (size_t i = 0; i < count; i++)
        cells[i] = table.GetInt(row, first + int32_t(i) * step, otherwise);
    return cells;
}

template <typename Value>
const Value* RowOf(const std::unordered_map<int32_t, Value>& rows, int32_t key)    // null: none
{
    const auto found = rows.find(key);
    return found == rows.end() ? nullptr : &found->second;
}

}
