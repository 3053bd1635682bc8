/*
 * Checks counting, averaging and comparing of pixels on 10 by 10 pictures, where the results can
 * be worked out by hand.
 */
#include "SelfTests/Pixels.h"

#include "Base/Errors.h"

#include <gtest/gtest.h>

using namespace Zelk::SelfTests;
using Pixels::Picture;
using Pixels::Pixel;

TEST(Pixels, AreasAreCutToThePicture)
{
    const Pixel red{255, 0, 0, 255}, dark{200, 0, 0, 0};
    Picture picture(10, 10, {0, 0, 0, 255});
    picture.At(9, 9) = red;
    picture.At(8, 9) = dark;
    // Both pixels match although their alpha differs. Their reds are 55 apart, and a tolerance of
    // 55 below drops the dark one, so a difference must be smaller than the tolerance.
    EXPECT_EQ(Pixels::Count(picture, {8, 8, 100, 100}, red), 2);
    EXPECT_EQ(Pixels::Count(picture, {8, 8, 100, 100}, red, 55), 1);
    // The width is cut along with the corner: -5 to 7 leaves columns 0 to 7, short of both pixels.
    EXPECT_EQ(Pixels::Count(picture, {-5, -5, 13, 100}, red), 0);
    // Two pixels remain: (200 + 255) / 2 is cut to 227, and the alpha comes out full instead of
    // averaged.
    EXPECT_EQ(Pixels::Mean(picture, {8, 9, 5, 5}), (Pixel{227, 0, 0, 255}));
    EXPECT_EQ(Pixels::Mean(picture, {20, 20, 5, 5}), Pixel());
}

TEST(Pixels, ADifferenceHasASizeAndAShare)
{
    Picture a(10, 10), b(10, 10);
    b.At(0, 0) = {90, 0, 0, 0};
    b.At(1, 0) = {60, 0, 0, 0};    // 20 a channel: not more than the tolerance
    const Pixels::Difference whole = Pixels::Compare(a, b), corner = Pixels::Compare(a, b, {0, 0, 1, 1});
    // The two pixels differ by 30 and 20 a channel, and 50 spread over 100 pixels is 0.5. Only the
    // 30 counts as changed, hence 0.01.
    EXPECT_DOUBLE_EQ(whole.Mean, 0.5);
    EXPECT_DOUBLE_EQ(whole.Changed, 0.01);
    EXPECT_DOUBLE_EQ(corner.Changed, 1);
    // Both hold 100 pixels, so it is the shape that must agree.
    EXPECT_THROW(Pixels::Compare(a, Picture(5, 20)), Zelk::Base::ArgumentError);
}
