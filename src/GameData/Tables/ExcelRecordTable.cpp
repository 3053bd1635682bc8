/*
 * Reads what stands before the rows of a record table and checks that nothing follows them;
 * between ReadHead and ReadEnd the caller must read exactly as many rows as ReadHead returned.
 */
#include "GameData/Tables/ExcelRecordTable.h"

namespace Zelk::GameData::Tables {

namespace {
constexpr uint32_t MaxVersion = 2;
constexpr int64_t SmallestRow = 4;
}

uint32_t RecordTableFrame::ReadHead(Formats::IO::ByteReader& reader)
{
    _version = reader.U32();
    if (_version > MaxVersion)
        throw Base::DataFormatError(Base::Format("Tablo sürümü {0} desteklenmiyor.", _version));
    // Version 0 has no such field, so the id column stays -1.
    if (_version != 0)
        _idColumn = reader.I32();
    _indexTables = ExcelBinTable::IndexTable::ReadAll(reader);
    const uint32_t rows = reader.U32();
    reader.CheckCount(rows, SmallestRow);
    return rows;
}

void RecordTableFrame::ReadEnd(const Formats::IO::ByteReader& reader)
{
    if (reader.Remaining() != 0)
        throw Base::DataFormatError(Base::Format("Tablo tam tüketilmedi: {0} bayt kaldı.", reader.Remaining()));
    _byteLength = reader.Position;
}

}
