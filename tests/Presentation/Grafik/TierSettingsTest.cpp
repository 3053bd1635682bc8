/*
 * Checks that graphics settings reach the screen: a test changes one value, draws a frame and
 * counts the pixels that differ from a reference shot. The first tests do this with the fields of
 * a tier and with the shader globals of the ground, the later ones with carpet edges, shadow
 * cascades and coarser meshes. Tier records, shader globals and quality settings are shared state,
 * so a changed value is put back before the next comparison or at the end of the test. Repeating
 * the reference shot shows that nothing has stuck.
 */
#include "Engine/Assets/Assets.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/World.h"
#include "Engine/Render/Light.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Terrain/Terrain.h"
#include "Presentation/Grafik/ZelkBirim.h"
#include "Presentation/Grafik/ZelkGrafik.h"
#include "Presentation/Grafik/ZelkMalzeme.h"
#include "Stage/MapStage.h"
#include "TestData/OffScreen.h"

#include <gtest/gtest.h>

namespace Zelk::Grafik {

using namespace Engine;
using Kademe = ZelkGrafikAyar::Kademe;

namespace {

// Resets the world on both sides of a test. The device is a member, so it exists before the
// constructor's body runs and is still there during the reset in the destructor.
class TierSettings : public testing::Test {
protected:
    TierSettings()
    {
        Engine::World::Reset();
        Screen::PutSize(160, 90);
    }
    ~TierSettings() override { Engine::World::Reset(); }

    // Draws a whole frame at the size last given to Screen::PutSize, so pictures can be compared
    // only while that size stays the same.
    static Picture Shot()
    {
        Graphics::DrawFrame();
        return Graphics::WindowPicture()->Read();
    }

    // Counts pixels, not amounts, and looks at red and green only. Red and green each off by 1 add
    // up to 2 and pass as equal, while a sum of 3 counts. Both pictures must have the same size.
    static int Differing(const Picture& a, const Picture& b)
    {
        int count = 0;
        for (size_t i = 0; i < a.Pixels.size(); i++)
            count += std::abs(a.Pixels[i].R - b.Pixels[i].R) + std::abs(a.Pixels[i].G - b.Pixels[i].G) > 2;
        return count;
    }

    /// The village's road, with a figure and a prop that have their materials as models bring them.
    static void Roadside(MapStage& stage)
    {
        stage.Show({"Pinarbasi", {229.5f, 2, 114}, {218, 0, 119}});
        // The balls stand 4 units before the camera, 1.5 to each side. Only the left one is marked
        // as a unit, and that before its upgrade, so settings for figures and settings for props
        // both have something to show on.
        for (const float right : {-1.5f, 1.5f}) {
            const Ref<Node> ball =
                &MeshRenderer::Create("Ball", Mesh::Sphere(), std::make_shared<Material>(Shader::Find(ZelkMalzeme::GltfPbr)))
                     ->MyNode();
            ball->Find<Renderer>()->Material()->SetColor("baseColorFactor", {0.4f, 0.3f, 0.3f, 1});
            ball->SetPosition(stage.Camera->MyNode().World().Point({right, 0, 4}));
            if (right < 0)
                ZelkBirim::Isaretle(ball);
            ZelkMalzeme::Upgrade(ball);
        }
    }

    const TestData::OffScreen _device;
};

}

TEST_F(TierSettings, NoSettingOfATierIsOnlyStored)
{
    // Each entry moves one field away from its packaged value. A new field of a tier belongs here
    // too, with AtNight set if its effect can be seen only then.
    const struct {
        const char* Name;
        void (*Change)(Kademe&);
        bool AtNight = false;
    } settings[] = {
        {"qualityIndex", [](Kademe& tier) { tier.qualityIndex = 0; }},
        {"hacim", [](Kademe& tier) { tier.hacim = nullptr; }},
        {"postFx", [](Kademe& tier) { tier.postFx = false; }},
        {"aa", [](Kademe& tier) { tier.aa = 3; }},
        {"aaKalite", [](Kademe& tier) { tier.aaKalite = 2; }},
        {"malzemeYukselt", [](Kademe& tier) { tier.malzemeYukselt = false; }},
        {"araziShader", [](Kademe& tier) { tier.araziShader = false; }},
        {"gokyuzu", [](Kademe& tier) { tier.gokyuzu = false; }},
        {"yukseklikSisi", [](Kademe& tier) { tier.yukseklikSisi = false; }},
        {"aniso", [](Kademe& tier) { tier.aniso = 0; }},
        {"lodBias", [](Kademe& tier) { tier.lodBias = 0.3f; }},
        {"otoNormal", [](Kademe& tier) { tier.otoNormal = 4; }},
        {"otoParlak", [](Kademe& tier) { tier.otoParlak = 0.7f; }},
        {"rim", [](Kademe& tier) { tier.rim = 1; }},
        {"rimOrtam", [](Kademe& tier) { tier.rimOrtam = 1; }},
        {"karakterDolgu", [](Kademe& tier) { tier.karakterDolgu = 1; }},
        {"araziVaryasyon", [](Kademe& tier) { tier.araziVaryasyon = 0; }},
        {"araziMakro", [](Kademe& tier) { tier.araziMakro = 0; }},
        {"araziGurultu", [](Kademe& tier) { tier.araziGurultu = 10; }},
        {"sisCarpan", [](Kademe& tier) { tier.sisCarpan = 5; }},
        {"cimYogunluk", [](Kademe& tier) { tier.cimYogunluk = 0.1f; }},
        {"cimMesafe", [](Kademe& tier) { tier.cimMesafe = 10; }},
        {"haricHava", [](Kademe& tier) { tier.haricHava = true; }},
        {"geceIsikSiniri", [](Kademe& tier) { tier.geceIsikSiniri = 0; }, true},
    };
    MapStage stage({"-zelkGrafik", "1"});
    Roadside(stage);
    // Writes into the record of the current tier itself, so that Apply meets the changed value.
    // The copy in packaged is the way back.
    Kademe& tier = const_cast<Kademe&>(*ZelkGrafik::Current);
    const Kademe packaged = tier;
    // The order matters: haricHava is cleared before the change, so that its own entry can still
    // switch it on, and Apply has to follow the change to carry it into the scene. Restoring the
    // record at the end does not apply it, which the next call does.
    const auto shotWith = [&](void (*change)(Kademe&), bool atNight) {
        tier.haricHava = false;    // the weather has a sky and a mist of its own
        change(tier);
        ZelkGrafik::Apply(1);
        ZelkGrafikHooks::SetNight(atNight);
        Picture shot = Shot();
        ZelkGrafikHooks::SetNight(false);
        tier = packaged;
        return shot;
    };
    // Indexed by AtNight: element 0 is the day and element 1 the night, so a night setting is not
    // compared with a day picture.
    const Picture usual[] = {shotWith([](Kademe&) {}, false), shotWith([](Kademe&) {}, true)};
    for (const auto& setting : settings)
        EXPECT_GT(Differing(shotWith(setting.Change, setting.AtNight), usual[setting.AtNight]), 10) << setting.Name;
    EXPECT_EQ(Differing(shotWith([](Kademe&) {}, false), usual[0]), 0) << "back again";
}

TEST_F(TierSettings, NoSettingOfTheGroundIsOnlyStored)
{
    MapStage stage({"-zelkGrafik", "3"});
    stage.Show({"Pinarbasi", {233, 1, 112}, {231, 0, 112}});
    const Picture usual = Shot();
    // The first pair fixes the element type, and the whole numbers after it become floats.
    for (const auto& [name, other] : {std::pair{"_ZelkZemin", 0.0f},
                                      {"_ZelkZParallax", 1},
                                      {"_ZelkZDerinlik", 0},
                                      {"_ZelkZAdim", 1},
                                      {"_ZelkZDetay", 0},
                                      {"_ZelkZDetayOlcek", 0.3f},
                                      {"_ZelkZDetayMesafe", 1},
                                      {"_ZelkZGecis", 2}}) {
        // The old value is read before it is overwritten and put back after the shot, so each
        // picture differs from the usual one by a single global.
        const float packaged = Shader::Globals().Float(name);
        Shader::Globals().SetFloat(name, other);
        EXPECT_GT(Differing(Shot(), usual), 10) << name;
        Shader::Globals().SetFloat(name, packaged);
    }
    EXPECT_EQ(Differing(Shot(), usual), 0);
}

TEST_F(TierSettings, AnUpgradedFloorGetsTheDepthOfItsGroundSet)
{
    MapStage stage({"-zelkGrafik", "3"});
    Node::Create("Sun")->Add<Light>();
    const auto imported = std::make_shared<Material>(Shader::Find(ZelkMalzeme::GltfPbr));
    imported->SetTexture("baseColorTexture", Assets::Load<Texture>("World/Ground/tas_doseme#tiled"));
    Node& floor = MeshRenderer::Create("Floor", Mesh::Square(), imported)->MyNode();
    floor.SetPosition({0, 0, 2}), floor.SetRotation(Quat::Euler(50, 0, 0)), floor.SetScale({4, 4, 4});
    // Runs after the texture is set, since the ground set has to be found from what the imported
    // material brings.
    ZelkMalzeme::Upgrade(&floor);
    ZelkGrafik::Apply(3);
    stage.Settle();
    const Picture usual = Shot();
    for (const char* name : {"_ZelkZemin", "_ZelkZDerinlik", "_ZelkZDetay"}) {
        Shader::Globals().SetFloat(name, 0);
        EXPECT_GT(Differing(Shot(), usual), 100) << name;
        // Nothing is saved here, unlike in the test above: Apply itself must write the globals
        // anew, and the last comparison fails if it leaves one of them at 0.
        ZelkGrafik::Apply(3);
    }
    EXPECT_EQ(Differing(Shot(), usual), 0);
}

TEST_F(TierSettings, TheEdgeOfACarpetIsDarkOnlyWithoutTheGuard)
{
    Screen::PutSize(480, 270);
    MapStage stage({"-zelkGrafik", "2"});
    stage.Show({"01_ZhuCheng_003", {517, 9, 676}, {525, 0, 686}});
    // The carpet's frame stands on the terrain's height at its centre, so local points can be
    // turned into world points along its edge.
    const Matrix carpet = Matrix{.Position = {529, FindAny<Terrain>()->SampleHeight({529, 0, 690}), 690}};
    const auto darkOnTheEdge = [&] {
        const Picture shot = Shot();
        int dark = 0;
        // Walks the 12 units of the edge at local z -6 in about 120 steps and looks at 7 rows
        // around each point. A pixel is dark when its brightest channel is below 45. Neighbouring
        // steps may hit the same pixel, so the limits below count samples, not distinct pixels.
        for (float along = -6; along < 6; along += 0.1f) {
            const Vec3 at = stage.Camera->WorldToScreen(carpet.Point({along, 0.1f, -6}));
            for (int y = int(at.Y) - 3; y <= int(at.Y) + 3; y++)
                dark += std::max({shot.At(int(at.X), y).R, shot.At(int(at.X), y).G, shot.At(int(at.X), y).B}) < 45;
        }
        return dark;
    };
    EXPECT_LT(darkOnTheEdge(), 5);
    // Setting this global to 1 turns the guard off. The dark pixels that then appear prove that
    // the first check looked at the right place.
    Shader::Globals().SetFloat("_ZelkTurevKorumaYok", 1);
    EXPECT_GT(darkOnTheEdge(), 20);
    Shader::Globals().SetFloat("_ZelkTurevKorumaYok", 0);
}

/// Posts stand along the view, each in another cascade. Their shadows must lie where the sun throws them.
TEST_F(TierSettings, CascadesKeepNearShadowsSharpAndFarOnesInPlace)
{
    Screen::PutSize(320, 320);
    const auto white = std::make_shared<Material>(Shader::Find("ZELK/Ortam"));
    const auto box = [&](const Vec3& at, const Vec3& size) {
        Node& node = MeshRenderer::Create("Box", Mesh::Cube(), white)->MyNode();
        node.SetPosition(at), node.SetScale(size);
    };
    // One unit thick and centred at -0.5, so its top lies at height 0, where shadeAt looks.
    box({0, -0.5f, 50}, {200, 1, 200});
    const auto sun = Node::Create("Sun")->Add<Light>();
    sun->ShadowMode = Light::Shadows::Soft;
    sun->MyNode().SetRotation(Quat::Euler(45, 90, 0));
    const auto camera = Node::Create("Camera")->Add<Camera>();
    camera->MyNode().SetPosition({0, 4, 0});
    camera->MyNode().SetRotation(Quat::Euler(20, 0, 0));
    const std::pair<float, float> posts[] = {{5, 0.16f}, {22, 2}, {60, 14}};    // how far and how thick
    // The sun falls at 45 degrees towards +x, so a shadow is as long as its post is high. The post
    // at 22 stands at x -5.5 and is 11 high, its shadow ends at x 5.5, and the point probed at x 0
    // lies in the middle.
    for (const auto& [far, thick] : posts)
        box({-far / 4, far / 4, far}, {0.16f, far / 2, thick});

    const Quality::Settings before = Quality::Active();
    const auto shadeAt = [&](int cascades, float far, float beside) {
        // Assigns a whole new record, so fields not named here fall back to their defaults and
        // don't depend on the quality that was active.
        Quality::Active() = {.ShadowDistance = 100, .ShadowResolution = 512, .ShadowCascades = cascades};
        const Vec3 at = camera->WorldToScreen({0, 0, far + beside});
        return int(Shot().At(int(at.X), int(at.Y)).G);
    };
    // The second point lies one and a half thicknesses nearer, outside the shadow. For the post at
    // 22, which is 2 thick, the shadow covers z 21 to 23 and the lit point is at 19.
    for (const auto& [far, thick] : posts)
        EXPECT_LT(shadeAt(4, far, 0) + 40, shadeAt(4, far, -thick * 1.5f)) << far;
    // A single map of 512 texels stretched over 100 units has about 0.2 units per texel, more than
    // the post's 0.16.
    EXPECT_GT(shadeAt(1, 5, 0), shadeAt(4, 5, 0) + 20) << "one map of this size is too coarse for the thin post";
    Quality::Active() = before;
}

TEST_F(TierSettings, APropGetsPlainerWithTheDistanceAsTheBiasSays)
{
    const auto prop = MeshRenderer::Create("Prop", Mesh::Sphere(), std::make_shared<Material>(Shader::Find("ZELK/Ortam")));
    prop->Coarser = {{Mesh::Cube(), 10}, {Mesh::Square(), 20}};
    const auto camera = Node::Create("Camera")->Add<Camera>();
    camera->MainCamera = true;
    const float before = Quality::Active().LodBias;
    // What counts is the distance divided by scale and bias, held against the limits 10 and 20. At
    // 21 with bias 2 it is 10.5, which gives the cube, and at 21 with scale 3 it is 7, which keeps
    // the sphere.
    for (const auto& [away, scale, bias, mesh] : {std::tuple{9.0f, 1.0f, 1.0f, Mesh::Sphere()},
                                                  {11, 1, 1, Mesh::Cube()},
                                                  {21, 1, 1, Mesh::Square()},
                                                  {21, 1, 2, Mesh::Cube()},
                                                  {21, 3, 1, Mesh::Sphere()}}) {
        Quality::Active().LodBias = bias;
        prop->MyNode().SetPosition({0, 0, away}), prop->MyNode().SetScale({scale, scale, scale});
        Shot();
        // The drawn mesh is recognised by its number of indices. This works because the prop is
        // the only thing in the scene, so anything else drawn here would spoil the count.
        EXPECT_EQ(size_t(Graphics::Counted().Vertices), mesh->Data().Submeshes[0].Indices.size())
            << away << " " << scale << " " << bias;
    }
    Quality::Active().LodBias = before;
}

}
