/*
 * Unpacks the walkable heights above a map's terrain and interpolates them for a position. Parse
 * checks the header, inflates the body and reads it cell by cell into three flat lists: cells
 * point to a run of patches, and patches to a run of heights. TryHeight finds the cell by its key,
 * then takes the highest patch whose box holds the position. PieceHeight does the interpolation
 * for it and for Cells.
 */
#include "Game/Map/ZelkWalkSurface.h"

#include "Base/Bytes.h"
#include "Base/Compression.h"
#include "Base/Switch.h"
#include "Formats/IO/ByteReader.h"
#include "Game/Map/MapFile.h"
#include "GameData/Maps/MapSpace.h"

namespace Zelk::Game {

using Base::DataFormatError;
using Base::Format;
using Formats::IO::ByteReader;

namespace {

// A stored 200 is a height of 1.
constexpr float HeightStep = 0.005f;
constexpr uint16_t WholeCell = 4096;    // parts that a patch's box counts in
// The top bit of a cell's word is its tag, and the other 31 are its key.
constexpr uint32_t WalkTagBit = 1u << 31;
// Bytes a cell takes: in version 2 a word and four heights of two bytes, 4 + 8; in version 3 at
// least a word and the patch count, 4 + 1.
constexpr int64_t CellSize2 = 12, SmallestCell3 = 5;

/// The first `length` bytes of what is packed from `offset` on.
std::string Inflate(std::string_view bytes, size_t offset, int64_t length)
{
    // Checked before unpacking, so that a damaged length never reaches the inflater.
    if (length < 0 || length > int64_t(Base::MostUnpacked))
        throw DataFormatError(Format("gövde kısa ({0}/{1})", 0, length));
    std::string body = Base::GunzipStart(bytes.substr(offset), size_t(length));
    if (int64_t(body.size()) < length)
        throw DataFormatError(Format("gövde kısa ({0}/{1})", body.size(), length));
    return body;
}

}

const Base::Switch withoutWalkSurface("-zelkNoWalkSurface", "feet follow the ground alone, not bridges and stairs");

bool ZelkWalkSurface::Disabled() { return withoutWalkSurface.IsGiven(); }

std::shared_ptr<ZelkWalkSurface> ZelkWalkSurface::Load(const std::string& map)
{
    return Disabled() ? nullptr : LoadIgnoringSwitch(map);
}

std::shared_ptr<ZelkWalkSurface> ZelkWalkSurface::LoadIgnoringSwitch(const std::string& map)
{
    return LoadMapFile<ZelkWalkSurface>("WalkSurface", map, "yapı yüzeyi");
}

ZelkWalkSurface ZelkWalkSurface::Parse(std::string map, std::string_view bytes)
{
    const bool isV2 = bytes.starts_with("PWS2");
    if (bytes.size() < 12 || (!isV2 && !bytes.starts_with("PWS3")))
        throw DataFormatError("PWS2/PWS3 başlığı yok");
    if (!isV2 && bytes.size() < 20)
        throw DataFormatError("PWS3 başlığı kısa");

    ZelkWalkSurface surface;
    surface.Map = std::move(map);
    surface.Version = isV2 ? 2 : 3;
    surface._width = Base::Load<int32_t>(bytes, 4);
    const int64_t cells = Base::Load<int32_t>(bytes, 8);
    if (isV2) {
        // Version 2 stores no body length; it follows from the cell count.
        const std::string body = Inflate(bytes, 12, cells * CellSize2);
        ByteReader in(body);
        surface.ReadCells2(in, cells);
        return surface;
    }
    const int64_t patches = Base::Load<int32_t>(bytes, 12);
    const std::string body = Inflate(bytes, 20, Base::Load<int32_t>(bytes, 16));
    ByteReader in(body);
    surface.ReadCells3(in, cells);
    // The patches read must match the header's number and use up the body exactly, otherwise the
    // cells were read out of step.
    if (int64_t(surface._patches.size()) != patches || in.Remaining() != 0)
        throw DataFormatError(
            Format("parça/bayt sayısı tutmuyor ({0}/{1}, {2}/{3})", surface._patches.size(), patches, in.Position, in.Length()));
    return surface;
}

void ZelkWalkSurface::ReadCells2(ByteReader& in, int64_t count)
{
    in.CheckCount(count, CellSize2);
    for (int64_t i = 0; i < count; i++) {
        AddCell(in.U32(), 1);
        // The patch keeps its default density of 1, so it has just the four corner heights, and
        // its box is the whole cell.
        AddHeights(in, {.MaxX = WholeCell, .MaxZ = WholeCell});
    }
}

void ZelkWalkSurface::ReadCells3(ByteReader& in, int64_t count)
{
    in.CheckCount(count, SmallestCell3);
    for (int64_t i = 0; i < count; i++) {
        const uint32_t word = in.U32();
        const uint8_t patches = in.U8();
        // Must come before the cell's patches are added, because it notes the present end of the
        // patch list as their start.
        AddCell(word, patches);
        for (int p = 0; p < patches; p++) {
            Patch patch;
            patch.Density = in.U8();
            patch.MinX = in.U16();
            patch.MinZ = in.U16();
            patch.MaxX = in.U16();
            patch.MaxZ = in.U16();
            // PieceHeight divides the cell into this many pieces and clamps to one less, so 0
            // would leave it no valid range.
            if (patch.Density == 0)
                throw DataFormatError(Format("ızgara derecesi {0}", patch.Density));
            AddHeights(in, patch);
        }
    }
}

void ZelkWalkSurface::AddCell(uint32_t word, uint32_t patches)
{
    const uint32_t key = word & ~WalkTagBit;
    const auto [place, isNew] = _places.emplace(key, uint32_t(_cells.size()));
    if (isNew)
        _cells.push_back({.Key = key});
    CellPatches& cell = _cells[place->second];
    // When a key comes again, the later patches replace the earlier ones, but the tag stays set
    // once either had it.
    cell.First = uint32_t(_patches.size());
    cell.Count = patches;
    cell.WalkTag |= (word & WalkTagBit) != 0;
}

void ZelkWalkSurface::AddHeights(ByteReader& in, Patch patch)
{
    // Density counts the pieces along a side, so there is one more height than that: density 4 has
    // 5 * 5 = 25 heights in 50 bytes.
    const int count = (patch.Density + 1) * (patch.Density + 1);
    const std::string_view heights = in.Take(2 * count);
    patch.FirstHeight = uint32_t(_heights.size());
    for (int i = 0; i < count; i++)
        _heights.push_back(Base::Load<uint16_t>(heights, size_t(2 * i)));
    _patches.push_back(patch);
}

std::optional<float> ZelkWalkSurface::TryHeight(float x, float z) const
{
    const int64_t cx = GameData::Maps::MapSpace::ToCell(x), cz = GameData::Maps::MapSpace::ToCell(z);
    if (cx < 0 || cz < 0 || cx >= _width || cz >= _width)
        return std::nullopt;
    const int64_t key = cx + cz * _width;
    // Stored keys have 31 bits. A larger one is turned away before the cast could cut it down to
    // some other cell's key.
    const auto place = key < WalkTagBit ? _places.find(uint32_t(key)) : _places.end();
    if (place == _places.end())
        return std::nullopt;

    const CellPatches& cell = _cells[place->second];
    const float fx = x - float(cx), fz = z - float(cz);
    std::optional<float> highest;
    for (uint32_t k = cell.First; k < cell.First + cell.Count; k++) {
        const Patch& patch = _patches[k];
        const float px = fx * WholeCell, pz = fz * WholeCell;
        // Borders belong to the box, so where two patches touch, both count. The middle of a cell
        // is at 2048.
        if (px >= patch.MinX && px <= patch.MaxX && pz >= patch.MinZ && pz <= patch.MaxZ)
            highest = std::max(highest.value_or(0), PieceHeight(k, fx, fz));
    }
    return highest;
}

float ZelkWalkSurface::PieceHeight(size_t patch, float fx, float fz) const
{
    const Patch& p = _patches.at(patch);
    const int g = p.Density;
    const float gx = float(g) * fx, gz = float(g) * fz;
    // The clamp keeps the far edge inside the last piece: with g = 4 and fx = 1, gx is 4, i
    // becomes 3 and tx 1, which reads the last height and none beyond the row.
    const int i = std::clamp(int(gx), 0, g - 1), j = std::clamp(int(gz), 0, g - 1);
    const float tx = gx - float(i), tz = gz - float(j);
    // Rows are g + 1 heights long. With g = 4, i = 1 and j = 2 this starts at height 11, and the
    // row behind it at 16.
    const uint16_t* row = &_heights[p.FirstHeight + size_t(j * (g + 1) + i)];
    const auto along = [tx](const uint16_t* at) { return float(at[0]) + tx * float(at[1] - at[0]); };
    // Blends along x in both rows, then between the rows along z.
    return ((1 - tz) * along(row) + tz * along(row + g + 1)) * HeightStep;
}

std::vector<ZelkWalkSurface::Cell> ZelkWalkSurface::Cells() const
{
    std::vector<Cell> cells;
    // At least 1, so that the division below works for a width of 0.
    const uint32_t width = uint32_t(std::max(_width, 1));
    for (const CellPatches& patches : _cells) {
        Cell cell{int32_t(patches.Key % width), int32_t(patches.Key / width), 0, 0, 0, 0, patches.WalkTag};
        // Below any stored height, so even a patch lying flat at 0 is taken. On a tie the earlier
        // patch stays.
        float highest = -1;
        for (uint32_t k = patches.First; k < patches.First + patches.Count; k++) {
            // Taken at the cell's corners whatever the patch's box covers.
            const float h00 = PieceHeight(k, 0, 0), h10 = PieceHeight(k, 1, 0), h01 = PieceHeight(k, 0, 1),
                        h11 = PieceHeight(k, 1, 1);
            const float top = std::max({h00, h10, h01, h11});
            if (top <= highest)
                continue;
            highest = top;
            cell.H00 = h00, cell.H10 = h10, cell.H01 = h01, cell.H11 = h11;
        }
        if (patches.Count > 0)
            cells.push_back(cell);
    }
    return cells;
}

}
