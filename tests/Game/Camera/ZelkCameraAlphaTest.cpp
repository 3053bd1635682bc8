/*
 * Checks that what stands between camera and character is faded and later put back as it was. The
 * fixture holds a tree with a crown of leaves and a sign; the tests hand the tree to
 * ZelkCameraAlpha, or to a ZelkFade directly, and read the crown's materials. The last test
 * renders the crown and compares pixels.
 */
#include "Game/Camera/ZelkCameraAlpha.h"
#include "Engine/Core/Scene.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Ui/Text/WorldLabel.h"
#include "TestData/CleanWorld.h"
#include "TestData/OffScreen.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Engine;
using Game::ZelkCameraAlpha;
using Game::ZelkFade;

namespace {

class ZelkCameraAlphaTest : public testing::Test {
protected:
    ZelkCameraAlphaTest()
    {
        // The own alpha of 0.5 shows whether a fade multiplies it or overwrites it.
        Leaves->SetColor("_BaseColor", {1, 0.5f, 0, 0.5f});
        Leaves->SetFloat("_Cutoff", 0.5f);
        Skin->SetFloat("alphaCutoff", 0);
        // The empty slot in the middle must survive a fade and its end in its place.
        Crown->SetMaterials({Leaves, nullptr, Skin});
        Sign->SetText("Han");
    }
    // Reads the first slot as it is at the moment: Leaves itself, or what the fade has put in its
    // stead.
    float Alpha() const { return Crown->Material()->Color("_BaseColor").A; }

    TestData::CleanWorld World;
    std::shared_ptr<Material> Leaves = std::make_shared<Material>(Shader::Find("ZELK/Ortam")),
                              Skin = std::make_shared<Material>(Shader::Find("ZELK/Model"));
    Ref<Node> Tree = Node::Create("Tree");
    Ref<MeshRenderer> Crown = MeshRenderer::Create("Crown", Mesh::Cube(), nullptr, Tree);
    Ref<Ui::WorldLabel> Sign = Tree->AddChild("Sign")->Add<Ui::WorldLabel>();
};

TEST_F(ZelkCameraAlphaTest, WhatIsInTheWayIsSeenThroughAndThenAsBefore)
{
    ZelkCameraAlpha faded;
    faded.Apply({Tree}, 0.25f);
    EXPECT_TRUE(faded.IsFaded(Tree));
    // 0.5 of its own times 0.25.
    EXPECT_FLOAT_EQ(Alpha(), 0.125f);
    EXPECT_EQ(Crown->Material()->Float("_ZWrite"), 0);
    EXPECT_EQ(Crown->Material()->Queue(), Material::Transparent);
    EXPECT_FALSE(Crown->Material()->PassOn("ShadowCaster"));
    EXPECT_EQ(Crown->CastShadows, Renderer::Shadows::Off);
    EXPECT_EQ(Sign->Material(), Ui::WorldLabel::DefaultMaterial()) << "it can still be read";
    EXPECT_FLOAT_EQ(Leaves->Color("_BaseColor").A, 0.5f) << "other trees have the same leaves";

    faded.Apply({Tree}, 1);
    EXPECT_FLOAT_EQ(Alpha(), 0.125f) << "it stays as it is";
    // What is no longer in the list gets its own materials and shadows back.
    faded.Apply({}, 1);
    // Compares pointers, so an equal copy of a material would not do.
    EXPECT_EQ(Crown->Materials(), (std::vector{Leaves, std::shared_ptr<Material>(), Skin}));
    EXPECT_EQ(Crown->CastShadows, Renderer::Shadows::On);
    EXPECT_EQ(faded.Count(), 0u);
}

TEST_F(ZelkCameraAlphaTest, ThingsMayBeGoneBeforeTheyAreRestored)
{
    ZelkCameraAlpha faded;
    faded.Apply({Tree, nullptr}, 0.25f);
    EXPECT_FALSE(faded.IsFaded(nullptr));
    // The crown goes before its tree, so the fade is left with a renderer and a node that are both
    // gone when it ends.
    Crown->DestroyNow();
    Tree->DestroyNow();
    faded.Apply({}, 1);
    EXPECT_EQ(faded.Count(), 0u);
}

TEST_F(ZelkCameraAlphaTest, AFadeKeepsWithinItsLimits)
{
    // The filter leaves the sign out, and the empty slot doesn't count: Leaves and Skin make two.
    ZelkFade fade =
        ZelkFade::Begin(Tree, [](const Renderer& renderer) { return renderer.RendererKind() == Renderer::Kind::Text; });
    EXPECT_EQ(fade.MaterialCount(), 2u);
    // Held at 1, or the alpha would be 0.5 * 1.5 = 0.75.
    fade.Set(1.5f);
    EXPECT_FLOAT_EQ(Alpha(), 0.5f);
    fade.Set(0);
    EXPECT_EQ(Alpha(), 0);
    // The cutoff sinks with the alpha but stops at 0.001; one that was 0 from the start remains 0.
    EXPECT_FLOAT_EQ(Crown->Material(0)->Float("_Cutoff"), 0.001f);
    EXPECT_EQ(Crown->Material(2)->Float("alphaCutoff"), 0);
    fade.Release();
    EXPECT_EQ(fade.MaterialCount() + ZelkFade::Begin(nullptr).MaterialCount(), 0u);
}

/// However many leaves stand one behind the other, one sees through them as through one.
TEST_F(ZelkCameraAlphaTest, OfACrownOnlyTheNearestLeavesShow)
{
    const TestData::OffScreen device;
    // The sign would put its own pixels into the picture.
    Sign->MyNode().SetActive(false);
    Leaves->SetColor("_BaseColor", {1, 1, 1, 1});
    Leaves->SetKeyword("_ALPHATEST_ON", true);
    Leaves->SetKeyword("_YAPRAK", true);
    const Ref<Camera> eye = Node::Create("Eye")->Add<Camera>();
    eye->Target = std::make_shared<RenderTexture>(16, 16);
    eye->ClearMode = Camera::Clear::Color;
    eye->Background = {0, 0, 0, 1};
    // Renders that many white sheets before black and returns the green in the middle, which tells
    // how much the leaves cover. Twelve sheets blended one over the other at 0.25 would cover 1 -
    // 0.75^12, about 97 percent, where one covers 25.
    const auto seen = [&](int sheets) {
        MeshData data;
        for (int i = 0; i < sheets; i++) {    // from the farthest to the nearest
            const auto first = uint32_t(data.Vertices.size());
            const float z = 5 - 0.2f * float(i);
            data.Vertices.insert(data.Vertices.end(), {{-9, -9, z}, {-9, 9, z}, {9, 9, z}, {9, -9, z}});
            data.Submeshes.resize(1);
            // Two triangles a sheet; the second sheet begins at corner 4 and gives 4, 5, 6 and 4,
            // 6, 7.
            for (const uint32_t corner : {0, 1, 2, 0, 2, 3})
                data.Submeshes[0].Indices.push_back(first + corner);
        }
        data.ComputeNormals();
        Crown->SetMesh(std::make_shared<Mesh>(std::move(data)));
        Crown->SetMaterials({Leaves});
        ZelkCameraAlpha faded;
        faded.Apply({Tree}, 0.25f);
        eye->Render();
        faded.Clear();
        return int(eye->Target->Read().At(8, 8).G);
    };
    const int one = seen(1);
    // Two black pictures would be alike as well, so one sheet has to be visible first.
    EXPECT_GT(one, 8);
    EXPECT_NEAR(seen(12), one, 2);
}

}
