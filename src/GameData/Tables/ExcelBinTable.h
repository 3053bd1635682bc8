#pragma once

#include "Base/Lazy.h"

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Zelk::Formats::IO {
class ByteReader;
}

namespace Zelk::GameData::Tables {

/// A rule table of the legacy client (`.bin`): a grid of cells that may be absent, with a pool of texts. Never changes;
/// safe to read from any thread.
class ExcelBinTable {
public:
    static constexpr uint16_t DefaultOffset = 0xFFFF;    // of an absent cell
    static constexpr uint32_t NoRow = 0xFFFFFFFF;        // in an index table

    /// Maps the ids from BaseId on to rows.
    struct IndexTable {
        uint32_t Version = 0;
        uint32_t BaseId = 0;
        uint32_t GrowStep = 0;
        std::vector<uint32_t> Rows;

        static std::vector<IndexTable> ReadAll(Formats::IO::ByteReader& reader);
        static std::optional<int32_t> Find(const std::vector<IndexTable>& tables, uint32_t id, int32_t rowCount);
    };

    // A damaged file throws DataFormatError, a record table UnsupportedFormat.
    static ExcelBinTable Load(const std::filesystem::path& path);    // the error begins with the file's name
    static ExcelBinTable Parse(std::string data);                    // packed by gzip or not
    static ExcelBinTable Parse(std::string data, bool flexi);        // with or without a pool of texts

    static bool IsGzip(std::string_view data);
    static std::string Gunzip(std::string_view data);
    static bool IsRecordTable(std::string_view data);    // what ExcelRecordTable reads

    int32_t RowCount() const { return int32_t(_rows.size()); }
    int32_t ColumnCount() const { return _columnCount; }

    // An absent cell gives `otherwise`. Throws ArgumentOutOfRange for a row that isn't there and for a column below 0.
    bool HasValue(int32_t row, int32_t col) const { return Cell(row, col) != nullptr; }
    int32_t GetInt(int32_t row, int32_t col, int32_t otherwise) const;
    uint32_t GetUInt(int32_t row, int32_t col, uint32_t otherwise) const;
    float GetFloat(int32_t row, int32_t col, float otherwise) const;
    std::string GetString(int32_t row, int32_t col, std::string_view otherwise) const;
    int64_t GetInt64(int32_t row, int32_t col, int64_t otherwise) const;    // `otherwise` outside the grid, too

    std::optional<int32_t> TryFindRowById(uint32_t id) const;

    int32_t StringCount() const { return int32_t(_pool.size()); }
    std::string GetPoolString(int32_t index) const;    // throws ArgumentOutOfRange
    std::string_view GetPoolBytes(int32_t index) const;

    bool IsFlexi() const { return _isFlexi; }    // has a pool of texts
    uint32_t Version() const { return _version; }
    int32_t IdColumn() const { return _idColumn; }    // below 0 for none
    const std::vector<IndexTable>& IndexTables() const { return _indexTables; }
    int64_t ByteLength() const { return int64_t(_data.size()); }    // unpacked
    bool WasGzipped() const { return _wasGzipped; }

private:
    struct Piece {
        size_t At = 0, Size = 0;
    };
    struct RowPlace {
        const char* Data;
        size_t Size;
        const char* Offsets;
    };
    class TextCache;

    static ExcelBinTable ParseEitherWay(std::string data);

    void Read(std::string_view data, bool flexi);
    void ReadPool(Formats::IO::ByteReader& reader);
    void ReadRows(Formats::IO::ByteReader& reader);
    const char* Cell(int32_t row, int32_t col) const;    // null when absent
    RowPlace Row(int32_t row) const;
    uint16_t Offset(const RowPlace& row, int32_t col) const;

    std::string _data;
    std::vector<size_t> _rows;    // where each begins in the data
    std::vector<Piece> _pool;
    std::shared_ptr<TextCache> _texts;
    std::vector<IndexTable> _indexTables;
    Base::Lazy<std::unordered_map<uint32_t, int32_t>> _rowById;    // for a table without index tables
    uint32_t _version = 0;
    int32_t _idColumn = -1;
    int32_t _columnCount = 0;
    bool _isFlexi = false;
    bool _wasGzipped = false;
};

}
