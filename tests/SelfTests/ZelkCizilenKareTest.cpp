#include "SelfTests/Graphics/ZelkCizilenKare.h"

#include <gtest/gtest.h>

using namespace Zelk::SelfTests;
using namespace Zelk::SelfTests::ZelkCizilenKare;

namespace {

constexpr Pixel Name{0, 255, 0, 255};

/// Rows of a picture, the uppermost first: 'n' has the name's colour, 'h' that of a life bar.
Picture Painted(const std::vector<std::string>& rows)
{
    Picture picture(int(rows[0].size()), int(rows.size()));
    for (int y = 0; y < picture.Height; y++)
        for (int x = 0; x < picture.Width; x++) {
            const char c = rows[size_t(picture.Height - 1 - y)][size_t(x)];
            picture.At(x, y) = c == 'n' ? Name : c == 'h' ? Hp : Pixel();
        }
    return picture;
}

void Expect(const Found& found, float x, float y, int32_t count)
{
    EXPECT_EQ(found.first, (Vec2{x, y}));
    EXPECT_EQ(found.second, count);
}

}

TEST(DrawnFrame, ANameBeginsWhereAColumnHoldsAStroke)
{
    const Picture picture = Painted({"n.n..", "..n.n", "..nnn"});
    Expect(Blob(picture, {-3, -3, 20, 20}, Name, 90), 2, 1.5f, 7);
    Expect(Blob(picture, {0, 2, 1, 5}, Name, 90), 0, 0, 0);    // single pixels are a smoothed edge
    Expect(Blob(picture, {0, 0, 5, 3}, Name, 90, Name, 1), 0, 0, 0);
}

TEST(DrawnFrame, ABarIsItsLongRows)
{
    Expect(BarRun(Painted({"..hhh...", ".hhhhhh.", ".hhhhhh.", "hhh....."}), {0, 0, 8, 4}), 1, 2, 12);
    Expect(BarRun(Painted({"...hhhh"}), {0, 0, 7, 1}), 3, 0.5f, 4);    // up to the edge
    Expect(BarRun(Painted({"..hhh.."}), {0, 0, 7, 1}), 0, 0, 0);
}
