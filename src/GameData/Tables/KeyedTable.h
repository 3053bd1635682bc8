#pragma once

#include "GameData/Tables/RowColumns.h"

#include <filesystem>
#include <unordered_map>

namespace Zelk::GameData::Tables {

/// What becomes of a row whose id has come before.
enum class Repeated {
    IsDropped,
    Stays,       // among the rows; the first is found
    Replaces,    // takes the place of the earlier one
};

/// Rows in the order in which they came, found by id.
template <typename Row, int32_t Row::*Id, Repeated Rule = Repeated::IsDropped>
class KeyedRows {
public:
    KeyedRows() = default;
    explicit KeyedRows(std::vector<Row> rows)
    {
        Rows.reserve(rows.size());
        for (Row& row : rows) {
            const auto [line, isNew] = _lines.emplace(row.*Id, Count());
            if (isNew || Rule == Repeated::Stays)
                Rows.push_back(std::move(row));
            else if (Rule == Repeated::Replaces)
                Rows[line->second] = std::move(row);
        }
    }

    std::vector<Row> Rows;

    int32_t Count() const { return int32_t(Rows.size()); }
    int32_t LineOf(int32_t id) const    // the place in Rows; -1 when there is none
    {
        const auto line = _lines.find(id);
        return line == _lines.end() ? -1 : line->second;
    }
    const Row* Find(int32_t id) const
    {
        const int32_t line = LineOf(id);
        return line < 0 ? nullptr : &Rows[line];
    }

private:
    std::unordered_map<int32_t, int32_t> _lines;
};

/// The shape of most typed tables: keyed rows that stand in one file, `Table::FileName`.
template <typename Table, typename Row, int32_t Row::*Id, Repeated Rule = Repeated::IsDropped>
class KeyedTable : public KeyedRows<Row, Id, Rule> {
public:
    using KeyedRows<Row, Id, Rule>::KeyedRows;

    static Table Load(const std::filesystem::path& tablesDir)
    {
        return FromBin(ExcelBinTable::Load(tablesDir / Table::FileName));
    }
    static Table FromBin(const ExcelBinTable& table) { return Table(ReadRows<Row>(table)); }
};

}
