/*
 * Tests how a material lays its own values over those of its shader, and how living objects are
 * counted. Sample() parses a small shader anew for each test, so no values are shared between
 * them. The first test changes a copy and then reads the same names from the original, which must
 * still answer with the shader's values. The second follows a texture from its making to its
 * release.
 */
#include "Engine/Render/Material.h"
#include "Engine/Render/Texture.h"

#include <gtest/gtest.h>

using namespace Zelk::Engine;

namespace {

std::shared_ptr<Material> Sample()
{
    return std::make_shared<Material>(
        Shader::Parse("shader \"S\"\nqueue 2450\ntag RenderType Opaque\ntexture _BaseMap grey\nfloat _Cutoff 0.5\n"
                      "pass Forward\nvertex\nvoid main() {}\nfragment\nvoid main() {}\n",
                      "s.shader"));
}

}

TEST(Material, OwnValuesLieOverTheShaders)
{
    const auto material = Sample();
    EXPECT_EQ(material->Float("_Cutoff"), 0.5f);
    EXPECT_EQ(material->Texture("_BaseMap"), nullptr) << "none was set: the shader shows grey";
    EXPECT_TRUE(material->Has("_BaseMap"));
    EXPECT_FALSE(material->Has("_Glow"));

    const auto copy = material->Copy();
    copy->SetFloat("_Cutoff", 0.2f);
    // The shader has no _Glow, so Has() can turn true here only through the copy's own value.
    copy->SetFloat("_Glow", 3);
    copy->SetScaleOffset("_BaseMap", {2, 3}, {0.5f, 0});
    copy->SetKeyword("_FAST", true);
    copy->SetTag("RenderType", "Transparent");
    copy->SetPass("ShadowCaster", false);
    copy->SetQueue(3000);
    EXPECT_EQ(copy->Float("_Cutoff"), 0.2f);
    EXPECT_TRUE(copy->Has("_Glow"));
    EXPECT_EQ(copy->Scale("_BaseMap"), (Vec2{2, 3}));
    EXPECT_TRUE(copy->Keyword("_FAST"));
    EXPECT_EQ(copy->Tag("RenderType"), "Transparent");
    EXPECT_FALSE(copy->PassOn("ShadowCaster"));

    EXPECT_EQ(material->Float("_Cutoff"), 0.5f);
    EXPECT_EQ(material->Scale("_BaseMap"), (Vec2{1, 1}));
    EXPECT_FALSE(material->Keyword("_FAST"));
    EXPECT_EQ(material->Tag("RenderType"), "Opaque");
    EXPECT_TRUE(material->PassOn("ShadowCaster"));
    EXPECT_EQ(material->Queue(), 2450);
    // A queue of -1 takes the copy's own 3000 away, and the 2450 of the shader counts again.
    copy->SetQueue(-1);
    EXPECT_EQ(copy->Queue(), 2450);
}

TEST(Material, WhatLivesCanBeListed)
{
    const auto textures = [] { return Living::All<Texture>().size(); };
    const auto material = Sample();
    material->SetTexture("_BaseMap", Texture::White());    // what is made once is there now
    const size_t before = textures();
    auto texture = std::make_shared<Texture>(4, 4);
    // This replaces the white texture, so Own().Textures() holds just the new one.
    material->SetTexture("_BaseMap", texture);
    EXPECT_EQ(textures(), before + 1);
    EXPECT_EQ(material->Own().Textures(), std::vector{texture});
    EXPECT_EQ(Living::All<Material>().back(), material.get());
    // Both the local pointer and the material hold the texture; the count falls back to `before`
    // only once both have let go.
    texture = nullptr;
    material->SetTexture("_BaseMap", nullptr);
    EXPECT_EQ(textures(), before);
}
