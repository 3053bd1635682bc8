/*
 * Tests terrain from its data to its picture. The data tests check interpolated heights, the
 * independence of copies, and files that are whole or damaged. The picture tests clear the screen
 * to a glaring colour and count how many pixels still have it after a frame: none where ground
 * must cover the view, a known share where there are holes. They draw off screen with one device
 * for the whole suite, while each test gets its own world and camera.
 */
#include "Engine/Terrain/Terrain.h"

#include "Base/Errors.h"
#include "Engine/Assets/Template.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/World.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Render/SpriteRenderer.h"
#include "Engine/Terrain/TerrainFile.h"
#include "TestData/AssetFolder.h"
#include "TestData/OffScreen.h"

#include <gtest/gtest.h>

#include <optional>

using namespace Zelk;
using namespace Zelk::Engine;

namespace {

/// Waves on a square of `cells`, each one unit wide.
std::shared_ptr<TerrainData> Waves(int cells)
{
    // One more point than cells on each side, as the points sit at the corners of the cells.
    const auto data = std::make_shared<TerrainData>(Vec3{float(cells), 16, float(cells)}, cells + 1);
    std::vector<uint16_t> heights;
    for (int z = 0; z <= cells; z++)
        for (int x = 0; x <= cells; x++)
            heights.push_back(uint16_t((2 + std::sin(float(x) * 0.8f) + std::cos(float(z) * 0.5f)) * 12000));
    data->SetHeights(std::move(heights));
    return data;
}

struct TerrainPicture : testing::Test {
    // The device is made once for all tests of this fixture and released after the last.
    static void SetUpTestSuite() { device.emplace(); }
    static void TearDownTestSuite() { device.reset(); }
    inline static std::optional<TestData::OffScreen> device;

    TestData::CleanWorld World;
    // The camera's background, and thereby the mark of a pixel nothing was drawn on. A thing drawn
    // in exactly this colour would be counted as missing.
    static constexpr Pixel Missing{255, 0, 255, 255};

    void SetUp() override
    {
        Screen::PutSize(320, 240);
        Eye = Node::Create("Eye")->Add<Camera>();
        Eye->ClearMode = Camera::Clear::Color;
        Eye->Background = Missing.ToColor();
    }
    int CountMissing() const
    {
        Graphics::DrawFrame();
        const Picture picture = Graphics::WindowPicture()->Read();
        return int(std::count(picture.Pixels.begin(), picture.Pixels.end(), Missing));
    }
    Ref<Camera> Eye;
};

}

TEST(TerrainData, HeightsFollowTheTrianglesThatAreDrawn)
{
    // A height of 65.535 over 65535 steps makes each step 0.001, so a stored 1000 is a height of
    // 1.
    TerrainData data({20, 65.535f, 40}, 3);    // cells of 10 x 20
    // Row by row along z, with x running fastest: the 9000 is the middle point, at 10, 20.
    data.SetHeights({1000, 2000, 2000, 3000, 9000, 2000, 2000, 2000, 2000});
    // Each cell is split from its lowest corner to the opposite one. At 5, 10 that gives (1 + 9) /
    // 2 = 5, where blending four corners would give 3.75. At 7.5, 5 the lower triangle gives 1 +
    // 0.75 * 1 + 0.25 * 7 = 3.5. NAN counts as the edge at 0.
    const struct {
        float X, Z, Height;
    } cases[] = {
        {0, 0, 1},    {10, 20, 9},     {5, 10, 5},       // corners, the diagonal between them
        {5, 0, 1.5f}, {7.5f, 5, 3.5f}, {2.5f, 15, 4},    // an edge, below the diagonal and above it
        {20, 40, 2},  {-5, -5, 1},     {99, 99, 2},      // the edge goes on outside
        {NAN, 0, 1},
    };
    for (const auto& c : cases)
        EXPECT_NEAR(data.Height(c.X, c.Z), c.Height, 0.001f) << c.X << ", " << c.Z;
}

TEST(TerrainData, ACopyKeepsItsOwnShapeAndPaint)
{
    const auto own = Waves(8);
    // Fetched before copying, so that a copy which went on using or replacing the owner's texture
    // would be noticed.
    const auto shown = own->ShapeTexture();
    const auto copy = own->Copy();
    // 8 cells need 9 * 9 = 81 points.
    copy->SetHeights(std::vector<uint16_t>(81, TerrainData::Top));
    // One entry makes the whole ground a hole, yet Height() below still answers.
    copy->SetHoles(1, {true});
    EXPECT_FLOAT_EQ(copy->Height(3, 3), 16);
    EXPECT_LT(own->Height(3, 3), 16);
    EXPECT_EQ(own->HoleResolution(), 0);
    EXPECT_EQ(own->ShapeTexture(), shown);
    EXPECT_NE(copy->ShapeTexture(), shown);
}

struct TerrainFiles : testing::Test, TestData::AssetFolder {};

TEST_F(TerrainFiles, KeepEverythingAndNameDamagedOnes)
{
    const auto data = Waves(8);
    data->SetWeights(Picture(4, 4, {10, 20, 30, 40}));
    data->SetHoles(2, {false, true, false, false});
    const std::string bytes = TerrainFile::Write(*data, "[{ name Cao, tileSize 3 }]");
    Put("Land/Good.terrain", bytes);
    // Half of a valid file: it begins properly and then breaks off, unlike the next one, which is
    // wrong from its first byte.
    Put("Land/Short.terrain", bytes.substr(0, bytes.size() / 2));
    Put("Land/Other.terrain", "tea");

    const auto read = Assets::Load<TerrainData>("Land/Good");
    ASSERT_TRUE(read);
    EXPECT_EQ(read->Heights(), data->Heights());
    EXPECT_EQ(read->Weights().Pixels, data->Weights().Pixels);
    // Entry 1 of the 2 x 2 holes is x 1, z 0, as x runs fastest; asking for 0, 1 as well would
    // reveal swapped axes.
    EXPECT_TRUE(read->IsHole(1, 0) && !read->IsHole(0, 1));
    ASSERT_EQ(read->Layers().size(), 1u);
    EXPECT_EQ(read->Layers()[0].Name, "Cao");
    EXPECT_EQ(Log.size(), 0u);

    for (const char* name : {"Land/Short", "Land/Other"}) {
        // A damaged file yields null and a log line with its name, not an exception.
        EXPECT_FALSE(Assets::Load<TerrainData>(name));
        ASSERT_FALSE(Log.empty());
        EXPECT_NE(Log.back().find(name), std::string::npos) << Log.back();
    }
}

TEST_F(TerrainPicture, HasNoSeamsBetweenNearAndFar)
{
    const auto terrain = Node::Create("Terrain")->Add<Terrain>();
    terrain->SetData(Waves(256));
    for (const float x : {20.0f, 70.0f, 128.0f}) {
        const float ground = terrain->SampleHeight({x, 0, 100});
        Eye->MyNode().SetPosition({x, ground + 3, 100});
        // Looking 38 degrees down with a view of 60, the upper edge of the picture still points
        // about 8 degrees below the horizon. No sky is in sight, so a background pixel can only be
        // a gap.
        Eye->MyNode().SetRotation(Quat::Euler(38, 20, 0));
        Eye->FieldOfView = 60;
        EXPECT_EQ(CountMissing(), 0) << x;
    }
}

TEST_F(TerrainPicture, IsDrawnWhereTheHeightsAreAndNotInHoles)
{
    const auto terrain = Node::Create("Terrain")->Add<Terrain>();
    // Puts the middle of the 32 x 32 ground under the eye and its base at -3, which the bounds
    // must show.
    terrain->MyNode().SetPosition({-16, -3, -16});
    const auto data = std::make_shared<TerrainData>(Vec3{32, 10, 32}, 33);
    terrain->SetData(data);
    Eye->Orthographic = true;
    // Half the height of the view: it shows 16 units by about 21.3, well within the ground's 32.
    Eye->OrthographicSize = 8;
    Eye->MyNode().SetPosition({0, 20, 0});
    Eye->MyNode().SetRotation(Quat::Euler(90, 0, 0));
    EXPECT_EQ(CountMissing(), 0);
    EXPECT_FLOAT_EQ(terrain->WorldBounds().Min().Y, -3);

    data->SetHoles(2, {false, true, false, false});    // the quarter to the lower right
    // A quarter of 76800 pixels is 19200; the margin allows for the pixels along the hole's two
    // edges.
    EXPECT_NEAR(CountMissing(), 320 * 240 / 4, 300);
    terrain->DrawHeightmap = false;
    EXPECT_EQ(CountMissing(), 320 * 240);
}

TEST_F(TerrainPicture, ShowsWhatGrowsOnlyWithinItsDistance)
{
    const auto bush = std::make_shared<Template>("Bush", [](Node& root) {
        const auto renderer = root.Add<MeshRenderer>();
        renderer->SetMesh(Mesh::Cube());
        renderer->SetMaterial(SpriteRenderer::DefaultMaterial());
    });
    const auto data = std::make_shared<TerrainData>(Vec3{32, 10, 32}, 33);
    data->SetDetailResolution(8, 8);
    data->SetDetails({{.Model = bush}});
    // One count for each of the 8 * 8 = 64 detail cells.
    data->SetDetailCounts(0, std::vector<uint8_t>(64, 3));
    const auto terrain = Node::Create("Terrain")->Add<Terrain>();
    terrain->SetData(data);
    // With the ground hidden, a covered pixel can come only from the bushes.
    terrain->DrawHeightmap = false;
    Eye->MyNode().SetPosition({16, 20, 16});
    Eye->MyNode().SetRotation(Quat::Euler(90, 0, 0));

    constexpr int All = 320 * 240;
    EXPECT_LT(CountMissing(), All);
    terrain->DetailDistance = 0;    // as players set it who want none
    EXPECT_EQ(CountMissing(), All);
}
