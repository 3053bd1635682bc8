#include "Engine/Render/Texture.h"

#include <gtest/gtest.h>

using namespace Zelk::Engine;

TEST(TextureFile, PixelsThatWereLetGoComeBackAndChangesLast)
{
    const auto texture = Texture::Decode(Picture(512, 512, {10, 20, 30, 255}).Png(), "large");
    texture->Handle();
    EXPECT_EQ(texture->Pixels().At(500, 500).G, 20);
    texture->SetPixels(1, 1, Picture(1, 1, {0, 99, 0, 255}));
    texture->Handle();
    EXPECT_EQ(texture->Pixels().At(1, 1).G, 99);
    EXPECT_EQ(texture->Pixels().At(2, 2).G, 20);
}
