/*
 * Checks that a small 24-bit bitmap built in memory is parsed into one value per pixel, top row
 * first, and that points of the map are then looked up in it. The well-formed files and nearly all
 * the damaged ones come from the same builder, so a bad case differs from a readable one only in
 * its header.
 */
#include "UI/Contest/PowerMapImage.h"

#include "Protocol/Game/Core/ArchiveWriter.h"
#include "TestData/Hex.h"

#include <gtest/gtest.h>

using Zelk::UI::PowerMapImage;

namespace {

/// Three by three pixels; the row that is stored last ends in city 1, the middle is city 6.
std::string Bitmap(int32_t offset, int32_t width, int32_t height, uint16_t bits = 24)
{
    // Ten zero bytes and twenty packed ones put the pixels at offset 30. A row of three pixels is
    // padded from 9 to 12 bytes, so the 06 at byte 3 opens the middle pixel.
    return std::string(10, '\0') + Zelk::Protocol::Game::ArchiveExtensions::Pack(offset, 0, width, height, uint16_t(1), bits)
           + TestData::Hex("00*12 | 00*3 06 00*8 | 00*6 01 00*5");
}

}

TEST(PowerMapImage, RowsCountFromTheTopEitherWay)
{
    EXPECT_EQ(PowerMapImage::Parse(Bitmap(30, 3, -3))->Values, (std::vector<uint8_t>{0, 0, 0, 0, 6, 0, 0, 0, 1}));
    EXPECT_EQ(PowerMapImage::Parse(Bitmap(30, 3, 3))->Values, (std::vector<uint8_t>{0, 0, 1, 0, 6, 0, 0, 0, 0}));
}

TEST(PowerMapImage, ADamagedFileGivesNoMap)
{
    // A fourth row would need 48 bytes where 36 follow the header; 65536 rows of 196608 bytes make
    // 3 * 2^32, which wraps to 0 in 32 bits.
    const std::pair<const char*, std::string> cases[] = {{"short", "BM"},
                                                         {"32 bits", Bitmap(30, 3, 3, 32)},
                                                         {"negative offset", Bitmap(-6, 3, 3)},
                                                         {"far offset", Bitmap(INT32_MAX, 3, 3)},
                                                         {"lowest height", Bitmap(30, 3, INT32_MIN)},
                                                         {"overflowing", Bitmap(30, 65536, 65536)},
                                                         {"a row too many", Bitmap(30, 3, 4)},
                                                         {"no width", Bitmap(30, 0, 3)}};
    for (const auto& [what, file] : cases)
        EXPECT_FALSE(PowerMapImage::Parse(file)) << what;
}

TEST(PowerMapImage, ABitmapOfAnySizeCoversTheMap)
{
    const PowerMapImage image = *PowerMapImage::Parse(Bitmap(30, 3, -3));
    EXPECT_EQ(image.CityAt({343, 258}), 83);
    EXPECT_EQ(image.CityAt({680, 510}), 89);
    EXPECT_EQ(image.CityAt({686, 510}), -1);
    EXPECT_EQ(image.CityAt(*image.PointOf(89)), 89);
    EXPECT_FALSE(image.PointOf(84));
    const Zelk::Engine::Pixel edge{1, 2, 3, 4};
    EXPECT_EQ(image.Glow(89, edge).At(2, 0), edge) << "pictures count rows from the bottom";
}
