#pragma once

#include "GameData/Tables/RowColumns.h"

#include <filesystem>

namespace Zelk::GameData::Tables {

/// The shape of typed tables that keep their rule table: one row for each row of the file, found the way the file says,
/// by its index tables or its id column.
template <typename Table, typename Row>
class RawTable {
public:
    static Table Load(const std::filesystem::path& file) { return Table(ExcelBinTable::Load(file)); }
    explicit RawTable(ExcelBinTable raw) : Raw(std::move(raw)), Rows(ReadRows<Row>(Raw)) {}

    ExcelBinTable Raw;
    std::vector<Row> Rows;

    int32_t Count() const { return int32_t(Rows.size()); }
    const Row* Find(uint32_t id) const
    {
        const std::optional<int32_t> row = Raw.TryFindRowById(id);
        return row ? &Rows[*row] : nullptr;
    }
    const Row* Find(int32_t id) const { return Find(uint32_t(id)); }
};

}
