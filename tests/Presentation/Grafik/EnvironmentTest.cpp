/*
 * Checks how a map's own sun, fog and sky are taken over, changed and given back. Scene::SetActive
 * is the trigger: Enter fills a small scene and makes it the active one, and ZelkCevre dresses it
 * by the tier of the MapStage built before, with its own sky or with the weather behind
 * ZelkHaricHava. Apply changes the tier and SetNight the time of day on the map that is active.
 * The bridge and the division of water meshes are also called directly.
 */
#include "Presentation/Grafik/ZelkCevre.h"

#include "Engine/Assets/Assets.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Weather/Weather.h"
#include "Engine/Weather/WeatherSettings.h"
#include "Game/Map/ZelkMapObject.h"
#include "Presentation/Fx/ZelkFxAmbient.h"
#include "Presentation/Grafik/ZelkCevreProfili.h"
#include "Presentation/Grafik/ZelkGrafik.h"
#include "Presentation/Grafik/ZelkWeatherBridge.h"
#include "Stage/MapStage.h"
#include "TestData/CleanWorld.h"

#include <gtest/gtest.h>

namespace Zelk::Grafik {

using namespace Engine;
using Kopru::ZelkHaricHava;
using Kopru::ZelkHavaHarita;

namespace {

testing::AssertionResult Near(const Color& a, const Color& b)
{
    if (std::max({std::abs(a.R - b.R), std::abs(a.G - b.G), std::abs(a.B - b.B), std::abs(a.A - b.A)}) < 0.001f)
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << a.R << " " << a.G << " " << a.B << " " << a.A;
}

/// A map of nothing but a sun and its air, made the active one.
Ref<Scene> Enter(const std::string& name, const Color& fog = {0.2f, 0.2f, 0.2f, 1})
{
    const Ref<Scene> map = Scene::Create(name);
    const Ref<Light> sun = map->AddRoot("Sun")->Add<Light>();
    sun->MyNode().SetRotation(Quat::Euler(45, 0, 0));
    sun->ShadowMode = Light::Shadows::Hard;
    sun->ShadowStrength = 0.6f;
    Environment& air = Environment::Of(*map);
    air.FogMode = Environment::Fog::Linear;
    air.FogColor = fog;
    air.AmbientSky = {0.5f, 0.5f, 0.5f, 1};
    // Activation comes last: tests read the result right after Enter without a frame between, so
    // the sun and the air must be complete by now.
    Scene::SetActive(map);
    return map;
}

Ref<Light> SunOf(const Ref<Scene>& map) { return map->Find("Sun")->Find<Light>(); }

Ref<MeshRenderer> Lantern(const std::string& model, const Vec3& at, const std::shared_ptr<Material>& material = nullptr)
{
    const auto lantern = MeshRenderer::Create(model, Mesh::Cube(), material);
    lantern->MyNode().SetPosition(at);
    lantern->MyNode().Add<Map::ZelkMapObject>()->model = model;
    return lantern;
}

struct MapEnvironment : testing::Test {
    // A member outlives the locals of a test, so the clean world is there before each MapStage and
    // goes after it.
    TestData::CleanWorld World;
};

}

TEST_F(MapEnvironment, TheOwnSkyTakesItsColoursFromTheMap)
{
    const MapStage stage({"-zelkHavaKapali", "-zelkCevreVarsayilan", "-zelkGrafik", "2"});
    const Ref<Scene> map = Enter("a");
    const Environment& air = Environment::Active();
    ASSERT_TRUE(air.Sky);
    EXPECT_FALSE(ZelkCevre::HariciAktif);
    // With the map's fog at 0.2 the horizon lies four tenths of the way to white, 0.2 + 0.4 * 0.8
    // = 0.52, and the shader's fog below four tenths of the way to that horizon, 0.2 + 0.4 * 0.32
    // = 0.328.
    EXPECT_TRUE(Near(air.Sky->Color("_UfukRenk"), {0.52f, 0.52f, 0.52f, 1.3743f}));
    EXPECT_TRUE(Near(air.Sky->Color("_UstRenk"), {0.356f, 0.47f, 0.68f, 1}));
    EXPECT_TRUE(Near(Shader::Globals().Color("_ZelkSisRenk"), {0.328f, 0.328f, 0.328f, 0.35f}));
    EXPECT_EQ(SunOf(map)->ShadowMode, Light::Shadows::Soft);

    ZelkGrafik::Apply(0);
    EXPECT_FALSE(air.Sky);
    EXPECT_TRUE(Near(Shader::Globals().Color("_ZelkSisRenk"), {0.2f, 0.2f, 0.2f, 0}));
}

TEST_F(MapEnvironment, TheMapBeforeIsPutBackIntoItsOwnScene)
{
    const MapStage stage({"-zelkGrafik", "2"});
    const Color red{0.9f, 0.1f, 0.1f, 1}, green{0.1f, 0.9f, 0.1f, 1};
    const Ref<Scene> first = Enter("a", red);
    ZelkGrafikHooks::SetNight(true);
    ASSERT_TRUE(ZelkCevre::HariciAktif);
    EXPECT_FALSE(SunOf(first)->Enabled());

    Enter("b", green);
    EXPECT_FALSE(ZelkCevre::Night);
    EXPECT_TRUE(SunOf(first)->Enabled());
    // The first scene is no longer the active one here, so its values have to go back through its
    // own Environment; written to the active one, they would put red over the green of b.
    EXPECT_EQ(Environment::Of(*first).FogMode, Environment::Fog::Linear);
    EXPECT_EQ(Environment::Of(*first).AmbientSky.R, 0.5f);
    ZelkGrafik::Apply(0);
    EXPECT_EQ(Environment::Active().FogColor, green);
}

TEST_F(MapEnvironment, TheWeatherGoesWithTheMap)
{
    const MapStage stage({"-zelkGrafik", "3"});
    Enter("a");
    ASSERT_TRUE(Engine::Weather::Current());
    Scene::SetActive(Scene::Create("menu"));
    EXPECT_FALSE(ZelkCevre::Map());
    EXPECT_FALSE(Engine::Weather::Current());
    EXPECT_FALSE(ZelkCevre::HariciAktif);
}

TEST_F(MapEnvironment, EachWeatherTemplateHasItsOwnObject)
{
    const MapStage stage({"-zelkGrafik", "3"});
    Enter("a");
    const Ref<Engine::Weather> usual = Engine::Weather::Current();
    Enter("79_JianShan_001");
    ASSERT_TRUE(usual && Engine::Weather::Current());
    // The scene's name chooses the template, and this one has higher mountains. The object of the
    // other is only made inactive, so b gets the very same one again and the count, inactive ones
    // included, stays at 2.
    EXPECT_GT(Engine::Weather::Current()->Mountains, usual->Mountains);
    EXPECT_FALSE(usual->Active());
    Enter("b");
    EXPECT_EQ(Engine::Weather::Current(), usual);
    EXPECT_EQ(FindAll<Engine::Weather>(true).size(), 2u);
}

TEST_F(MapEnvironment, AWeatherThatFailsLeavesTheMapItsOwnSky)
{
    struct Failing : Kopru::IZelkHaricHava {
        std::string Ad() const override { return "failing"; }
        bool Uygula(const Ref<Node>&, const ZelkHavaHarita&) override { throw Base::InvalidState("no sky"); }
        void Birak(const Ref<Node>&) override {}
    };
    const MapStage stage({"-zelkGrafik", "2"});
    // Set after the stage and before Enter, because entering is what calls Uygula. The exception
    // must end there and leave the map's sun on and the own sky in place.
    ZelkHaricHava::Aktif = std::make_shared<Failing>();
    const Ref<Scene> map = Enter("a");
    EXPECT_FALSE(ZelkCevre::HariciAktif || Engine::Weather::Current());
    EXPECT_TRUE(SunOf(map)->Enabled() && Environment::Active().Sky);
}

TEST_F(MapEnvironment, TheBridgeLaysTheMapOverTheWeather)
{
    const MapStage stage;
    const Ref<Node> object = Assets::Load<Template>("ZelkYerel/Hava")->Clone();
    const auto weather = object->Find<Engine::Weather>();
    const Atmosphere& air = object->Find<WeatherAtmosphere>()->Now;
    const auto apply = [&](const ZelkHavaHarita& map) {
        EXPECT_TRUE(ZelkHaricHava::Aktif->Uygula(object, map));
        Engine::World::Frame(0.1f);    // the weather's own values must not come back
    };

    // A sun colour of 0.3 is dark enough to set the clock to midnight although gece is off. The 30
    // of yukSisTaban lifts the clouds by as much, and with no direction given the sun takes {0.3,
    // -0.8, 0.5}.
    apply({.kademe = 1, .gunesRenk = {0.3f, 0.3f, 0.3f, 1}, .gunesSiddet = 2, .yukSisTaban = 30, .bulut = 1.4f});
    EXPECT_EQ(WeatherSettings::Instance()->Style()->Name, "ZELK_Orta");
    EXPECT_EQ(weather->CloudDownsampling(), 4);
    EXPECT_LT(Distance(weather->Sun->MyNode().Forward(), Vec3{0.3f, -0.8f, 0.5f}.Normalized()), 0.001f);
    EXPECT_EQ(weather->Sun->Intensity, 2);
    EXPECT_EQ(object->Find<WeatherClock>()->Now, WeatherClock::Midnight) << "a dark sun";
    EXPECT_NEAR(air.Fog[2].Start, 5333.33f, 0.01f);
    EXPECT_EQ(air.HeightFog.Falloff, 16);
    EXPECT_EQ(air.CloudHeight, Atmosphere().CloudHeight + 30);
    EXPECT_EQ(std::tuple(weather->Cover.Cumulus, weather->Cover.Cirrus, weather->Cover.Altocumulus), std::tuple(1, 0.5f, 0.6f));

    // Tier 7 ends at ZELK_Ultra, and a fog that ends at 50, before its start at 100, gives a start
    // of 101. At night the moon becomes the scene's sun, with the shadow strength of 0.6 from
    // haritaGunes and the direction geceYon brought to length 1.
    apply({.kademe = 7,
           .gece = true,
           .sis = true,
           .sisBaslangic = 100,
           .sisBitis = 50,
           .geceVar = true,
           .geceYon = {0, -1, 1},
           .haritaGunes = SunOf(Enter("a"))});
    EXPECT_EQ(WeatherSettings::Instance()->Style()->Name, "ZELK_Ultra");
    EXPECT_EQ(air.Fog[4].Start, 101);
    EXPECT_EQ(weather->Sun->Intensity, 0);
    EXPECT_EQ(Environment::Active().Sun, weather->Moon);
    EXPECT_EQ(weather->Moon->ShadowStrength, 0.6f);
    EXPECT_LT(Distance(weather->Moon->MyNode().Forward(), Vec3{0, -1, 1}.Normalized()), 0.001f);

    // Without its WeatherAtmosphere an object can't be dressed, and Uygula answers false instead
    // of throwing.
    object->Find<WeatherAtmosphere>()->DestroyNow();
    EXPECT_FALSE(ZelkHaricHava::Aktif->Uygula(object->Clone(), {}));
    EXPECT_FALSE(ZelkHaricHava::Aktif->Uygula(Node::Create("empty"), {}));
}

TEST_F(MapEnvironment, APhoneLetsGoOfTheWeathersTextures)
{
    for (const char* keep : {"0", "1"}) {
        const MapStage stage({"-zelkMobilKalite", "1", "-zelkMobilHavaTut", keep, "-zelkGrafik", "3"});
        Enter("a");
        Engine::World::Frame(0);
        // Watched, not held: a shared pointer here would keep the texture alive in both rounds. An
        // empty pointer counts as expired too, so the check before Apply is needed.
        const std::weak_ptr<Texture> billows = WeatherSettings::Instance()->CloudBillows.Loaded;
        ASSERT_FALSE(billows.expired());
        ZelkGrafik::Apply(0);
        EXPECT_EQ(billows.expired(), keep == std::string("0")) << keep;
    }
}

TEST_F(MapEnvironment, WaterIsDividedInMetres)
{
    const auto quad = [](const Vec3& third) {
        MeshData data;
        data.AddQuad({0, 0, 0}, {0, 0, 1}, third, {1, 0, 0});
        return std::make_shared<Mesh>(data);
    };
    // Cells along a side are its scaled length over the step, from 1 to 256, with one more vertex
    // than cells: 10 by 4 at step 2 has 5 by 2 cells and 6 * 3 vertices. In the budget case 100 /
    // 1.58 needs 64 cells, and the long side is held to 256.
    const struct {
        const char* What;
        std::shared_ptr<Mesh> Own;
        Vec3 Scale;
        float Step;
        size_t Vertices;
    } cases[] = {
        {"scaled", quad({1, 0, 1}), {10, 1, 4}, 2, 6 * 3},
        {"without width", quad({1, 0, 1}), {10, 1, 0}, 2, 6 * 2},
        {"long", quad({1, 0, 1}), {1000, 1, 2}, 2, 257 * 2},
        {"beyond the budget: steps of 1.58", quad({1, 0, 1}), {10000, 1, 100}, 1, 257 * 65},
        {"no rectangle", quad({0.6f, 0, 0.6f}), {10, 1, 10}, 2, 4},
        {"a fall", quad({1, 1, 1}), {10, 1, 10}, 2, 4},
        {"a cube", Mesh::Cube(), {10, 10, 10}, 2, Mesh::Cube()->Data().Vertices.size()},
    };
    for (const auto& c : cases) {
        const auto water = MeshRenderer::Create("Su_1", c.Own, nullptr);
        water->MyNode().SetScale(c.Scale);
        ZelkCevre::Subdivide(water, c.Step);
        // A finer step changes nothing on a mesh that is divided already, and the 0 below gives
        // back the very mesh it had.
        ZelkCevre::Subdivide(water, 0.5f);    // it is divided already, or can't be
        EXPECT_EQ(water->Mesh()->Data().Vertices.size(), c.Vertices) << c.What;
        EXPECT_EQ(water->Mesh()->Bounds(), c.Own->Bounds()) << c.What;
        ZelkCevre::Subdivide(water, 0);
        EXPECT_EQ(water->Mesh(), c.Own) << c.What;
    }
}

TEST_F(MapEnvironment, TheNightLightsTheNearestLanternsAndFires)
{
    const MapStage stage({"-zelkHavaKapali", "-zelkGrafik", "2"});    // its camera looks at 0 0 15
    const Ref<Scene> map = Enter("a");
    const Color day = Environment::Active().AmbientSky;
    const auto paper = std::make_shared<Material>(Shader::Find("ZELK/Ortam"));
    // From the point looked at, the lanterns are 45, 3, 1 and 15 away and the fire 25. The huoba
    // at 18 stands 2 from the lit one at 16 and gets no light of its own, so the second goes to
    // the fire. The stool gets none although its name begins with deng.
    Lantern("far_DENG", {0, 0, 60});
    Lantern("huoba", {0, 0, 18});
    Lantern("denglong", {0, 0, 16}, paper);
    Lantern("dengzi", {0, 0, 30});    // a stool
    const auto fire = Node::Create("Fire")->AddDisabled<Fx::ZelkFxEffect>();
    fire->effectId = 71047;
    fire->MyNode().SetPosition({0, 0, 40});
    Node::Create("Effects")->AddDisabled<Fx::ZelkFxAmbient>()->effects = {fire, nullptr};

    const auto lit = [&] {
        std::vector<float> places;
        for (const auto& lamp : map->Find("_ZelkGeceIsiklari")->Children())
            places.push_back(lamp->Position().Z);
        return places;
    };
    ZelkGrafikAyar::Kademe tier{.geceIsikSiniri = 2};
    ZelkCevre::SetNight(true, &tier);
    EXPECT_EQ(lit(), (std::vector<float>{16, 40}));
    EXPECT_TRUE(paper->Keyword("_EMISSION"));
    EXPECT_TRUE(Near(SunOf(map)->Color, {0.6305f, 0.702f, 0.8905f, 1}));
    EXPECT_TRUE(Near(Environment::Active().AmbientEquator, {0.29952f, 0.34176f, 0.4896f, 1.92f}));
    // The light leans 27 degrees from straight down: cos 27 is 0.891 and sin 27 is 0.454.
    EXPECT_LT(Distance(SunOf(map)->MyNode().Forward(), {0, -0.8910f, -0.4540f}), 0.001f) << "27 of the 45 degrees";

    ZelkGrafik::Apply(0);
    // The limit of 2 came with the tier passed to SetNight; under tier 0 the far lantern is lit as
    // well.
    EXPECT_EQ(lit(), (std::vector<float>{16, 40, 60})) << "the night outlasts a change of tier";
    EXPECT_FALSE(paper->Keyword("_EMISSION"));

    ZelkCevre::SetNight(false, nullptr);
    EXPECT_FALSE(map->Find("_ZelkGeceIsiklari"));
    EXPECT_EQ(Environment::Active().AmbientSky, day);
}

TEST_F(MapEnvironment, NoHouseGlowsWithTheLanterns)
{
    MapStage stage({"-zelkGrafik", "2"});
    stage.Show({"Pinarbasi", {228, 3, 97}, {238, 2, 117}});
    ZelkGrafikHooks::SetNight(true);
    ASSERT_TRUE(ZelkCevre::NightFor("Pinarbasi"));
    EXPECT_GT(size_t(ZelkCevre::NightLightCount), ZelkCevre::NightFor("Pinarbasi")->lights.size());
    // Checked both ways: a Deng without the keyword fails as well as a house that has it.
    for (const auto& thing : FindAll<Map::ZelkMapObject>())
        for (const Ref<Renderer>& renderer : thing->MyNode().All<Renderer>())
            for (const auto& material : renderer->Materials())
                ASSERT_EQ(material->Keyword("_EMISSION"), thing->model.starts_with("Deng")) << thing->model;
}

}
