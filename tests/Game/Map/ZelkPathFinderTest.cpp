/*
 * Draws small square maps as text, builds a path finder over them and compares the paths it
 * returns, written out as text. A path lists the points still to be walked to, without the start:
 * corners at cell middles, then the exact target. The cases cover closed cells, closed edges
 * between open cells, small closed areas and gates, and the limit on the cells a search may look
 * at.
 */
#include "Game/Map/ZelkPathFinder.h"

#include "Base/Format.h"
#include "Game/Map/ZelkWalkLayer.h"
#include "TestData/ByteWriter.h"

#include <gtest/gtest.h>

using namespace Zelk;
using Game::ZelkPathFinder;
using Game::ZelkWalkLayer;
using Point = ZelkPathFinder::Point;

namespace {

/// Drawn with the row z = 0 on top; '#' is closed.
struct Plan {
    // The first index is z, the second x. Finder passes the number of rows as the size of the map,
    // so each row must be as long as there are rows.
    std::vector<std::string> Rows;

    bool IsFree(int32_t x, int32_t z) const { return Rows.at(size_t(z)).at(size_t(x)) != '#'; }
    ZelkPathFinder Finder(const ZelkWalkLayer* layer = nullptr) const
    {
        return ZelkPathFinder(int32_t(Rows.size()), [this](int32_t x, int32_t z) { return IsFree(x, z); }, layer);
    }
};

// Keeps no path apart from an empty one, which gives an empty text. A point's Y is the map's z.
std::string ToText(const std::optional<ZelkPathFinder::Path>& path)
{
    if (!path)
        return "none";
    std::string text;
    for (const Point& p : *path)
        text += Base::Format("({0}, {1})", p.X, p.Y);
    return text;
}

// More than the cells of any plan here, the largest having 20 x 20 = 400, so a search given this
// limit does not end for lack of cells.
constexpr int32_t AnyNumber = 250'000;

}

TEST(ZelkPathFinder, GoesStraightOrAroundWhatIsClosed)
{
    const Plan plan{{
        ".........",
        ".####....",
        ".#..#....",
        ".####....",
        ".......#.",
        "........#",
        ".........",
        ".........",
        ".........",
    }};
    ZelkPathFinder finder = plan.Finder();
    // In the fourth case the cells (7, 4) and (8, 5) are closed and touch at a corner, so the step
    // from (7, 5) to (8, 4) has to go round by column 6 and row 3. A start that is closed or off
    // the map leads straight to the target, while a target that is closed, off the map or not a
    // number gives no path.
    const struct {
        Point From, To;
        const char* Path;
    } cases[] = {
        {{0.2f, 0.2f}, {7.5f, 0.9f}, "(7.5, 0.9)"},
        {{0.2f, 0.2f}, {0.7f, 0.1f}, "(0.7, 0.1)"},                                  // within a cell
        {{0.5f, 2.5f}, {5.2f, 2.3f}, "(0.5, 0.5)(5.5, 0.5)(5.2, 2.3)"},              // ends exactly where it was asked to
        {{7.5f, 5.5f}, {8.5f, 4.5f}, "(6.5, 5.5)(6.5, 3.5)(8.5, 3.5)(8.5, 4.5)"},    // not between two corners
        {{0.5f, 0.5f}, {2.5f, 1.5f}, "none"},                                        // into a wall
        {{0.5f, 0.5f}, {2.5f, 2.5f}, "none"},                                        // behind walls
        {{1.5f, 1.5f}, {7.5f, 2.5f}, "(7.5, 2.5)"},                                  // out of a wall nothing is in the way
        {{-1, 0}, {7.5f, 2.5f}, "(7.5, 2.5)"},
        {{0.5f, 0.5f}, {9, 3}, "none"},
        {{0.5f, 0.5f}, {std::nanf(""), 3}, "none"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(ToText(finder.Find(c.From, c.To, AnyNumber)), c.Path)
            << "from " << c.From.X << ", " << c.From.Y << " to " << c.To.X << ", " << c.To.Y;
    EXPECT_EQ(finder.Find({0.5f, 2.5f}, {5.2f, 2.3f}, 5), std::nullopt) << "it may look at five cells only";
}

TEST(ZelkPathFinder, LeavesASmallClosedAreaThroughItsWalls)
{
    // The walls take column width and row depth, which leaves width x depth free cells inside.
    // That is 48 for the first yard and 49 for the second, one to each side of the limit: 48 cells
    // still count as a pocket, 49 do not.
    const auto yard = [](int32_t width, int32_t depth) {    // closed, in a corner of open land
        Plan plan{std::vector<std::string>(20, std::string(20, '.'))};
        for (int32_t i = 0; i < 20; i++)
            for (int32_t k = 0; k < 20; k++)
                if ((i == width && k <= depth) || (k == depth && i <= width))
                    plan.Rows[size_t(k)][size_t(i)] = '#';
        return plan;
    };
    ZelkPathFinder small = yard(6, 8).Finder();
    EXPECT_TRUE(small.InPocket({3, 3}));
    EXPECT_FALSE(small.InPocket({15, 3}));
    EXPECT_EQ(ToText(small.Find({4.5f, 3.5f}, {15.2f, 3.3f}, AnyNumber)), "(7.5, 3.5)(15.2, 3.3)");
    EXPECT_EQ(ToText(small.Find({15.5f, 3.5f}, {3.5f, 3.5f}, AnyNumber)), "none") << "but nobody gets in";

    ZelkPathFinder large = yard(7, 7).Finder();
    EXPECT_EQ(large.ReachableCount(0, 0, 1000), 49);
    EXPECT_EQ(ToText(large.Find({4.5f, 3.5f}, {15.5f, 3.5f}, AnyNumber)), "none");
}

TEST(ZelkPathFinder, KeepsToTheOpenEdgesOfTheLayer)
{
    TestData::ByteWriter file;
    file.Raw("PWL1").I32(10).U32(9);
    // An edge is numbered by its cell, x + z * 10, times two; the even number is the side towards
    // x + 1. For z = 3 that is (4 + 30) * 2 = 68. Row 9 gets none, so the way round leads through
    // it.
    for (uint32_t z = 0; z < 9; z++)    // a fence between the columns 4 and 5, open at its end
        file.U32((4 + z * 10) * 2);
    const ZelkWalkLayer fence = ZelkWalkLayer::Parse("town", file.Bytes);
    ZelkPathFinder finder = Plan{std::vector<std::string>(10, std::string(10, '.'))}.Finder(&fence);
    EXPECT_FALSE(finder.LineWalkable({2.5f, 2.5f}, {7.5f, 2.5f}));
    EXPECT_FALSE(finder.LineWalkable({4.5f, 7.5f}, {5.5f, 8.5f})) << "not past its end either";
    EXPECT_EQ(ToText(finder.Find({2.5f, 2.5f}, {7.5f, 2.5f}, AnyNumber)), "(4.5, 9.5)(5.5, 9.5)(7.5, 2.5)");
}

TEST(ZelkPathFinder, SnapsToTheNearestFreeCell)
{
    Plan plan{std::vector<std::string>(12, std::string(12, '#'))};
    plan.Rows[5][5] = plan.Rows[5][8] = '.';
    const ZelkPathFinder finder = plan.Finder();
    // Distance is counted in cells: 6.9 lies in cell 6, one from cell 5 and two from cell 8. A
    // start three cells away still snaps to the middle of the free cell, one four cells away comes
    // back unchanged.
    const struct {
        Point From, To;
    } cases[] = {
        {{5.1f, 5.9f}, {5.1f, 5.9f}}, {{6.9f, 5.5f}, {5.5f, 5.5f}},    // one cell away, though the other is nearer
        {{7.9f, 5.5f}, {8.5f, 5.5f}}, {{5.5f, 2.5f}, {5.5f, 5.5f}}, {{5.5f, 1.5f}, {5.5f, 1.5f}},    // four cells away
    };
    for (const auto& c : cases)
        EXPECT_EQ(finder.SnapWalkable(c.From), c.To) << c.From.X << ", " << c.From.Y;
}

TEST(ZelkPathFinder, AGateIsForThoseWhoWantIt)
{
    const Plan lane{{
        "#########",
        "#########",
        "#########",
        ".........",
        ".........",
        ".........",
        "#########",
        "#########",
        "#########",
    }};
    // A gate of size 2 covers columns 4 and 5 in rows 3 and 4. The way to (6.5, 5.5) reaches x = 4
    // at z = 5.08, just inside the free row 5. Size 3 closes the whole lane, unless the way starts
    // or ends in the gate.
    const struct {
        int32_t GateSize;    // from (4, 3) on
        Point From, To;
        const char* Path;
    } cases[] = {
        {2, {0.5f, 4.5f}, {8.5f, 4.5f}, "(6.5, 5.5)(8.5, 4.5)"},    // past it, where there is just room
        {3, {0.5f, 4.5f}, {8.5f, 4.5f}, "none"},
        {3, {0.5f, 4.5f}, {5.5f, 4.5f}, "(5.5, 4.5)"},    // into it
        {3, {5.5f, 4.5f}, {8.5f, 4.5f}, "(8.5, 4.5)"},    // out of it
        {0, {0.5f, 4.5f}, {8.5f, 4.5f}, "(8.5, 4.5)"},    // another scene of this map has none
    };
    ZelkPathFinder finder = lane.Finder();
    for (const auto& c : cases) {
        // New gates replace the old ones: the last case, with size 0, finds the lane open after
        // three cases that had closed it.
        finder.SetGates({{{4, 3}}}, c.GateSize);
        EXPECT_EQ(ToText(finder.Find(c.From, c.To, AnyNumber)), c.Path) << c.GateSize << " to " << c.To.X;
    }
}
