/*
 * Turns the bytes of a map file into a GameMap. Read parses the header first, whose part table
 * says where each part lies, then opens a reader at every present part and lets ReadPart fill one
 * shared MapData. The width has to be known before any part is read, since the grids carry no size
 * of their own. Parts that GameMap has no use for go through SkipOpaquePart, which only moves the
 * reader on. After each part the reader must stand exactly at the part's end, so a layout read too
 * short or too long is reported.
 */
#include "GameData/Maps/GameMapReader.h"

#include "Base/Format.h"
#include "Formats/IO/ByteReader.h"
#include "Formats/IO/Within.h"

namespace Zelk::GameData::Maps {

using Base::DataFormatError;
using Base::Format;
using Formats::IO::ByteReader;

namespace {

// The longest side in cells. At four cells to a block, a BlockStride of 256 gives 1024 and passes,
// while 260 gives 1040 and is refused. This also bounds the grids, which grow with the square of
// the side.
constexpr int64_t MaxWidth = 1024;

/// What the reader gathers on its way through the parts.
struct MapData {
    // Counted in cells, not in blocks. Read sets it before the first part, because the grid sizes
    // and the size of MB follow from it.
    int64_t Width = 0;
    std::vector<MapCell> Cells;
    std::vector<uint16_t> Altitude;
    MapContent Content;
};

template <typename T>
std::vector<T> ReadGrid(ByteReader& reader, int64_t side)
{
    // The file holds no count for a grid, so the side alone decides how much is read. A side of 16
    // takes 256 items, whatever the size in the part table says; Read compares the two afterwards.
    return reader.Array<T>(side * side);
}

std::vector<int32_t> ReadI32s(ByteReader& reader, int64_t count)
{
    // A count of zero or less leaves the list empty, as the loop never starts.
    std::vector<int32_t> values;
    for (int64_t i = 0; i < count; i++)
        values.push_back(reader.I32());
    return values;
}

void ReadTerritories(ByteReader& reader, std::vector<Territory>& territories)
{
    const uint32_t count = reader.U32();
    // The 20 is the size of one record: five fields of four bytes. The check comes before the
    // loop, so the list does not start to grow for a count that fails it.
    reader.CheckCount(count, 20);
    // Braces evaluate their items from left to right, so the fields are read in file order.
    // Parentheses would not promise that; the other records here rely on the same rule.
    for (uint32_t i = 0; i < count; i++)
        territories.push_back({reader.U32(), reader.U32(), reader.I32(), reader.I32(), reader.F32()});
}

void ReadLinks(ByteReader& reader, std::vector<MapLink>& links)
{
    constexpr uint32_t versionWithPositions = 2;
    reader.U32();
    for (uint32_t left = reader.U32(); left > 0; left--) {
        MapLink link{.Version = reader.U32(), .LocalPinId = reader.U32(), .BlockX = reader.I32(), .BlockZ = reader.I32()};
        for (bool& direction : link.DirCaps)
            direction = reader.Flag32();
        // Each link has its own version, so links with and without positions may stand side by
        // side in one part. Below version 2 not even the count is stored.
        if (link.Version >= versionWithPositions) {
            const uint32_t positions = reader.U32();
            reader.CheckCount(positions, 8);
            for (uint32_t i = 0; i < positions; i++) {
                // Needs its own local: the arguments of emplace_back may be evaluated in either
                // order, which could swap the two numbers.
                const int32_t first = reader.I32();
                link.ExtraPositions.emplace_back(first, reader.I32());
            }
        }
        links.push_back(std::move(link));
    }
}

void ReadZones(ByteReader& reader, std::vector<MapZone>& zones)
{
    constexpr int64_t modifiers = 5;
    reader.U32();
    for (uint32_t left = reader.U32(); left > 0; left--) {
        MapZone zone{.Version = reader.U32(), .Id = reader.U32()};
        // The order of this list is the order in the file, so it must not be sorted differently.
        for (int32_t* side : {&zone.Left, &zone.Top, &zone.Right, &zone.Bottom})
            *side = reader.I32();
        zone.Attrib = reader.U32();
        zone.ResurrectScene = reader.U32();
        zone.ResurrectTerritory = reader.U32();
        // Zones of version 0 do not store this number. Reading it anyway would shift everything
        // behind it by four bytes.
        if (zone.Version != 0)
            zone.MusicId = reader.U32();
        const int32_t antiModify = reader.I32();
        reader.CheckCount(antiModify, 4);
        zone.AntiModify = ReadI32s(reader, antiModify);
        // Unlike the list before it, this one has no count in the file: five numbers follow for
        // every zone.
        zone.Modifiers = ReadI32s(reader, modifiers);
        zones.push_back(std::move(zone));
    }
}

void ReadStalls(ByteReader& reader, std::vector<MapStall>& stalls)
{
    reader.U32();
    const int32_t count = reader.I32();
    // One record is eight fields of four bytes, which makes the 32.
    reader.CheckCount(count, 32);
    for (int32_t i = 0; i < count; i++)
        stalls.push_back(
            {reader.U32(), reader.F32(), reader.F32(), reader.F32(), reader.F32(), reader.F32(), reader.I32(), reader.U32()});
}

void ReadWaters(ByteReader& reader, std::vector<MapWater>& waters)
{
    // The count is a single byte, so a map has at most 255 waters.
    for (uint8_t left = reader.U8(); left > 0; left--)
        waters.push_back({reader.U32(), reader.U8(), reader.U32(), reader.F32(), reader.I32()});
}

void ReadFlyPaths(ByteReader& reader, std::vector<FlyPath>& paths)
{
    const uint32_t count = reader.U32();
    // This number is stored only if there are paths. An empty part ends right after its count, and
    // reading on would run past its end.
    if (count != 0)
        reader.U32();
    for (uint32_t i = 0; i < count; i++) {
        // The count stands before the line id but is needed after it, so it is kept until the id
        // has been read.
        const uint32_t points = reader.U32();
        FlyPath path{.LineId = reader.I32()};
        reader.CheckCount(points, 20);
        for (uint32_t p = 0; p < points; p++)
            path.Points.push_back({reader.I32(), reader.F32(), reader.Vec3()});
        paths.push_back(std::move(path));
    }
}

TravelArea ReadTravelArea(ByteReader& reader)
{
    // The version decides which fields follow. Version 0 goes straight to the points, version 1
    // adds Cycle, 2 and 3 add FollowPos and some skipped bytes, and from 4 on Type comes ahead of
    // Cycle while the skipped bytes are gone.
    TravelArea area{.Version = reader.U32(), .Id = reader.I32()};
    if (area.Version >= 4)
        area.Type = reader.I32();
    if (area.Version >= 1)
        area.Cycle = reader.Flag32();
    if (area.Version >= 2)
        area.FollowPos = reader.Flag32();
    // Four bytes in version 2, eight in version 3, none in the others.
    if (area.Version == 2 || area.Version == 3)
        reader.Skip(area.Version == 2 ? 4 : 8);
    const uint32_t points = reader.U32();
    reader.CheckCount(points, 8);
    for (uint32_t i = 0; i < points; i++)
        area.Points.push_back({reader.F32(), reader.F32()});
    return area;
}

std::vector<TravelArea> ReadTravelAreas(ByteReader& reader)
{
    std::vector<TravelArea> areas;
    reader.U32();
    for (uint32_t left = reader.U32(); left > 0; left--)
        areas.push_back(ReadTravelArea(reader));
    return areas;
}

void SkipDiffuseInfo(ByteReader& reader)
{
    constexpr uint8_t knownVersion = 2;
    if (const uint8_t version = reader.U8(); version != knownVersion)
        throw DataFormatError(Format("Diffuse bilgisi sürümü {0} (2 bekleniyordu).", version));
    // An entry that starts with zero is just those two bytes. Any other is followed by a length
    // and that many bytes, so an entry with length 10 takes 14 in all.
    for (uint16_t left = reader.U16(); left > 0; left--)
        if (reader.U16() != 0)
            reader.Skip(reader.U16());
}

/// The fields of an object behind its type and length.
void ReadObjectFields(ByteReader& reader, SceneObjectRecord& object)
{
    constexpr float anglePerStep = 0.024543693f;    // 256 steps make a full turn
    object.CrVersion = reader.U8();
    object.Crid = reader.U32();
    object.Version = reader.U8();
    object.ActorId = reader.U32();
    // Positions are stored as whole steps, with the height last and unsigned: an X of 200 becomes
    // 10 units, a Y of 20000 becomes 100.
    object.QuantizedPosition.X = float(reader.I16()) * MapSpace::ObjectPosStep;
    object.QuantizedPosition.Z = float(reader.I16()) * MapSpace::ObjectPosStep;
    object.QuantizedPosition.Y = float(reader.U16()) * MapSpace::AltitudeStep;
    // Up to version 11 the angle is a float, from 12 to 15 one signed byte, and later it is absent
    // here. A byte of 64 gives about 1.5708, a quarter turn, and 192 is taken as -64, a quarter
    // turn the other way.
    if (object.Version <= 11)
        object.Dir = reader.F32();
    else if (object.Version <= 15)
        object.Dir = float(int8_t(reader.U8())) * anglePerStep;
    object.Root = reader.Matrix();
    object.MeshIndex = reader.U8();
    object.PlayAni = reader.U8();
    object.FixedAniPos = reader.F32();
    object.ScalingRef = reader.F32();

    object.DiffuseCount = reader.U8();
    // DiffuseCount counts per group. With a count of 3, version 11 has 12 infos to pass over and
    // version 10 has 6.
    const int32_t groups = object.Version >= 11 ? 4 : 2;
    for (int32_t left = groups * object.DiffuseCount; left > 0; left--)
        SkipDiffuseInfo(reader);

    if (object.Version >= 14)
        object.MapFlag = reader.U32();
    // In version 15 this float replaces the angle from the byte above, which still had to be read
    // to keep the place.
    if (object.Version >= 15) {
        object.Dir = reader.F32();
        object.DirX = reader.F32();
        object.DirZ = reader.F32();
        object.Scaling = reader.Vec3();
    }
}

std::vector<SceneObjectRecord> ReadObjects(ByteReader& reader, uint32_t count)
{
    // The type and the length, four bytes each, are the least that an object takes.
    reader.CheckCount(count, 8);
    std::vector<SceneObjectRecord> objects;
    for (uint32_t i = 0; i < count; i++) {
        SceneObjectRecord object{.ObjType = reader.I32()};
        const uint32_t length = reader.U32();
        // Checked before the fields are read, so that the end computed from the length lies within
        // the data.
        if (length > reader.Remaining())
            throw DataFormatError(Format("Nesne {0}: uzunluk {1} kalanı aşıyor.", i, length));
        const int64_t end = reader.Position + length;
        ReadObjectFields(reader, object);
        if (reader.Position > end)
            throw DataFormatError(Format("Nesne {0}: kayıt uzunluğu {1} aşıldı.", i, length));
        // What the known fields leave over is kept and not dropped. If the length is 200 and the
        // fields took 180, Tail gets 20 bytes, and the next object starts at the right place.
        object.Tail = reader.Take(end - reader.Position);
        objects.push_back(std::move(object));
    }
    return objects;
}

void SkipWaterColors(ByteReader& reader)
{
    constexpr int64_t tileSide = 256;
    reader.U8();
    const int64_t width = reader.I32(), height = reader.I32();
    // Rounds up on both axes, so a partly filled tile counts as a whole one: 300 by 256 gives 2
    // times 1 tiles.
    const int64_t tiles = ((width + tileSide - 1) / tileSide) * ((height + tileSide - 1) / tileSide);
    for (int64_t i = 0; i < tiles; i++) {
        reader.U8();
        reader.I32();
        reader.I32();
        const int64_t first = reader.U16(), second = reader.U16();
        // With a zero in the first number the tile ends here, whatever the second one holds.
        if (first != 0)
            reader.Skip(4 * (first + second) + 1024);
    }
}

void SkipStaticObjects(ByteReader& reader)
{
    // The flag stands at the front, but the list it announces comes last, so it is remembered
    // until then.
    const bool hasThirdList = reader.Bool8();
    reader.Skip(16);
    reader.Skip(reader.I32());
    reader.Skip(int64_t(reader.I32()) * 36);
    if (hasThirdList)
        reader.Skip(int64_t(reader.I32()) * 8);
}

/// A part that nothing here needs: only its length is checked.
void SkipOpaquePart(ByteReader& reader, const MapPartInfo& part, int64_t width)
{
    // Positions count from the start of the file, not of the part, so this can be assigned to the
    // reader directly.
    const int64_t end = int64_t(part.Offset) + part.Size;
    switch (part.Part) {
    case MapPart::MB: {
        constexpr uint32_t knownVersion = 7;
        if (const uint32_t version = reader.U32(); version != knownVersion)
            throw DataFormatError(Format("MB sürümü {0} (7 bekleniyordu).", version));
        // Width divided by four is the side in blocks, at 46 bytes a block. A width of 64 gives 16
        // times 16 blocks and 11776 bytes.
        reader.Skip((width / 4) * (width / 4) * 46);
        break;
    }
    case MapPart::Light:
        reader.U32();
        reader.I32();
        reader.Skip(48);
        reader.Skip(int64_t(reader.U32()) * 112);
        reader.Skip(24);
        break;
    case MapPart::RadarMap: {
        reader.U32();
        const int64_t count = reader.U32();
        reader.Skip(12);
        reader.Skip(count * 4);
        break;
    }
    case MapPart::BlockGroup: {
        reader.U32();
        const int64_t side = reader.I32();
        // The square of a 32-bit side fits in 64 bits, but times 24 it may not. Capping it at the
        // length of the data keeps the product in range.
        reader.Skip(std::min(side * side, reader.Length()) * 24);
        break;
    }
    case MapPart::RoleLight:
        reader.U32();
        reader.Skip(60);
        reader.Skip(int64_t(reader.U16()) * 44);
        break;
    case MapPart::WaterColorMB: SkipWaterColors(reader); break;
    case MapPart::QtStaticObj: SkipStaticObjects(reader); break;
    case MapPart::GrassInstance:
        reader.U8();
        reader.U16();
        // The rest has no layout here, so the reader jumps to the end that the part table gives.
        // That also satisfies the position check in Read.
        reader.Position = end;
        break;
    case MapPart::Cloud:
        reader.U16();
        reader.Skip(12);
        reader.U8();
        reader.Position = end;
        break;
    case MapPart::Spindrift:
    case MapPart::Shatter:
    case MapPart::FreeFire:
    case MapPart::Birds:
    case MapPart::Fish:
    case MapPart::AniGrassInstance: reader.Position = end; break;
    default: throw DataFormatError(Format("Bilinmeyen/beklenmeyen part {0}.", part.ToString()));
    }
}

void ReadPart(ByteReader& reader, const MapPartInfo& part, MapData& map)
{
    MapContent& content = map.Content;
    switch (part.Part) {
    case MapPart::MU: map.Cells = ReadGrid<MapCell>(reader, map.Width); break;
    // Heights belong to the corners of the cells, so there is one more per side: 16 cells need 17
    // heights.
    case MapPart::Altitude: map.Altitude = ReadGrid<uint16_t>(reader, map.Width + 1); break;
    case MapPart::MuWeight: content.MuWeights = ReadGrid<uint8_t>(reader, map.Width); break;
    case MapPart::FindPathFlag: {
        const uint32_t count = reader.U32();
        reader.CheckCount(count, 1);
        const std::string_view flags = reader.Take(count);
        content.FindPathFlags.assign(flags.begin(), flags.end());
        break;
    }
    case MapPart::Territory: ReadTerritories(reader, content.Territories); break;
    case MapPart::LinkInfo: ReadLinks(reader, content.Links); break;
    case MapPart::Zone: ReadZones(reader, content.Zones); break;
    case MapPart::Stall: ReadStalls(reader, content.Stalls); break;
    case MapPart::Water: ReadWaters(reader, content.Waters); break;
    case MapPart::FlyPath: ReadFlyPaths(reader, content.FlyPaths); break;
    case MapPart::TravelArea: content.TravelAreas = ReadTravelAreas(reader); break;
    case MapPart::ClientNpcTerritory: content.ClientNpcTerritories = ReadTravelAreas(reader); break;
    // The count is read while the arguments are prepared, so the reader already stands at the
    // first object when ReadObjects starts.
    case MapPart::Unit: content.Units = ReadObjects(reader, reader.U32()); break;
    case MapPart::ServerBuilding:
        reader.U32();
        content.ServerBuildings = ReadObjects(reader, reader.U32());
        break;
    // The kind is noted only after the skip has succeeded. A kind unknown there throws, so it
    // never gets into the list.
    default: SkipOpaquePart(reader, part, map.Width); content.OpaqueParts.push_back(part.Part);
    }
}

}

GameMap GameMapReader::Read(std::string_view data, std::string_view name)
{
    MapHeader header = ReadHeader(data);
    // Widened before the multiplication, so that a huge stride cannot overflow and slip past the
    // range check below.
    MapData map{.Width = int64_t(header.BlockStride) * MapSpace::CellsPerBlock};
    if (header.BlockStride % 4 != 0 || map.Width < 1 || map.Width > MaxWidth)
        throw DataFormatError(Format("{0}: geçersiz harita kenarı {1} (BlockStride {2}).", name, map.Width, header.BlockStride));

    for (const MapPartInfo& part : header.Parts) {
        if (!part.Present())
            continue;
        // Added up in 64 bits, because offset and size near the 32-bit limit would wrap around to
        // a small end.
        const int64_t end = int64_t(part.Offset) + part.Size;
        // A part may start right behind the header but not inside it, and may end exactly at the
        // end of the file.
        if (part.Offset < uint32_t(header.ByteSize) || end > int64_t(data.size()))
            throw DataFormatError(Format("{0}: {1} dosya sınırı dışında (uzunluk {2}).", name, part.ToString(), data.size()));

        // The reader sees the file beyond the part as well, so reading past the part does not fail
        // by itself. The position check after ReadPart catches that.
        ByteReader reader(data, part.Offset);
        Formats::IO::Within([&] { return Format("{0}: {1} part'ı okunamadı", name, NameOf(part.Part)); },
                            [&] { ReadPart(reader, part, map); });
        if (reader.Position != end)
            throw DataFormatError(Format("{0}: {1} part'ı tam tüketilmedi (konum {2}, beklenen bitiş {3}).", name,
                                         NameOf(part.Part), reader.Position, end));
    }
    // A map cannot do without cells and heights. Other parts may be absent and then leave their
    // lists empty.
    for (const MapPart required : {MapPart::MU, MapPart::Altitude})
        if (!header.GetPart(required).Present())
            throw DataFormatError(std::string(name) + (required == MapPart::MU ? ": MU part'ı yok." : ": ALTITUDE part'ı yok."));
    return GameMap(std::string(name), std::move(header), std::move(map.Cells), std::move(map.Altitude), std::move(map.Content));
}

std::vector<MapLink> GameMapReader::ReadLinkInfo(std::string_view part)
{
    // Takes the bytes of the part alone, without header or offset. Bytes behind the last link are
    // left unread.
    ByteReader reader(part);
    std::vector<MapLink> links;
    ReadLinks(reader, links);
    return links;
}

MapHeader GameMapReader::ReadHeader(std::string_view data)
{
    ByteReader reader(data);
    MapHeader header;
    const uint32_t version = header.Version = reader.U32();
    // Comes before the other fields, since the version decides which of them exist.
    if (version > MaxVersion)
        throw DataFormatError(Format("Desteklenmeyen harita sürümü {0} (≤{1}).", version, MaxVersion));
    reader.U32();
    header.NameTextId = reader.U32();
    header.IntroTextId = reader.U32();
    if (version >= 20)
        reader.Skip(36);

    reader.U32();
    header.BlockStride = reader.I32();
    header.BlockWidth = reader.F32();
    header.BlockHeight = reader.F32();
    // The four fields just read are 16 bytes of this block, so 256 of its 272 remain.
    reader.Skip(TerrainInitSize - 16);

    header.SkyHoxId = reader.U32();
    if (version >= 30)
        reader.Skip(12);
    header.RideForbidden = reader.Flag32();
    header.RadarMapId = reader.U32();
    header.BuiltRace = reader.I32();
    header.Region = reader.I32();
    header.MapSpaceType = reader.I32();
    reader.Skip(40);
    header.TerrainDetailTextureId = reader.U32();
    header.LockWeather = reader.I32();

    const uint32_t musics = reader.U32();
    reader.CheckCount(musics, 16);
    for (uint32_t i = 0; i < musics; i++)
        header.Musics.push_back({reader.U32(), reader.U32(), reader.U32(), reader.U32()});

    if (version >= 17)
        header.UseSky = reader.Flag32();
    if (version >= 19) {
        header.UseSkyDome = reader.Flag32();
        // Versions 19 to 21 skip 16 bytes, 22 and 23 skip 20, later ones 24.
        reader.Skip(version >= 24 ? 24 : version >= 22 ? 20 : 16);
    }
    // The table has no kinds in it: the place of an entry is its kind. Absent parts have an entry
    // too.
    for (int32_t part = 0; part < MapPartCount; part++)
        header.Parts.push_back({MapPart(part), reader.U32(), reader.U32()});
    if (version >= 21)
        reader.Skip(version >= 23 ? 20 : 16);
    if (version >= 26) {
        reader.Skip(28);
        header.FogMin = reader.F32();
        header.FogMax = reader.F32();
        header.FogColor = reader.U32();
    }
    if (version >= 28) {
        // Together with the next skip this is 16 bytes in version 28 and 32 from 29 on.
        reader.Skip(version >= 29 ? 20 : 4);
        reader.Skip(12);
        header.BlendTextureIds = reader.U32Array(5);
    }
    // Must stay the last step. Read takes this as the lowest offset at which a part may begin.
    header.ByteSize = int32_t(reader.Position);
    return header;
}

}
