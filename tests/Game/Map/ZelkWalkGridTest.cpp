/*
 * Checks that a walk grid answers with the byte of a cell, or with 0 where there is none: outside
 * the map, past the end of its bytes, or without a file.
 */
#include "Game/Map/ZelkWalkGrid.h"

#include <gtest/gtest.h>

#include <limits>

using Zelk::Map::ZelkWalkGrid;

TEST(ZelkWalkGrid, AnswersZeroWhereItHasNoCells)
{
    ZelkWalkGrid grid;
    grid.width = 3;
    EXPECT_EQ(grid.CellAt(0, 0), 0) << "its file is missing";

    grid.walkBytes = std::make_shared<Zelk::Engine::Assets::ByteFile>(std::string("\1\2\3\4\5\6\7", 7));    // two cells too few
    // A cell's byte is at x + z * 3: (2.9, 1.1) is number 5 and holds 6.
    const struct {
        float X, Z;
        int Cell;
    } cases[] = {
        {0, 0, 1}, {2.9f, 1.1f, 6}, {0.5f, 2.5f, 7}, {1.5f, 2.5f, 0},       {-0.5f, 0, 0},
        {3, 0, 0}, {0, 3, 0},       {1e30f, 0, 0},   {std::nanf(""), 0, 0},
    };
    for (const auto& c : cases)
        EXPECT_EQ(grid.CellAt({c.X, 100, c.Z}), c.Cell) << c.X << ", " << c.Z;
    EXPECT_TRUE(grid.IsWalkable({0.5f, 0, 0.5f}));
    EXPECT_FALSE(grid.IsWalkable({1.5f, 0, 0.5f})) << "one may only ride there";

    grid.width = std::numeric_limits<int32_t>::max();
    EXPECT_EQ(grid.CellAt(5, 2'000'000'000), 0);
}
