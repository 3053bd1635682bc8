/*
 * Builds the file image in one pass over the entries, growing the table and the data side by side
 * and joining them behind the header at the end.
 */
#include "TestData/IdxFile.h"

#include "TestData/ByteWriter.h"

namespace TestData {

std::string IdxFile::Bytes() const
{
    ByteWriter table, data;
    // The header takes 1160 bytes and each entry 196, so with two entries the data starts at 1552.
    const size_t dataStart = 1160 + Entries.size() * 196;
    for (const Entry& entry : Entries) {
        const uint32_t at = uint32_t(dataStart + data.Bytes.size());
        table.Padded(entry.Name, 128).U32(entry.Id).U32(entry.DataSize.value_or(uint32_t(entry.Data.size())));
        table.U32(entry.Offset.value_or(at)).Padded("", 56, char(0xCC));    // nobody reads the rest
        data.Raw(entry.Data);
    }
    ByteWriter file;
    file.U16(Major).U16(Minor).U32(uint32_t(Entries.size())).Padded(Folder, 128).U32(Caps).U32s({5, 6, 7});
    file.Padded("", 1008, char(0xCC)).Raw(table.Bytes).Raw(data.Bytes);
    return file.Bytes;
}

}
