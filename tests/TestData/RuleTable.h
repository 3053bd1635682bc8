#pragma once

#include "Base/Files.h"

#include <cstdint>
#include <initializer_list>
#include <map>
#include <string>
#include <variant>
#include <vector>

namespace TestData {

/// The other side of the rule table reader: writes a column table.
class RuleTable {
public:
    using Cell = std::variant<std::monostate, int32_t, uint32_t, float, int64_t, std::string>;    // {} is an absent one
    using Row = std::map<int32_t, Cell>;                                                          // by column

    struct Index {
        uint32_t BaseId = 0;
        std::vector<uint32_t> Rows;    // 0xFFFFFFFF: no row has the id
    };

    RuleTable() = default;
    RuleTable(std::initializer_list<std::initializer_list<Cell>> rows);    // each from column 0 on
    explicit RuleTable(std::vector<Row> rows) : Rows(std::move(rows)) {}

    int32_t IdColumn = 0;
    int32_t ColumnCount = 0;    // grows with the rows
    std::vector<Index> Indexes;
    std::vector<Row> Rows;

    std::string Bytes() const;
};

/// A folder of its own with rule tables in it.
class TableFolder {
public:
    TableFolder() = default;
    TableFolder(const std::string& file, const RuleTable& table) { Add(file, table); }

    void Add(const std::string& file, const RuleTable& table);
    const std::filesystem::path& At() const { return _folder.At(); }

private:
    Zelk::Base::Files::TemporaryFolder _folder;
};

}
