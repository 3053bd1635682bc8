/*
 * Turns a table of records into typed objects at loading and finds them by row or by id. Parse
 * reads the head, lets the caller's function take one record after another from a single reader,
 * and checks that no bytes remain. The function must therefore consume exactly its record, or the
 * rows after it are read from the wrong place. Ids are resolved by the file's index tables or, if
 * it has none, by a map made at the first lookup.
 */
#pragma once

#include "Base/Files.h"
#include "Base/Format.h"
#include "Base/Lazy.h"
#include "Formats/IO/ByteReader.h"
#include "Formats/IO/CaseInsensitivePath.h"
#include "Formats/IO/Within.h"
#include "GameData/Tables/ExcelBinTable.h"

#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Zelk::GameData::Tables {

/// What a record table has around its rows, whatever they are.
class RecordTableFrame {
public:
    uint32_t Version() const { return _version; }
    int32_t IdColumn() const { return _idColumn; }
    const std::vector<ExcelBinTable::IndexTable>& IndexTables() const { return _indexTables; }
    int64_t ByteLength() const { return _byteLength; }

protected:
    uint32_t ReadHead(Formats::IO::ByteReader& reader);    // returns how many rows follow
    void ReadEnd(const Formats::IO::ByteReader& reader);

private:
    uint32_t _version = 0;
    int32_t _idColumn = -1;
    int64_t _byteLength = 0;
    std::vector<ExcelBinTable::IndexTable> _indexTables;
};

/// A rule table whose rows are records with a layout of their own. Never changes; safe to read from any thread.
template <typename T>
class ExcelRecordTable : public RecordTableFrame {
public:
    using RowReader = std::function<T(Formats::IO::ByteReader&)>;    // leaves the reader behind the record
    using IdFunction = std::function<uint32_t(const T&)>;

    static ExcelRecordTable Load(const std::filesystem::path& path, const RowReader& readRow, const IdFunction& idOf)
    {
        // These bytes are gone when Load returns, so a record must own its contents and keep no
        // view of them.
        const std::string data = Base::Files::Read(Formats::IO::InAnyCase(path.parent_path(), path.filename().string()));
        return Formats::IO::Within([&] { return path.filename().string(); }, [&] { return Parse(data, readRow, idOf); });
    }
    static ExcelRecordTable Parse(std::string_view data, const RowReader& readRow, const IdFunction& idOf)
    {
        // Tested here because an empty function would otherwise fail late: `idOf` not before the
        // first lookup by id.
        if (!readRow)
            throw Base::ArgumentNull("readRow");
        if (!idOf)
            throw Base::ArgumentNull("idOf");

        ExcelRecordTable table;
        Formats::IO::ByteReader reader(data);
        const uint32_t count = table.ReadHead(reader);
        for (uint32_t row = 0; row < count; row++) {
            // Noted before the record is read, as the reader moves on and the message should say
            // where the row begins.
            const int64_t start = reader.Position;
            table._rows.push_back(Formats::IO::Within([&] { return Base::Format("Satır {0} (konum {1})", row, start); },
                                                      [&] { return readRow(reader); }));
        }
        table.ReadEnd(reader);
        // Called again at a later lookup, so whatever it refers to must live as long as the table.
        table._idOf = idOf;
        return table;
    }

    int32_t Count() const { return int32_t(_rows.size()); }
    const std::vector<T>& Rows() const { return _rows; }    // in file order
    const T& operator[](int32_t row) const                  // throws ArgumentOutOfRange
    {
        if (row < 0 || row >= Count())
            throw Base::ArgumentOutOfRange("row");
        return _rows[size_t(row)];
    }

    std::optional<int32_t> TryFindRowById(uint32_t id) const
    {
        if (!IndexTables().empty())
            return ExcelBinTable::IndexTable::Find(IndexTables(), id, Count());
        const auto& rows = _rowById.Get([&] {
            std::unordered_map<uint32_t, int32_t> map;
            // The ids come from `idOf`, not from the file's id column. Of several equal ids the
            // first row stays.
            for (int32_t row = 0; row < Count(); row++)
                map.emplace(_idOf(_rows[size_t(row)]), row);
            return map;
        });
        const auto found = rows.find(id);
        return found == rows.end() ? std::nullopt : std::optional(found->second);
    }
    const T* Find(uint32_t id) const    // null when there is none
    {
        const std::optional<int32_t> row = TryFindRowById(id);
        // Points into the table's own rows, so it is good only while the table lives.
        return row ? &_rows[size_t(*row)] : nullptr;
    }

private:
    ExcelRecordTable() = default;

    std::vector<T> _rows;
    IdFunction _idOf;
    Base::Lazy<std::unordered_map<uint32_t, int32_t>> _rowById;    // for a table without index tables
};

}
