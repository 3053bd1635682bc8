/*
 * Serialises a map as head, directory, tail and data, in that order. The directory holds an offset
 * and a length for each of 32 parts, with offsets counted from the start of the file. Head and
 * tail vary in length with the version, so both are built first and the start of the data follows
 * from their sizes.
 */
#include "TestData/MapFile.h"

#include "TestData/ByteWriter.h"

namespace TestData {

using Zelk::GameData::Maps::MapPart;

namespace {

constexpr char Unread = char(0xCC);

/// What stands before and behind the directory, by version. Fields that are kept hold their own numbers.
void WriteBeforeDirectory(ByteWriter& out, const MapFile& map)
{
    const uint32_t version = map.Version;
    out.U32s({version, 0, map.NameTextId, map.IntroTextId}).Padded("", version >= 20 ? 36 : 0, Unread);
    out.U32(0).I32(map.BlockStride).F32s({4, 5}).Padded("", 256, Unread);
    out.U32(7).Padded("", version >= 30 ? 12 : 0, Unread);
    out.U32s({map.RideForbidden, map.RadarMapId, 11, 12, 13}).Padded("", 40, Unread).U32s({15, 16});
    out.U32(1).U32s({1, map.MusicId, 1, 30});
    if (version >= 17)
        out.U32(1);
    if (version >= 19)
        out.U32(1).Padded("", version >= 24 ? 24 : version >= 22 ? 20 : 16, Unread);
}

void WriteBehindDirectory(ByteWriter& out, uint32_t version)
{
    if (version >= 21)
        out.Padded("", version >= 23 ? 20 : 16, Unread);
    if (version >= 26)
        out.Padded("", 28, Unread).F32s({100, 200}).U32(0xFF102030);
    if (version >= 28)
        out.Padded("", version >= 29 ? 32 : 16, Unread).U32s({1, 2, 3, 4, 5});
}

template <typename T>
std::string BytesOf(const std::vector<T>& values)
{
    return std::string(reinterpret_cast<const char*>(values.data()), values.size() * sizeof(T));
}

}

// The width must be a multiple of 4, because Cell and Height recover it as BlockStride * 4. A
// width of 16 gives a stride of 4, 256 cells and 17 * 17 = 289 heights.
MapFile::MapFile(int32_t width)
    : BlockStride(width / 4), Cells(size_t(width * width), Land), Altitude(size_t((width + 1) * (width + 1)))
{}

std::string MapFile::Bytes() const
{
    ByteWriter head, tail, directory, data;
    WriteBeforeDirectory(head, *this);
    WriteBehindDirectory(tail, Version);
    const size_t dataStart = head.Bytes.size() + 32 * 8 + tail.Bytes.size();

    std::map<MapPart, std::string> parts = Parts;
    // try_emplace leaves an entry that came from Parts alone, so bytes given there win over Cells
    // and Altitude.
    parts.try_emplace(MapPart::MU, BytesOf(Cells));
    parts.try_emplace(MapPart::Altitude, BytesOf(Altitude));
    for (int part = 0; part < 32; part++) {
        // A part that nobody supplied is created empty here and gets length 0.
        const std::string& bytes = parts[MapPart(part)];
        directory.U32(uint32_t(dataStart + data.Bytes.size())).U32(uint32_t(bytes.size()));
        data.Raw(bytes);
    }
    return head.Bytes + directory.Bytes + tail.Bytes + data.Bytes;
}

}
