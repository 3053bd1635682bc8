/*
 * Draws maps and small hand-made scenes off the screen in the four graphics tiers and judges the
 * pixels that come back. A picture is taken by applying a tier and then drawing the stage, so the
 * order of those two calls decides what is seen. The map test compares whole pictures and counts
 * living objects, while the others probe single pixels or the size of a camera's buffers. The
 * graphics device is shared by the suite, but each test starts with a clean world of its own.
 */
#include "Engine/Assets/Assets.h"
#include "Engine/Core/World.h"
#include "Engine/Render/DrawList.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Weather/Weather.h"
#include "Presentation/Grafik/ZelkGrafik.h"
#include "Presentation/Grafik/ZelkMalzeme.h"
#include "Presentation/Grafik/ZelkOlumGri.h"
#include "Presentation/Grafik/ZelkSceneHdr.h"
#include "Stage/MapStage.h"
#include "TestData/CleanWorld.h"
#include "TestData/OffScreen.h"

#include <gtest/gtest.h>

namespace Zelk::Grafik {

using namespace Engine;

namespace {

// Two different maps, so that going from one to the other and back forces a real change of map
// between pictures.
constexpr MapStage::Place Lake{"28_LianHuaChi", {146, 5.5f, 104}, {126, 3, 66}},
    Wood{"38_CuiZhuLin_001", {121, 4, 92}, {121, 3, 122}};
constexpr int Width = 128, Height = 72;

// The device is made once, before the first test, and let go after the last one instead of at
// program exit. gtest builds a new fixture for each test, which is what renews World.
struct TierPictures : testing::Test {
    static void SetUpTestSuite() { device.emplace(); }
    static void TearDownTestSuite() { device.reset(); }
    inline static std::optional<TestData::OffScreen> device;

    TestData::CleanWorld World;
};

double Difference(const Picture& a, const Picture& b)    // the mean of all channels, 0 .. 255
{
    // Alpha is left out, hence the divisor of 3. Both pictures must have the same size, as b is
    // indexed by a's count. One channel off by 30 in a 128 x 72 picture gives 30 / 27648, about
    // 0.001, so a result of exactly 0 means that no colour differs anywhere.
    double sum = 0;
    for (size_t i = 0; i < a.Pixels.size(); i++)
        sum += std::abs(a.Pixels[i].R - b.Pixels[i].R) + std::abs(a.Pixels[i].G - b.Pixels[i].G)
               + std::abs(a.Pixels[i].B - b.Pixels[i].B);
    return sum / double(a.Pixels.size() * 3);
}

/// What is alive once the caches have let go.
std::map<std::string, size_t> Alive(MapStage& stage)
{
    stage.Camera->SetEnabled(false);
    ZelkMalzeme::ReleaseUnused();
    // Repeats until a pass finds nothing more, because an asset that is let go may have been the
    // last holder of another.
    while (Assets::ReleaseUnused()) {}
    for (int frame = 0; frame < 12; frame++)
        Engine::World::Frame(0);
    stage.Camera->SetEnabled(true);
    return {{"textures", Living::All<Texture>().size()},
            {"materials", Living::All<Material>().size()},
            {"meshes", Living::All<Mesh>().size()},
            {"all", Living::All<Living>().size()},
            {"components", FindAll<Component>(true).size()}};
}

}

TEST_F(TierPictures, ThereAndBackGivesTheFirstPictureAndLeaksNothing)
{
    MapStage stage;
    const auto take = [&](int tier) {
        ZelkGrafik::Apply(tier);
        return stage.Draw(Width, Height)->Read();
    };
    // Night is never switched off here, so the later comparison with the day pictures also demands
    // that showing a map brings the day back.
    const auto roam = [&] {
        ZelkGrafikHooks::SetNight(true);
        take(1), take(3);
        stage.Show(Wood);
        ZelkGrafikHooks::SetNight(true);
        take(2);
        stage.Show(Lake);
    };
    stage.Show(Lake);
    // A braced list is evaluated from left to right, so the tiers are applied in rising order.
    const std::vector<Picture> first{take(0), take(1), take(2), take(3)};
    for (size_t tier = 1; tier < first.size(); tier++)
        EXPECT_GT(Difference(first[tier], first[tier - 1]), 4) << "tier " << tier << " looks like the one below";
    // The order makes jumps that the first round did not: 3 to 0, 0 to 2 and 2 to 1.
    for (const size_t tier : {0, 2, 1})
        EXPECT_EQ(Difference(take(int(tier)), first[tier]), 0) << "tier " << tier << " after others";

    // The first round loads whatever stays loaded, so that the count after the second shows only
    // growth. Both counts are taken in tier 3, which is also where the loop below ends.
    roam();
    take(3);
    const auto alive = Alive(stage);
    roam();
    for (size_t tier = 0; tier < first.size(); tier++)
        EXPECT_EQ(Difference(take(int(tier)), first[tier]), 0) << "tier " << tier << " after another map and the night";
    EXPECT_EQ(Alive(stage), alive);
}

TEST_F(TierPictures, TheWeatherIsDrawnForWhoWantsIt)
{
    // Each call builds its own world and stage, so no sky carries over to the next. An empty
    // change tests as false and is skipped.
    const auto skyOf = [](const char* experiment, const std::function<void(Node&)>& change = {}) {
        const TestData::CleanWorld world;
        MapStage stage({"-zelkGrafik", "2", "-zelkWeatherDeney", experiment});
        Scene::SetActive([] {
            const Ref<Scene> map = Scene::Create("a");
            map->AddRoot("Sun")->Add<Light>();
            return map;
        }());
        if (change)
            change(stage.Camera->MyNode());
        return int(stage.Draw(32, 32)->Read().At(2, 28).B);
    };
    const int blue = skyOf("");
    EXPECT_GT(blue, 150);
    EXPECT_NEAR(skyOf("eski"), blue, 12);
    EXPECT_LT(skyOf("golge,ozellik"), 5);
    // Both the camera's name and a WeatherCamera already on it must keep the blue sky away.
    EXPECT_LT(skyOf("", [](Node& camera) { camera.Name = "_OnizlemeKamera"; }), 5);
    EXPECT_LT(skyOf("", [](Node& camera) { camera.Add<WeatherCamera>(); }), 5);
}

TEST_F(TierPictures, LabelsStaySharpAndKeepTheirColoursInEveryTier)
{
    MapStage stage({"-zelkMobilKalite", "1", "-zelkMobilOlcek", "0.5"});
    stage.Camera->Orthographic = true;
    // 32 units fill 32 pixels, so one unit is one pixel and the stroke from x 0 to 1 covers just
    // column 16.
    stage.Camera->OrthographicSize = 16;
    stage.Camera->ClearMode = Camera::Clear::Color;
    stage.Camera->Background = Color::Of(20, 160, 60);
    const Pixel red{210, 42, 34, 255};
    const auto stroke = MeshRenderer::Create("Label", Mesh::Square(), std::make_shared<Material>(Shader::Find("ZELK/Unlit")));
    stroke->MyNode().SetPosition({0.5f, 0, 5});
    stroke->MyNode().SetScale({1, 8, 1});    // one pixel wide
    stroke->Material()->SetColor("_BaseColor", red.ToColor());
    stroke->Material()->SetQueue(DrawList::FirstOverlay);
    for (int tier = 0; tier < 4; tier++) {
        ZelkGrafik::Apply(tier);
        const Picture picture = stage.Draw(32, 32)->Read();
        EXPECT_EQ(picture.At(16, 16), red) << tier;
        // The background's red is 20 and the label's 210. Were the label drawn at half scale and
        // then enlarged, its red would spill into these neighbours.
        EXPECT_LT(std::max(picture.At(15, 16).R, picture.At(17, 16).R), 30) << tier;
    }
}

TEST_F(TierPictures, DeathIsGreyInEveryTier)
{
    MapStage stage;
    ZelkSceneHdr::Init();
    // The state is static and outlives the test, so it is reset before and after.
    ZelkOlumGri::ResetForTests();
    stage.Camera->ClearMode = Camera::Clear::Color;
    stage.Camera->Background = Color::Of(20, 160, 60);
    ZelkOlumGri::State = {.State = ZelkOlumGri::Kip::Gri, .NewState = ZelkOlumGri::Kip::Gri, .DeathMode = true};
    for (int tier = 0; tier < 4; tier++) {
        ZelkGrafik::Apply(tier);
        const Pixel seen = stage.Draw(32, 32)->Read().At(16, 16);
        // The background is green, so equal channels must come from the death effect, and the
        // lower limit rules out a black picture.
        EXPECT_TRUE(seen.R == seen.G && seen.G == seen.B && seen.G > 40) << tier;
    }
    ZelkOlumGri::ResetForTests();
}

TEST_F(TierPictures, ACameraOffTheScreenGetsScaleAndDepth)
{
    // Declared before the subscription, so it is destroyed after it and the callback never meets a
    // dead pass.
    struct Look : Pass {
        Look() : Pass(500, "look") {}
        void Run(CameraFrame& frame) override { Seen = {frame.Color()->Width(), frame.Depth() != nullptr}; }
        std::pair<int, bool> Seen;
    } look;
    const MapStage stage({"-zelkMobilKalite", "1", "-zelkMobilOlcek", "0.5", "-zelkGrafik", "1"});
    const Base::Subscription begin = Camera::BeforeRender.Subscribe([&](Camera& camera) { camera.Enqueue(look); });
    const auto eye = Node::Create("Eye")->Add<Camera>();
    eye->Target = std::make_shared<RenderTexture>(64, 32);
    eye->Render();
    // Half of the target's 64 pixels. With a plain colour as background the same camera gets the
    // full 64 and no depth.
    EXPECT_EQ(look.Seen, std::pair(32, true));
    eye->ClearMode = Camera::Clear::Color;
    eye->Render();
    EXPECT_EQ(look.Seen, std::pair(64, false)) << "a portrait";
}

}
