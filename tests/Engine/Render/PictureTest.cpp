/*
 * Tests pictures on their way through PNG and JPEG, the errors for damaged files, and the limits
 * of size and parts. SamplePicture() supplies pixels that differ in each place, so a swapped row
 * or column would show. PNG must return them exactly, JPEG only nearly.
 */
#include "Engine/Render/Picture.h"

#include "TestData/ErrorOf.h"

#include <gtest/gtest.h>

using namespace Zelk;
using Engine::Picture, Engine::Pixel;

namespace {

Picture SamplePicture()
{
    // The largest values are 4 * 50 = 200 and 2 * 100 = 200, and the lowest alpha is 255 - 80 =
    // 175, so nothing wraps in a byte.
    Picture picture(5, 3);
    for (int y = 0; y < 3; y++)
        for (int x = 0; x < 5; x++)
            picture.At(x, y) = {uint8_t(x * 50), uint8_t(y * 100), 77, uint8_t(255 - x * 20)};
    return picture;
}

}

TEST(Picture, APngKeepsEveryPixelInItsPlace)
{
    const Picture picture = SamplePicture(), read = Picture::Decode(picture.Png(), "sample.png");
    EXPECT_EQ(read.Width, 5);
    EXPECT_EQ(read.Pixels, picture.Pixels);
    // Written without alpha, the pixel's 175 comes back as 255.
    EXPECT_EQ(Picture::Decode(picture.Png(false), "sample.png").At(4, 2), (Pixel{200, 200, 77, 255}));
}

TEST(Picture, AJpegComesClose)
{
    const Picture read = Picture::Decode(Picture(16, 16, {200, 100, 50, 255}).Jpeg(95), "sample.jpg");
    EXPECT_NEAR(read.At(8, 8).R, 200, 3);
    EXPECT_NEAR(read.At(8, 8).B, 50, 3);
}

TEST(Picture, DamagedFilesAreErrorsThatNameThem)
{
    std::string huge = Picture(1, 1).Png();
    // A PNG's width follows 8 bytes of signature, 4 of length and 4 of chunk type. The explicit 4
    // is needed because the literal starts with a zero byte.
    huge.replace(16, 4, "\0\1\0\0", 4);    // its width becomes 65536
    const std::pair<std::string, const char*> files[] = {{"", "nothing"},
                                                         {"no picture at all", "other bytes"},
                                                         {SamplePicture().Png().substr(0, 50), "cut short"},
                                                         {huge, "too wide"}};
    for (const auto& [bytes, what] : files) {
        const std::string error = TestData::ErrorOf([&] { Picture::Decode(bytes, "icons/bag.png"); });
        EXPECT_TRUE(error.starts_with("DataFormatError: icons/bag.png: ")) << what << ": " << error;
    }
}

TEST(Picture, PartsOutsideAreRefused)
{
    const Picture picture = SamplePicture();
    EXPECT_EQ(picture.Part(1, 1, 2, 2).At(1, 1), picture.At(2, 2));
    // Columns 4 and 5 are asked for, but the last one is 4.
    EXPECT_THROW(picture.Part(4, 0, 2, 1), Base::ArgumentOutOfRange);
    EXPECT_THROW(picture.Part(-1, 0, 2, 1), Base::ArgumentOutOfRange);
    EXPECT_THROW(Picture(0, 4), Base::ArgumentOutOfRange);
}
