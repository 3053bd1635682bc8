/*
 * Tests the reader that turns the bytes of a map file into a GameMap, part by part. MapFile
 * produces a small valid map, 16 cells wide, and a test replaces one part with bytes from
 * ByteWriter or changes the version. The reader checks the header, then the required parts, and
 * then each part's own layout, which may depend on a version number inside it. Parts it doesn't
 * interpret are still walked through and listed as opaque. Error texts contain byte positions, so
 * they depend on the sizes that MapFile writes.
 */
#include "GameData/Maps/GameMapReader.h"

#include "Base/Files.h"
#include "TestData/ByteWriter.h"
#include "TestData/ErrorOf.h"
#include "TestData/MapFile.h"

#include <gtest/gtest.h>

using TestData::ByteWriter;
using TestData::ErrorOf;
using TestData::MapFile;
using namespace Zelk::GameData::Maps;

namespace {

GameMap ReadWith(MapPart part, const ByteWriter& bytes, uint32_t version = 31)
{
    // MapFile brings the parts the reader insists on, so the test supplies just the one it is
    // about.
    MapFile file;
    file.Version = version;
    file.Parts[part] = bytes.Bytes;
    return GameMapReader::Read(file.Bytes(), "test.map");
}

std::string ErrorWith(MapPart part, const ByteWriter& bytes)
{
    return ErrorOf([&] { ReadWith(part, bytes); });
}

/// An object up to its diffuse information, without the length before it.
ByteWriter ObjectFields(uint8_t version, uint8_t diffuseCount = 0)
{
    ByteWriter fields;
    // The three short numbers are x, z and height. In the result 200 and -40 are divided by 20 and
    // 1000 by 200, which gives the position (10, 5, -2).
    fields.U8(1).U32(900).U8(version).U32(41).I16(200).I16(-40).U16(1000);
    // The direction is a float up to version 11 and a single byte from 12 to 15. From 16 on it
    // isn't stored here but follows later.
    if (version <= 11)
        fields.F32(1.5f);
    else if (version <= 15)
        fields.U8(0xC0);
    // Sixteen different values make a swapped row and column visible: M12 has to be 2, the second
    // one stored.
    for (int i = 1; i <= 16; i++)
        fields.F32(float(i));
    return fields.U8(2).U8(3).F32s({4, 5}).U8(diffuseCount);
}

ByteWriter Objects(const std::vector<ByteWriter>& objects)
{
    ByteWriter part;
    part.U32(uint32_t(objects.size()));
    // The length before each object lets the reader keep bytes it doesn't know and notice when the
    // fields run past the end.
    for (const ByteWriter& object : objects)
        part.I32(0).U32(uint32_t(object.Bytes.size())).Raw(object.Bytes);
    return part;
}

}

TEST(GameMapReader, EachVersionHasItsHeader)
{
    // Versions 16 to 31 are tried one by one because fields were added at several steps; 0 stands
    // for the early layouts.
    for (const uint32_t version : {0, 16, 17, 18, 19, 20, 21, 22, 23, 24, 25, 26, 27, 28, 29, 30, 31}) {
        MapFile file;
        file.Version = version;
        const std::string bytes = file.Bytes();
        const GameMap map = GameMapReader::Read(bytes, "test.map");
        const MapHeader& header = map.Header();
        // The first part follows the header directly, so its offset shows whether the reader took
        // exactly the header's bytes.
        EXPECT_EQ(header.ByteSize, int32_t(header.GetPart(MapPart::MU).Offset)) << version;
        EXPECT_EQ(header.NameTextId, 3u);
        EXPECT_EQ(header.SkyHoxId, 7u);
        EXPECT_TRUE(header.RideForbidden);
        EXPECT_EQ(header.MapSpaceType, 13);
        EXPECT_EQ(header.LockWeather, 16);
        ASSERT_EQ(header.Musics.size(), 1u);
        EXPECT_EQ(header.Musics[0].IntervalSeconds, 30u);
        EXPECT_EQ(header.UseSky, version >= 17);
        EXPECT_EQ(header.UseSkyDome, version >= 19);
        EXPECT_EQ(header.FogMax, version >= 26 ? 200 : 0);
        EXPECT_EQ(header.BlendTextureIds.size(), version >= 28 ? 5u : 0u);
        // The header can be read from its own bytes alone, with no part behind it.
        EXPECT_EQ(GameMapReader::ReadHeader(bytes.substr(0, size_t(header.ByteSize))).FogColor, header.FogColor);
    }
}

TEST(GameMapReader, ReadsCellsAndHeightsRowByRow)
{
    MapFile file;
    file.Cell(2, 1) = 0x12345678;
    // Sixteen cells have seventeen vertices in a row, so 16 is the last column. The stored 2000 is
    // read as 2000 / 200 = 10.
    file.Height(16, 3) = 2000;
    // There is one weight per cell, 16 × 16 = 256. 200 doesn't fit a signed char, so it also shows
    // that the bytes are read as unsigned.
    file.Parts[MapPart::MuWeight] = std::string(256, char(200));
    file.Parts[MapPart::FindPathFlag] = ByteWriter().U32(2).U8(7).U8(8).Bytes;
    // The ending .SMP is what marks a server map, in either letter case.
    const GameMap map = GameMapReader::Read(file.Bytes(), "test.SMP");
    EXPECT_EQ(map.GetCell(2, 1).Value, 0x12345678u);
    EXPECT_EQ(map.GetVertexHeight(16, 3), 10);
    EXPECT_EQ(map.MuWeights()->at(255), 200);
    EXPECT_EQ(map.FindPathFlags(), (std::vector<uint8_t>{7, 8}));
    EXPECT_TRUE(map.IsServerMap());
    EXPECT_FALSE(GameMapReader::Read(MapFile().Bytes(), "test.map").MuWeights().has_value());
}

TEST(GameMapReader, ReadsTheListsOfAMap)
{
    // The 3 and 2 are cell numbers, z before x, and come back as the middle of the cell: 3.5 and
    // 2.5.
    const GameMap places = ReadWith(MapPart::Territory, ByteWriter().U32(1).U32s({1, 5, 3, 2}).F32(6));
    EXPECT_EQ(places.FindTerritory(5)->Z(), 3.5f);
    EXPECT_EQ(places.FindTerritory(5)->X(), 2.5f);

    // After the leading 9 comes the number of links. Each link starts with its own version, and
    // version 2 adds a counted list of extra positions. A direction flag is set by any value but
    // 0, as the 2 shows.
    const GameMap gates = ReadWith(
        MapPart::LinkInfo, ByteWriter().U32s({9, 2}).U32s({1, 21, 3, 4, 1, 0, 0, 2}).U32s({2, 22, 1, 1, 0, 0, 0, 0, 1, 7, 8}));
    ASSERT_EQ(gates.Links().size(), 2u);
    EXPECT_EQ(gates.Links()[0].CenterX(), 14);
    EXPECT_EQ(gates.Links()[0].DirCaps, (std::array{true, false, false, true}));
    EXPECT_EQ(gates.Links()[1].ExtraPositions, (std::vector<std::pair<int32_t, int32_t>>{{7, 8}}));

    // Zone version 1 has one more field than version 0, the music id 88, just before the counted
    // AntiModify list. Five modifiers follow in both, so a misread field would shift the second
    // zone.
    const GameMap zones = ReadWith(MapPart::Zone, ByteWriter()
                                                      .U32s({9, 2})
                                                      .U32s({0, 31, 1, 2, 3, 4, 5, 6, 7})
                                                      .U32s({0})
                                                      .U32s({1, 2, 3, 4, 5})
                                                      .U32s({1, 32, 1, 2, 3, 4, 5, 6, 7, 88})
                                                      .U32s({1, 9})
                                                      .U32s({1, 2, 3, 4, 5}));
    ASSERT_EQ(zones.Zones().size(), 2u);
    EXPECT_EQ(zones.Zones()[0].MusicId, std::nullopt);
    EXPECT_EQ(zones.Zones()[0].Bottom, 4);
    EXPECT_EQ(zones.Zones()[1].MusicId, 88u);
    EXPECT_EQ(zones.Zones()[1].AntiModify, std::vector{9});
    EXPECT_EQ(zones.Zones()[1].Modifiers.size(), 5u);

    const GameMap stalls = ReadWith(MapPart::Stall, ByteWriter().U32s({9, 1, 1}).F32s({0.5f, 1, 2, 3, 4}).U32s({6, 77}));
    EXPECT_EQ(stalls.Stalls().at(0).PersonZ, 4);
    EXPECT_EQ(stalls.Stalls().at(0).HoxId, 77u);

    const GameMap lake = ReadWith(MapPart::Water, ByteWriter().U8(1).U32(1).U8(2).U32(3).F32(4).I32(5));
    EXPECT_EQ(lake.Waters().at(0).Altitude, 4);

    const GameMap flights = ReadWith(MapPart::FlyPath, ByteWriter().U32s({1, 9}).U32s({1, 12}).I32(3).F32s({4, 5, 6, 7}));
    EXPECT_EQ(flights.FlyPaths().at(0).LineId, 12);
    EXPECT_EQ(flights.FlyPaths().at(0).Points.at(0).Position, (Zelk::Base::Vec3{5, 6, 7}));
    // A lone 0 is a complete part, with nothing needed after it.
    EXPECT_TRUE(ReadWith(MapPart::FlyPath, ByteWriter().U32(0)).FlyPaths().empty());
}

TEST(GameMapReader, EachVersionOfATravelAreaHasItsFields)
{
    // After version and id, version 1 adds cycle, 2 adds follow and a value that isn't checked
    // (99), 3 a second such value, and 4 puts the type first. The number of points ends the fixed
    // fields; just the first area has a point.
    ByteWriter part;
    part.U32s({9, 5});
    part.U32s({0, 10, 1}).F32s({1, 2});
    part.U32s({1, 11, 1, 0});
    part.U32s({2, 12, 0, 1, 99, 0});
    part.U32s({3, 13, 1, 1, 99, 99, 0});
    part.U32s({4, 14, 6, 1, 0, 0});
    // Both parts share one layout, so the same bytes must give the same areas in either list.
    for (const MapPart slot : {MapPart::TravelArea, MapPart::ClientNpcTerritory}) {
        const GameMap map = ReadWith(slot, part);
        const auto& areas = slot == MapPart::TravelArea ? map.TravelAreas() : map.ClientNpcTerritories();
        ASSERT_EQ(areas.size(), 5u);
        EXPECT_EQ(areas[0].Points, (std::vector<MapPoint>{{1, 2}}));
        const struct {
            int32_t type;
            bool cycle, follow;
        } expected[] = {{0, false, false}, {0, true, false}, {0, false, true}, {0, true, true}, {6, true, false}};
        for (size_t i = 0; i < 5; i++) {
            EXPECT_EQ(areas[i].Id, int32_t(10 + i));
            EXPECT_EQ(areas[i].Type, expected[i].type) << i;
            EXPECT_EQ(areas[i].Cycle, expected[i].cycle) << i;
            EXPECT_EQ(areas[i].FollowPos, expected[i].follow) << i;
        }
    }
}

TEST(GameMapReader, EachVersionOfAnObjectHasItsFields)
{
    ByteWriter diffuse;    // two items, one of them with three bytes
    diffuse.U8(2).U16(2).U16(0).U16(1).U16(3).Raw("abc");
    const std::string twice = diffuse.Bytes + diffuse.Bytes;
    // In version 10 a diffuse count of 1 is followed by two blocks, and what remains of the
    // object's length becomes Tail. Versions 15 and 16 end with a flag and six floats: the
    // direction first, the scaling last.
    const GameMap map = ReadWith(MapPart::Unit, Objects({
                                                    ObjectFields(10, 1).Raw(twice).Raw("tail"),
                                                    ObjectFields(13, 1).Raw(twice).Raw(twice),
                                                    ObjectFields(15).U32(6).F32s({0.25f, 2, 3, 4, 5, 6}),
                                                    ObjectFields(16).U32(6).F32s({0.5f, 2, 3, 4, 5, 6}),
                                                }));
    ASSERT_EQ(map.Units().size(), 4u);
    const SceneObjectRecord& first = map.Units()[0];
    EXPECT_EQ(first.ActorId, 41u);
    EXPECT_EQ(first.QuantizedPosition, (Zelk::Base::Vec3{10, 5, -2}));
    EXPECT_EQ(first.Root.M12, 2);
    EXPECT_EQ(first.Dir, 1.5f);
    EXPECT_EQ(first.Tail, "tail");
    // 0xC0 is -64 as a signed byte, and 128 steps make half a turn, so the angle is -π/2.
    EXPECT_NEAR(map.Units()[1].Dir, -1.5708f, 0.0001f);
    EXPECT_EQ(map.Units()[1].Scaling.X, 1);
    // Version 15 also has the byte 0xC0, but the float that comes later wins.
    EXPECT_EQ(map.Units()[2].Dir, 0.25f);
    EXPECT_EQ(map.Units()[2].MapFlag, 6u);
    EXPECT_EQ(map.Units()[3].Dir, 0.5f);
    EXPECT_EQ(map.Units()[3].Scaling.Z, 6);

    ByteWriter buildings;
    // Server buildings have a number before the list, which the Unit part lacks.
    buildings.U32(9).Raw(Objects({ObjectFields(10)}).Bytes);
    EXPECT_EQ(ReadWith(MapPart::ServerBuilding, buildings).ServerBuildings().size(), 1u);
}

TEST(GameMapReader, WalksOverThePartsItDoesNotKeep)
{
    // Even a part that isn't kept has to match its layout. MB starts with version 7 and then needs
    // 16 × 46 bytes, and an MB of version 6 fails in the next test.
    const struct {
        MapPart part;
        ByteWriter bytes;
    } cases[] = {
        {MapPart::MB, ByteWriter().U32(7).Padded("", 16 * 46)},
        {MapPart::Light, ByteWriter().Padded("", 56).U32(1).Padded("", 112 + 24)},
        {MapPart::Birds, ByteWriter().Raw("?")},
        {MapPart::RadarMap, ByteWriter().U32s({0, 2}).Padded("", 12 + 8)},
        {MapPart::BlockGroup, ByteWriter().U32s({0, 3}).Padded("", 9 * 24)},
        {MapPart::GrassInstance, ByteWriter().Padded("", 9)},
        {MapPart::RoleLight, ByteWriter().Padded("", 64).U16(2).Padded("", 88)},
        {MapPart::Cloud, ByteWriter().Padded("", 20)},
        {MapPart::WaterColorMB,
         ByteWriter().U8(0).U32s({257, 1}).Padded("", 13).Padded("", 9).U16(1).U16(2).Padded("", 12 + 1024)},
        {MapPart::QtStaticObj, ByteWriter().U8(1).Padded("", 16).U32(2).Raw("ab").U32(1).Padded("", 36).U32(1).Padded("", 8)},
    };
    for (const auto& c : cases)
        EXPECT_EQ(ReadWith(c.part, c.bytes).OpaqueParts(), std::vector{c.part});
}

TEST(GameMapReader, SaysWhatIsWrongWithAPart)
{
    // Positions count from the start of the file. The part after MU begins at 1852, so a stall
    // list with 0 entries ends at 1860 while its 40 bytes reach 1892. Parts behind Altitude begin
    // at 2430. A count of 4294967295 is measured against the bytes left, 8 per object, before any
    // object is read, and a length of -1 is refused rather than stepping backwards.
    const struct {
        MapPart part;
        ByteWriter bytes;
        const char* error;
    } cases[] = {
        {MapPart::MB, ByteWriter().U32(6), "MB part'ı okunamadı: MB sürümü 6 (7 bekleniyordu)."},
        {MapPart::Reserved, ByteWriter().U8(0), "Reserved part'ı okunamadı: Bilinmeyen/beklenmeyen part Reserved @1852 +1."},
        {MapPart::Stall, ByteWriter().U32s({0, 0}).Padded("", 32),
         "Stall part'ı tam tüketilmedi (konum 1860, beklenen bitiş 1892)."},
        {MapPart::ServerBuilding, ByteWriter().U32(0).U32(1).I32(0).U32(5),
         "ServerBuilding part'ı okunamadı: Nesne 0: uzunluk 5 kalanı aşıyor."},
        {MapPart::ServerBuilding, ByteWriter().U32(0).U32(0xFFFFFFFF),
         "ServerBuilding part'ı okunamadı: Konum 2438: 4294967295 öğe × 8 bayt kalan 0 baytı aşıyor."},
        {MapPart::ServerBuilding, ByteWriter().U32(0).Raw(Objects({ObjectFields(10, 1).U8(3)}).Bytes),
         "ServerBuilding part'ı okunamadı: Diffuse bilgisi sürümü 3 (2 bekleniyordu)."},
        {MapPart::Unit, ByteWriter().U32(1).I32(0).U32(20).Raw(ObjectFields(10).Bytes),
         "Unit part'ı okunamadı: Nesne 0: kayıt uzunluğu 20 aşıldı."},
        {MapPart::QtStaticObj, ByteWriter().U8(0).Padded("", 16).I32(-1),
         "QtStaticObj part'ı okunamadı: Dosya sonu aşıldı: konum 2451, atlanan -1, kalan 0."},
    };
    for (const auto& c : cases)
        EXPECT_EQ(ErrorWith(c.part, c.bytes), std::string("DataFormatError: test.map: ") + c.error);
}

TEST(GameMapReader, SaysWhatIsWrongWithAFile)
{
    const auto error = [](const std::string& bytes) { return ErrorOf([&] { GameMapReader::Read(bytes, "a.map"); }); };
    EXPECT_EQ(error(ByteWriter().U32(32).Bytes), "DataFormatError: Desteklenmeyen harita sürümü 32 (≤31).");

    // The width is four times the stride, and 16 and 256 are accepted while 0, 8, 1040 and -16 are
    // not. The last stride needs 64 bits: 4294967312 cut to 32 bits would be 16, a valid width.
    const std::pair<int32_t, const char*> strides[] = {
        {0, "0"}, {2, "8"}, {260, "1040"}, {-4, "-16"}, {0x40000004, "4294967312"}};
    for (const auto& [stride, width] : strides) {
        MapFile file;
        file.BlockStride = stride;
        EXPECT_EQ(error(file.Bytes()), "DataFormatError: a.map: geçersiz harita kenarı " + std::string(width) + " (BlockStride "
                                           + std::to_string(stride) + ").");
    }

    MapFile file;
    const std::string whole = file.Bytes();
    // Altitude has 17 × 17 heights of 2 bytes, 578 in all, and ends at 1852 + 578 = 2430, one byte
    // past the shortened file.
    EXPECT_EQ(error(whole.substr(0, whole.size() - 1)),
              "DataFormatError: a.map: Altitude @1852 +578 dosya sınırı dışında (uzunluk 2429).");
    file.Parts[MapPart::Altitude] = "";
    EXPECT_EQ(error(file.Bytes()), "DataFormatError: a.map: ALTITUDE part'ı yok.");
    // Altitude is still empty here, so the message shows that MU is checked first.
    file.Parts[MapPart::MU] = "";
    EXPECT_EQ(error(file.Bytes()), "DataFormatError: a.map: MU part'ı yok.");

    const Zelk::Base::Files::TemporaryFolder folder;
    // A file that isn't there is told apart from one with bad content by its own exception type.
    EXPECT_THROW(GameMap::Load(folder.At() / "none.map"), Zelk::Base::MissingFile);
    Zelk::Base::Files::Write(folder.At() / "town.map", whole);
    EXPECT_EQ(GameMap::Load(folder.At() / "town.map").Name(), "town.map");
}
