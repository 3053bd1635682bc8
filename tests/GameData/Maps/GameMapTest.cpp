/*
 * Checks how map cells, ground heights, spot searches, straight-line traces, birth points and
 * building records answer at their edges. The map tests change a few cells or heights in an
 * in-memory MapFile and pass its bytes through Load, so the real parser runs each time. A loaded
 * map does not follow later edits, so cells have to be set before the load. An unchanged MapFile
 * gives walkable ground of 16 by 16 cells.
 */
#include "GameData/Maps/GameMap.h"

#include "TestData/ByteWriter.h"
#include "TestData/MapFile.h"

#include <gtest/gtest.h>

using TestData::ByteWriter;
using TestData::MapFile;
using namespace Zelk::GameData::Maps;

namespace {
GameMap Load(const MapFile& file) { return GameMap::Load(file.Bytes(), "test.map"); }
}

TEST(MapCell, TakesItsWordApart)
{
    // The low 16 bits are the flag and the next byte is ex. In the top byte the low nibble holds
    // the pass bits, here 3 for Walk (bit 0) and Ride (bit 1), and the high nibble holds the
    // ground, here 5.
    const MapCell cell{0x53040201};
    EXPECT_EQ(cell.PassMask(), MoveMode::Walk | MoveMode::Ride);
    EXPECT_EQ(cell.ToString(), "0x53040201 (flag=0x0201 ex=0x04 pass=Walk, Ride ground=5)");
    EXPECT_TRUE(cell.CanPlacePlayer());
    EXPECT_FALSE(MapCell{0x0F000200}.CanPlacePlayer()) << "only the highest land level";
    EXPECT_TRUE(MapCell{0x0F000200}.CanPass(MoveMode::Walk));
    EXPECT_FALSE(MapCell{0x0F00FC00}.CanPass(MoveMode::Walk)) << "no path layer";
    EXPECT_FALSE(MapCell{0x02000001}.CanPass(MoveMode::Walk));
}

TEST(GameMap, PointsOnTheBorderAreOutside)
{
    const GameMap map = Load(MapFile());
    EXPECT_TRUE(map.ContainsCell(0, 5));
    // Column 0 exists as a cell, yet a point at exactly x = 0 is outside, so cell checks and point
    // checks are not interchangeable.
    EXPECT_FALSE(map.Contains(0, 5));
    EXPECT_EQ(map.GetHeight(0, 5), 100);
    EXPECT_FALSE(map.IsWalkable(0, 5, MoveMode::Walk));
    EXPECT_TRUE(map.IsWalkable(0.1f, 15.9f, MoveMode::Walk));
    for (const auto& [x, z] : {std::pair(-1, 0), {16, 0}, {0, 16}})
        EXPECT_EQ(map.GetCell(x, z).Value, 0u);
    // Truncating toward zero would put -0.5 into column 0, and converting 1e30 or NAN to an
    // integer is undefined, so the range check has to precede the cast.
    for (const float x : {-0.5f, 1e30f, -1e30f, NAN})
        EXPECT_EQ(map.GetCellAt(x, 1).Value, 0u) << x;

    float x = -3, z = 15.995f;
    map.ClipToBorder(x, z, MapSpace::MoveDestBorder);
    EXPECT_EQ(x, 0.01f);
    EXPECT_FLOAT_EQ(z, 15.99f);
}

TEST(GameMap, TheGroundOfACellIsTwoTriangles)
{
    MapFile file;
    file.Height(1, 1) = 200;    // 1 m
    file.Height(2, 1) = 400;
    file.Height(1, 2) = 600;
    file.Height(2, 2) = 1000;
    file.Height(0, 16) = 300;
    const GameMap map = Load(file);
    // Stored heights are 200 to the metre, so the corners are 1, 2, 3 and 5 m, and the cell is
    // split from (1, 1) to (2, 2). The centre lies on that diagonal: (1 + 5) / 2 = 3, where the
    // other one would give 2.5.
    const struct {
        float x, z, height;
    } cases[] = {{1.5f, 1.5f, 3}, {1.25f, 1.5f, 2.5f}, {1.5f, 1.25f, 2.25f}, {1.0f, 1.0f, 1}};
    for (const auto& c : cases)
        EXPECT_FLOAT_EQ(map.GetHeight(c.x, c.z), c.height) << c.x << " " << c.z;
    // Vertices run from 0 to 16, so (-3, 23) is clamped to (0, 16), whose 300 makes 1.5 m.
    EXPECT_EQ(map.GetVertexHeight(-3, 23), 1.5f);
}

TEST(GameMap, FindsTheNearestSpotForAPlayer)
{
    MapFile file;
    std::ranges::fill(file.Cells, 0x0F000200);    // lets in, but takes no player
    // Loads anew on each call, so the cells opened below are seen.
    const auto spot = [&](float x, float z, int32_t radius) { return Load(file).TryFindPlayerSpot(x, z, radius); };
    EXPECT_EQ(spot(5.5f, 5.5f, 99), std::nullopt);

    file.Cell(7, 5) = file.Cell(5, 7) = file.Cell(3, 5) = MapFile::Land;
    EXPECT_EQ(spot(5.5f, 5.5f, 1), std::nullopt);
    EXPECT_EQ(spot(5.5f, 5.5f, 2), (MapPoint{3.5f, 5.5f})) << "of equal ones the first in reading order";
    // From x = 5.6 the centre at 7.5 is 1.9 away and the one at 3.5 is 2.1, so the tie is gone.
    EXPECT_EQ(spot(5.6f, 5.5f, 2), (MapPoint{7.5f, 5.5f}));
    EXPECT_EQ(spot(7.1f, 5.1f, 0), (MapPoint{7.5f, 5.5f}));
    EXPECT_EQ(spot(7.1f, 5.1f, -1), std::nullopt);
}

TEST(GameMap, LinesMayEndOnTheCornerOfACell)
{
    const GameMap map = Load(MapFile());
    for (const auto& [x, z] : {std::pair(8.f, 2.f), {2, 8}, {8, 8}, {2, 2}})
        EXPECT_TRUE(map.SegmentWalkable(5, 5, x, z, MoveMode::Walk)) << x << " " << z;
}

TEST(GameMap, TracesStraightLines)
{
    MapFile file;
    file.Cell(5, 2) = 0;
    file.Cell(8, 8) = file.Cell(7, 9) = 0;    // both sides of one corner
    file.Cell(11, 8) = 0;                     // one side of another
    file.Cell(12, 12) = MapFile::Water;
    file.Cell(2, 14) = 0x02000002;    // riders only
    const GameMap map = Load(file);
    const struct {
        float x0, z0, x1, z1;
        bool passes;
        float reached;
    } cases[] = {
        {1.5f, 1.5f, 1.9f, 1.1f, true, 1},          {1.5f, 3.5f, 14.5f, 5.2f, true, 1},
        {2.5f, 2.5f, 7.5f, 2.5f, false, 0.5f},      {7.5f, 2.5f, 2.5f, 2.5f, false, 0.3f},
        {5.5f, 0.5f, 5.5f, 4.5f, false, 0.375f},    {5.5f, 2.5f, 7.5f, 2.5f, false, 0},    // begins where nobody may stand
        {7.5f, 8.5f, 8.5f, 9.5f, false, 0.5f},                                             // between two closed cells
        {10.5f, 8.5f, 11.5f, 9.5f, true, 1},                                               // past one
        {11.5f, 12.5f, 13.5f, 12.5f, false, 0.25f},                                        // into the water
        {1.5f, 14.5f, 3.5f, 14.5f, false, 0.25f},   {0, 1, 5, 1, false, 0},
    };
    for (const auto& c : cases) {
        // The -1 shows that the fraction is written on success too. It is the share of the line
        // covered before the closed cell: from 2.5 to 7.5 with cell 5 closed, 2.5 / 5 = 0.5.
        float reached = -1;
        EXPECT_EQ(map.TraceSegment(c.x0, c.z0, c.x1, c.z1, MoveMode::Walk, reached), c.passes) << c.x0 << " " << c.z0;
        EXPECT_FLOAT_EQ(reached, c.reached) << c.x0 << " " << c.z0;
    }
    EXPECT_TRUE(map.SegmentWalkable(1.5f, 14.5f, 3.5f, 14.5f, MoveMode::Ride));
}

TEST(GameMap, ABirthPointStandsOnTheGround)
{
    MapFile file;
    std::ranges::fill(file.Altitude, 400);
    // Both records carry id 5 and the first wins. Its 3 is the row and its 2 the column, giving
    // the cell centre (2.5, 3.5); the height is the ground's 400 / 200 = 2, not the 6 stored here.
    file.Parts[MapPart::Territory] = ByteWriter().U32(2).U32s({1, 5, 3, 2}).F32(6).U32s({1, 5, 9, 9}).F32(6).Bytes;
    const GameMap map = Load(file);
    EXPECT_EQ(map.GetBirthPoint(5), (Zelk::Base::Vec3{2.5f, 2, 3.5f}));
    EXPECT_EQ(map.GetBirthPoint(6), std::nullopt);
}

TEST(SceneObjectRecord, ABuildingNamesItsScript)
{
    const std::string id = ByteWriter().U8(4).U32(77).Bytes;
    const struct {
        int32_t type;
        std::string tail;
        // The byte 4 and the id behind it are found as the last five bytes or with 24 more bytes
        // after them. An id of 0xFFFFFFFF, a tail that is too short or another object type gives
        // no script.
        std::optional<uint32_t> script;
    } cases[] = {
        {0, "..." + id, 77},
        {0, id + std::string(24, 'x'), 77},
        {0, ByteWriter().U8(4).U32(0xFFFFFFFF).Bytes, std::nullopt},
        {0, "\4", std::nullopt},
        {1, id, std::nullopt},
    };
    for (const auto& c : cases)
        EXPECT_EQ((SceneObjectRecord{.ObjType = c.type, .Tail = c.tail}.BuildingScriptId()), c.script);
}
