/*
 * Tests textures loaded from files whose pixels are read again after the handle was asked for.
 * Each test writes its files into the asset folder, loads them, calls Handle() and then looks at
 * Pixels(). In between, the file may stay, vanish or change its size, or a pixel may be set by
 * hand.
 */
#include "Engine/Assets/PictureSheet.h"
#include "Engine/Render/Texture.h"
#include "TestData/AssetFolder.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Engine;

namespace {

class TextureFile : public testing::Test, public TestData::AssetFolder {};

constexpr int Sides[] = {16, 512};    // the larger one isn't even decoded before it is shown

}

TEST_F(TextureFile, PixelsThatWereLetGoComeBackAndChangesLast)
{
    for (const int side : Sides) {
        Put("a.png", Picture(side, side, {10, 20, 30, 255}).Png());
        // The same name stands for another file in each round, so the roots are set again before
        // loading.
        Assets::SetRoots(Assets::Roots());
        const auto texture = Assets::Load<Texture>("a");
        texture->Handle();
        EXPECT_EQ(texture->Pixels().At(side - 1, side - 1).G, 20) << side;
        // The set pixel must outlast the next Handle(), while its neighbour at 2, 2 still shows
        // the file's 20.
        texture->SetPixels(1, 1, Picture(1, 1, {0, 99, 0, 255}));
        texture->Handle();
        EXPECT_EQ(texture->Pixels().At(1, 1).G, 99) << side;
        EXPECT_EQ(texture->Pixels().At(2, 2).G, 20) << side;
    }
}

TEST_F(TextureFile, ThatIsGoneOrOfAnotherSizeLeavesAPinkPicture)
{
    for (const bool isGone : {true, false})
        for (const int side : Sides) {
            Put("a.png", Picture(side, side, {10, 20, 30, 255}).Png());
            Assets::SetRoots(Assets::Roots());
            Log.clear();
            const auto texture = Assets::Load<Texture>("a");
            texture->Handle();
            // The file changes after loading and before the pixels are read, so the texture
            // already has a size to keep.
            if (isGone)
                Remove("a.png");
            else
                Put("a.png", Picture(8, 300, {0, 0, 0, 255}).Png());
            const Picture& pixels = texture->Pixels();
            EXPECT_EQ(pixels.Width, side);
            EXPECT_EQ(pixels.Height, side);
            EXPECT_EQ(pixels.At(side - 1, side - 1), (Pixel{255, 0, 255, 255}));
            ASSERT_EQ(Log.size(), 1u) << side;
            EXPECT_TRUE(Log[0].starts_with("a: ")) << Log[0];
        }
}

TEST_F(TextureFile, PiecesOfASheetComeBackFromIt)
{
    Picture sheet(8, 4, {1, 1, 1, 255});
    sheet.At(5, 0) = {0, 77, 0, 255};    // the lower left of the piece
    Put("ui.png", sheet.Png());
    // The area counts its rows from the top: in a sheet 4 high, 2 rows from row 2 on are the
    // lowest two, which At() calls 0 and 1.
    Put("ui.sheet", "apart true, sprites { a { area 5 2 2 2 } }");
    const std::shared_ptr<Texture> piece = Assets::Load<Sprite>("ui#a")->Texture;
    // The second round reads again after Handle().
    for (int i = 0; i < 2; i++) {
        EXPECT_EQ(piece->Size(), (Vec2{2, 2}));
        EXPECT_EQ(piece->Pixels().At(0, 0).G, 77);
        EXPECT_EQ(piece->Pixels().At(1, 1).G, 1);
        piece->Handle();
    }
}
