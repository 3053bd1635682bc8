/*
 * Parses a grid of cells by remembering where its rows and texts lie in the unpacked bytes, and
 * reads a cell from those bytes only when asked. Parse unpacks gzip, turns record tables away and
 * tries the data with and without a pool of texts; Read then takes header, pool, index tables and
 * rows in file order, and the data must end exactly there. What is kept are offsets, so the bytes
 * must stay in the table unchanged for as long as it lives. Getters of 4-byte values go through
 * Cell, and texts are decoded from the pool at first use.
 */
#include "GameData/Tables/ExcelBinTable.h"

#include "Base/Compression.h"
#include "Base/Files.h"
#include "Base/Format.h"
#include "Formats/IO/ByteReader.h"
#include "Formats/IO/CaseInsensitivePath.h"
#include "Formats/IO/Within.h"
#include "Formats/Text/Gbk.h"

#include <atomic>
#include <cstring>

namespace Zelk::GameData::Tables {

using Base::DataFormatError;
using Base::Format;
using Formats::IO::ByteReader;
using Formats::IO::Within;

namespace {

constexpr uint32_t MaxVersion = 2;
constexpr uint32_t MaxColumns = 4096;
constexpr uint32_t GrowStepOfVersion0 = 1024;
constexpr size_t MostUnpacked = size_t(256) << 20;    // no rule table comes near
// A row is a 4-byte data size, that many bytes of data, and then a 2-byte offset into the data for
// each column.
constexpr size_t SizeBytes = sizeof(int32_t);
constexpr size_t OffsetBytes = sizeof(uint16_t);

template <typename T>
T ValueAt(const char* at)    // of any alignment
{
    T value;
    // A row begins wherever the one before ends, so a number may lie at an odd address, where
    // reading it through a cast pointer would be undefined.
    std::memcpy(&value, at, sizeof value);
    return value;
}

}

/// The decoded texts of the pool. A text may be decoded by two threads at once; the first one to finish is kept.
class ExcelBinTable::TextCache {
public:
    explicit TextCache(size_t count) : _slots(count) {}
    ~TextCache()
    {
        // A slot whose text was never asked for is still null, which delete accepts.
        for (const auto& slot : _slots)
            delete slot.load();
    }

    template <typename Decode>
    const std::string& Get(size_t index, const Decode& decode)
    {
        std::atomic<const std::string*>& slot = _slots[index];
        if (const std::string* text = slot.load(std::memory_order_acquire))
            return *text;
        auto text = std::make_unique<const std::string>(decode());
        const std::string* before = nullptr;
        // On success the slot owns the text, hence the release. On failure the exchange has put
        // the other thread's pointer into `before`, and the unique_ptr frees the text decoded
        // here. A filled slot never changes again, so the reference holds as long as the cache.
        return slot.compare_exchange_strong(before, text.get(), std::memory_order_acq_rel) ? *text.release() : *before;
    }

private:
    std::vector<std::atomic<const std::string*>> _slots;
};

std::vector<ExcelBinTable::IndexTable> ExcelBinTable::IndexTable::ReadAll(ByteReader& reader)
{
    const uint32_t count = reader.U32();
    // The shortest entry is one of version 0 without rows: version, base id and row count, 4 bytes
    // each. The count comes from the file, so it is checked before it sizes the vector.
    reader.CheckCount(count, 12);
    std::vector<IndexTable> tables(count);
    for (IndexTable& table : tables) {
        table.Version = reader.U32();
        table.BaseId = reader.U32();
        // Version 0 stores no step; reading one there would shift all that follows by 4 bytes.
        table.GrowStep = table.Version != 0 ? reader.U32() : GrowStepOfVersion0;
        table.Rows = reader.U32Array(reader.U32());
    }
    return tables;
}

std::optional<int32_t> ExcelBinTable::IndexTable::Find(const std::vector<IndexTable>& tables, uint32_t id, int32_t rowCount)
{
    for (const IndexTable& table : tables)
        if (id >= table.BaseId && id - table.BaseId < table.Rows.size()) {    // the first one that covers the id decides
            // With BaseId 100 and 50 rows, id 120 takes entry 20, while id 150 is left to the next
            // table. Testing id >= BaseId first keeps the unsigned difference from wrapping.
            const uint32_t row = table.Rows[id - table.BaseId];
            // NoRow is the largest uint32_t, so a hole fails this test just like a row number past
            // the end.
            return row < uint32_t(rowCount) ? std::optional(int32_t(row)) : std::nullopt;
        }
    return std::nullopt;
}

ExcelBinTable ExcelBinTable::Load(const std::filesystem::path& path)
{
    std::string data = Base::Files::Read(Formats::IO::InAnyCase(path.parent_path(), path.filename().string()));
    return Within([&] { return path.filename().string(); }, [&] { return Parse(std::move(data)); });
}

ExcelBinTable ExcelBinTable::Parse(std::string data)
{
    if (!IsGzip(data)) {
        if (IsRecordTable(data))
            throw Base::UnsupportedFormat(Format("CExcelTableMng kayıt tablosu (indeks tablosu sayısı {0}); satırlar sınıfa "
                                                 "özgü yapı, ExcelRecordTable ile okunur.",
                                                 ValueAt<int32_t>(data.data() + 8)));
        return ParseEitherWay(std::move(data));
    }

    std::string unpacked = Gunzip(data);
    if (IsRecordTable(unpacked))
        throw Base::UnsupportedFormat("gzip içindeki dosya CExcelTableMng kayıt tablosu; ExcelRecordTable ile okunur.");
    // Taken beforehand, because parsing moves the string away before the message may need its
    // length.
    const size_t length = unpacked.size();
    ExcelBinTable table = Within([&] { return Format("gzip içeriği tablo değil ({0} bayt)", length); },
                                 [&] { return ParseEitherWay(std::move(unpacked)); });
    table._wasGzipped = true;
    return table;
}

/// Nothing in the file says whether it has a pool of texts.
ExcelBinTable ExcelBinTable::ParseEitherWay(std::string data)
{
    ExcelBinTable table;
    try {
        // A reading counts as right only if it uses up the data to the last byte.
        table.Read(data, true);
    } catch (const DataFormatError&) {
        const std::exception_ptr first = std::current_exception();
        // The failed attempt may have filled the pool or the index tables, so the second one needs
        // a blank table.
        table = {};
        try {
            table.Read(data, false);
        } catch (const DataFormatError&) {
            // When both readings fail, the error of the one with a pool is reported.
            std::rethrow_exception(first);
        }
    }
    // Moved only now, since Read works on a view of this string. The places it noted are offsets
    // and stay right after the move.
    table._data = std::move(data);
    return table;
}

// Takes the data as it is: no unpacking, no test for a record table and no second try.
ExcelBinTable ExcelBinTable::Parse(std::string data, bool flexi)
{
    ExcelBinTable table;
    table.Read(data, flexi);
    table._data = std::move(data);
    return table;
}

bool ExcelBinTable::IsGzip(std::string_view data) { return data.starts_with("\x1F\x8B"); }

std::string ExcelBinTable::Gunzip(std::string_view data)
{
    return Within([] { return std::string("gzip açılamadı"); },
                  [&] {
                      try {
                          return Base::Gunzip(data, MostUnpacked);
                      } catch (const Base::EndOfData& error) {
                          throw DataFormatError(error.what(), std::current_exception());
                      }
                  });
}

// The number at byte 8 counts the index tables of a record table, but is the one that Read skips
// in a grid; only a non-zero one marks a record table. Version 0 is left out because it has no id
// column, which puts its count at byte 4.
bool ExcelBinTable::IsRecordTable(std::string_view data)
{
    if (data.size() < 12)
        return false;
    const auto version = ValueAt<uint32_t>(data.data());
    return (version == 1 || version == 2) && ValueAt<int32_t>(data.data() + 8) != 0;
}

void ExcelBinTable::Read(std::string_view data, bool flexi)
{
    ByteReader reader(data);
    _version = reader.U32();
    if (_version > MaxVersion)
        throw DataFormatError(Format("Tablo sürümü {0} desteklenmiyor.", _version));
    if (_version == 0)
        throw DataFormatError("Sürüm 0 tablo desteklenmiyor (sütun sayısı bilinmiyor).");
    _idColumn = reader.I32();
    reader.I32();
    _columnCount = reader.I32();
    // As an unsigned number a negative count becomes huge, so this one test covers both ends of
    // the range.
    if (uint32_t(_columnCount) > MaxColumns)
        throw DataFormatError(Format("Sütun sayısı geçersiz: {0}.", _columnCount));

    _isFlexi = flexi;
    if (flexi)
        ReadPool(reader);
    _indexTables = IndexTable::ReadAll(reader);
    ReadRows(reader);
    if (reader.Remaining() != 0)
        throw DataFormatError(Format("Tablo tam tüketilmedi: {0} bayt kaldı.", reader.Remaining()));
}

void ExcelBinTable::ReadPool(ByteReader& reader)
{
    reader.I32();
    const int32_t count = reader.I32();
    // Even an empty text takes 4 bytes, for its length.
    reader.CheckCount(count, 4);
    _pool.resize(size_t(count));
    for (size_t i = 0; i < _pool.size(); i++) {
        const int32_t length = reader.I32();
        // An empty text has neither the second length nor bytes behind it; its piece keeps size 0.
        if (length <= 0)
            continue;
        const int32_t again = reader.I32();
        if (again != length)
            throw DataFormatError(Format("Dizge {0}: uzunluklar uyuşmuyor ({1} / {2}).", i, length, again));
        _pool[i] = {size_t(reader.Position), size_t(length)};
        reader.Take(length);
    }
    _texts = std::make_shared<TextCache>(_pool.size());
}

namespace {

// Goes through the damaged row once more, field by field, so that the error arises at the very
// field that is wrong or cut off. Call it only for a row that doesn't fit into the data, as the
// last loop ends by the reader's error alone.
[[noreturn]] void ThrowDamagedRow(ByteReader& reader, size_t row)
{
    const int32_t size = reader.I32();
    if (size < 0)
        throw DataFormatError(Format("Satır {0}: veri boyu {1}.", row, size));
    reader.CheckCount(size, 1);
    reader.Take(size);
    for (;;)
        reader.U16();    // up to the offset that is missing
}

}

/// Large tables spend their time here. Where a row begins is known only from the size of the one before.
void ExcelBinTable::ReadRows(ByteReader& reader)
{
    const uint32_t count = reader.U32();
    // The size of a row with empty data: with 3 columns 4 + 2 * 3 = 10 bytes, so a row with 8
    // bytes of data takes 18.
    const int64_t withoutData = int64_t(SizeBytes) + int64_t(OffsetBytes) * _columnCount;
    reader.CheckCount(count, withoutData);
    _rows.resize(count);
    const char* data = reader.Data.data();
    // The last place where a row can begin. With 100 bytes and 10 for an empty row it is 90, and a
    // row at 80 may hold at most 10 bytes of data.
    const int64_t last = reader.Length() - withoutData;
    int64_t at = reader.Position;
    for (size_t row = 0; row < count; row++) {
        // The place is tested before the size is read, as fewer than 4 bytes may be left; -1 then
        // leads to the error below.
        const int32_t size = at <= last ? ValueAt<int32_t>(data + at) : -1;
        if (size < 0 || size > last - at) {
            reader.Position = at;
            ThrowDamagedRow(reader, row);
        }
        _rows[row] = size_t(at);
        at += withoutData + size;
    }
    // The loop went past the reader, which must catch up for Read to see what is left over.
    reader.Position = at;
}

// Doesn't test the row number; Cell and GetInt64 do so before they call it. A row at 100 with 8
// bytes of data has its data at 104 and its offsets at 112.
ExcelBinTable::RowPlace ExcelBinTable::Row(int32_t row) const
{
    const char* at = _data.data() + _rows[size_t(row)];
    const size_t size = ValueAt<uint32_t>(at);
    return {at + SizeBytes, size, at + SizeBytes + size};
}

uint16_t ExcelBinTable::Offset(const RowPlace& row, int32_t col) const
{
    return ValueAt<uint16_t>(row.Offsets + size_t(col) * OffsetBytes);
}

const char* ExcelBinTable::Cell(int32_t row, int32_t col) const
{
    if (row < 0 || row >= RowCount())
        throw Base::ArgumentOutOfRange("row", Format("Satır sayısı {0}.", RowCount()));
    if (col < 0)
        throw Base::ArgumentOutOfRange("col");
    // A column beyond the grid counts as absent, so a table with fewer columns yields the caller's
    // defaults.
    if (col >= ColumnCount())
        return nullptr;
    const RowPlace place = Row(row);
    const uint16_t offset = Offset(place, col);
    if (offset == DefaultOffset)
        return nullptr;
    // Offsets aren't checked at loading, so a bad one shows only here. With 8 bytes of data, 4 is
    // the highest offset that passes.
    if (size_t(offset) + 4 > place.Size)
        throw DataFormatError(Format("Satır {0} sütun {1}: ofset {2} veri boyunu ({3}) aşıyor.", row, col, offset, place.Size));
    return place.Data + offset;
}

int32_t ExcelBinTable::GetInt(int32_t row, int32_t col, int32_t otherwise) const
{
    const char* cell = Cell(row, col);
    return cell ? ValueAt<int32_t>(cell) : otherwise;
}

uint32_t ExcelBinTable::GetUInt(int32_t row, int32_t col, uint32_t otherwise) const
{
    const char* cell = Cell(row, col);
    return cell ? ValueAt<uint32_t>(cell) : otherwise;
}

float ExcelBinTable::GetFloat(int32_t row, int32_t col, float otherwise) const
{
    const char* cell = Cell(row, col);
    return cell ? ValueAt<float>(cell) : otherwise;
}

std::string ExcelBinTable::GetString(int32_t row, int32_t col, std::string_view otherwise) const
{
    const char* cell = Cell(row, col);
    const int32_t index = cell ? ValueAt<int32_t>(cell) : -1;
    // The cell holds an index into the pool. Without a pool StringCount is 0, and the result is
    // `otherwise`.
    return index >= 0 && index < StringCount() ? GetPoolString(index) : std::string(otherwise);
}

int64_t ExcelBinTable::GetInt64(int32_t row, int32_t col, int64_t otherwise) const
{
    if (row < 0 || row >= RowCount() || col < 0 || col >= ColumnCount())
        return otherwise;
    const RowPlace place = Row(row);
    const uint16_t offset = Offset(place, col);
    if (offset == DefaultOffset)
        return otherwise;
    // Cell vouches for 4 bytes only, so this getter finds its place itself and asks for 8.
    if (size_t(offset) + 8 > place.Size)
        throw DataFormatError(Format("Satır {0} sütun {1}: 8 baytlık hücre veri boyunu ({2}) aşıyor.", row, col, place.Size));
    return ValueAt<int64_t>(place.Data + offset);
}

std::string ExcelBinTable::GetPoolString(int32_t index) const
{
    // Comes first because it tests the index: the cache doesn't, and is null in a table without a
    // pool.
    const std::string_view bytes = GetPoolBytes(index);
    return _texts->Get(size_t(index), [&] { return Formats::Text::Gbk::DecodeCString(bytes); });
}

std::string_view ExcelBinTable::GetPoolBytes(int32_t index) const
{
    if (index < 0 || index >= StringCount())
        throw Base::ArgumentOutOfRange("index");
    const Piece& piece = _pool[size_t(index)];
    // The view points into the table's own data and must not outlive it.
    return std::string_view(_data).substr(piece.At, piece.Size);
}

std::optional<int32_t> ExcelBinTable::TryFindRowById(uint32_t id) const
{
    // If there are index tables, they alone decide; an id they don't cover isn't searched for in
    // the id column.
    if (!_indexTables.empty())
        return IndexTable::Find(_indexTables, id, RowCount());
    if (_idColumn < 0)
        return std::nullopt;
    const auto& rows = _rowById.Get([&] {
        std::unordered_map<uint32_t, int32_t> map;
        // Of several rows with the same id the first stays, as emplace doesn't replace. Rows
        // without an id share the key NoRow.
        for (int32_t row = 0; row < RowCount(); row++)
            map.emplace(GetUInt(row, _idColumn, NoRow), row);
        return map;
    });
    const auto found = rows.find(id);
    return found == rows.end() ? std::nullopt : std::optional(found->second);
}
}
