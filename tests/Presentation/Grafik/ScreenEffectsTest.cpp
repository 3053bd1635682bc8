/*
 * Renders small pictures off screen and compares single pixels with the same formula worked out on
 * the CPU, for the grey of death, the colour grading and the stun that mixes in earlier pictures.
 * A picture without the effect usually comes first and is the input of the formula. The effects
 * keep their state and hooks such as Clock, WorldReady and CurrentScene in statics, which tests
 * replace, so the fixture calls Init before and after each of its tests. A request shows its
 * result at the next step or drawn frame, not at the call itself.
 */
#include "Presentation/Grafik/ZelkOlumGri.h"
#include "Presentation/Grafik/ZelkSceneHdr.h"
#include "Presentation/Grafik/ZelkSceneZonke.h"

#include "Engine/Core/Scene.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Render/SpriteRenderer.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"

#include "TestData/CleanWorld.h"
#include "TestData/OffScreen.h"

#include <gtest/gtest.h>

using namespace Zelk::Engine;
using namespace Zelk::Grafik;

namespace {

/// Three squares in the world: a wall, a sign in the open, a sign behind the wall.
struct ScreenEffects : testing::Test {
    // The device is made once for the whole suite, before the first fixture needs a camera target,
    // and goes after the last one.
    static void SetUpTestSuite() { device.emplace(); }
    static void TearDownTestSuite() { device.reset(); }
    inline static std::optional<TestData::OffScreen> device;

    TestData::CleanWorld World;
    Ref<Camera> Eye = Node::Create("Camera")->Add<Camera>();

    ScreenEffects()
    {
        Eye->MainCamera = true;
        Eye->MyNode().SetPosition({0, 0, -10});
        Eye->Orthographic = true;
        // 16 is half the height, so the view is 64 by 32 units and each pixel of the target shows
        // one unit: world x plus 32 is the pixel. The wall at -20 lands on 12 and the open sign at
        // 20 on 52.
        Eye->OrthographicSize = 16;
        Eye->ClearMode = Camera::Clear::Color;
        Eye->Background = Color::Of(20, 160, 220);
        Eye->Target = std::make_shared<RenderTexture>(64, 32);
        const auto wall = MeshRenderer::Create("Wall", Mesh::Square(), std::make_shared<Material>(Shader::Find("ZELK/Unlit")));
        wall->MyNode().SetPosition({-20, 0, 0});
        wall->MyNode().SetScale(14);
        wall->Material()->SetColor("_BaseColor", Color::Of(200, 90, 40));
        ZelkOlumGri::Init();
        ZelkSceneHdr::Init();
        ZelkSceneZonke::Init();
    }
    ~ScreenEffects() override
    {
        // Tests put their own values into State, Clock and CurrentScene, some of them with
        // references to their locals, so the effects are set up again once a test is over.
        ZelkOlumGri::Init();
        ZelkSceneHdr::Init();
        ZelkSceneZonke::Init();
    }

    Ref<SpriteRenderer> Sign(const Vec3& at)
    {
        const auto sign = Node::Create("Sign")->Add<SpriteRenderer>();
        sign->Sprite = Sprite::Of(Texture::White(), {0, 0, 1, 1}, {0.5f, 0.5f}, 0.125f);
        sign->Color = Color::Of(230, 30, 30);
        sign->MyNode().SetPosition(at);
        return sign;
    }
    Picture Take()
    {
        Eye->Render();
        return Eye->Target->Read();
    }
};

// Colours are compared as bytes, and a difference of 1 passes as rounding; alpha is left out.
void ExpectNear(const Pixel& a, const Color& b, const char* what, int within = 1)
{
    const Pixel p = Pixel::Of(b);
    EXPECT_TRUE(std::abs(a.R - p.R) <= within && std::abs(a.G - p.G) <= within && std::abs(a.B - p.B) <= within)
        << what << ": " << int(a.R) << " " << int(a.G) << " " << int(a.B) << ", not " << int(p.R) << " " << int(p.G) << " "
        << int(p.B);
}

constexpr int WallX = 12, OpenX = 52, Middle = 16;

}

TEST(DeathGrey, FadesForFourSecondsEachWay)
{
    float now = 100;
    ZelkOlumGri::ResetForTests();
    ZelkOlumGri::Clock = [&] { return now; };
    const auto after = [&](float seconds) {
        now = 100 + seconds;
        ZelkOlumGri::Tick();
        return ZelkOlumGri::State.Value;
    };
    using Kip = ZelkOlumGri::Kip;
    // The value falls by a quarter each second, 1, 0.75, 0.5, and is held at 0 once the four
    // seconds are over.
    ZelkOlumGri::ReliveBegin();
    EXPECT_EQ(after(0), 1);
    EXPECT_EQ(after(1), 0.75f);
    EXPECT_EQ(after(2), 0.5f);
    EXPECT_EQ(after(4.2f), 0);
    EXPECT_EQ(ZelkOlumGri::State.State, Kip::Gri);

    bool ready = false;
    ZelkOlumGri::WorldReady = [&] { return ready; };
    ZelkOlumGri::ReliveEnd();
    // No fade time runs while the world isn't ready: the count starts with the step at 60, so 61
    // gives 0.25 although ReliveEnd came long before.
    EXPECT_EQ(after(50), 0) << "held until the map is shown";
    EXPECT_TRUE(ZelkOlumGri::State.DeathMode);
    ready = true;
    EXPECT_EQ(after(60), 0);
    EXPECT_EQ(after(61), 0.25f);
    ZelkOlumGri::ReliveBegin();
    EXPECT_EQ(after(61.5f), 1) << "a new death starts from full colour";
    // Clock and WorldReady refer to locals of this test, so neither may be called once it is over.
    ZelkOlumGri::ResetForTests();
}

TEST(DeathGrey, TheLastRequestBeforeAStepCounts)
{
    using Kip = ZelkOlumGri::Kip;
    ZelkOlumGri::Durum alive, dead{.State = Kip::Gri, .NewState = Kip::Gri};
    alive.ChangeToGray(), alive.ChangeToColor();
    dead.ChangeToColor(), dead.ChangeToGray();
    // Ten seconds is longer than a whole fade, so a first request that had been kept would show in
    // State by the second step.
    for (const float now : {0.0f, 10.0f})
        alive.FrameMove(now), dead.FrameMove(now);
    EXPECT_EQ(alive.State, Kip::Renk);
    EXPECT_EQ(dead.State, Kip::Gri);
}

TEST_F(ScreenEffects, DeathGreyFollowsItsFormulaAndSparesSigns)
{
    const auto open = Sign({20, 0, 0}), hidden = Sign({-20, 0, 5});
    const Picture living = Take();
    ZelkOlumGri::Register2D(&open->MyNode());
    ZelkOlumGri::Register2D(&hidden->MyNode());
    // In death mode registered signs keep their colour where they can be seen. The sign behind the
    // wall must not leave a coloured patch on it, so the wall is measured right in front of that
    // sign.
    for (const float value : {0.0f, 0.4f}) {
        Eye->Target = std::make_shared<RenderTexture>(64, 32, 24, value > 0 ? 4 : 1);
        ZelkOlumGri::State = {
            .State = ZelkOlumGri::Kip::Gri, .NewState = ZelkOlumGri::Kip::Gri, .Value = value, .DeathMode = true};
        const Picture grey = Take();
        ExpectNear(grey.At(32, 2), ZelkOlumGri::Apply(living.At(32, 2).ToColor(), value), "background");
        ExpectNear(grey.At(WallX, Middle), ZelkOlumGri::Apply(living.At(WallX, Middle).ToColor(), value), "wall before a sign");
        ExpectNear(grey.At(OpenX, Middle), living.At(OpenX, Middle).ToColor(), "sign in the open");
    }
    EXPECT_EQ(ZelkOlumGri::CopyFrames, 0);
}

TEST_F(ScreenEffects, RevivalLeavesWhatIsTransparentInColour)
{
    Sign({20, 0, 0});    // an effect: not registered
    const Picture living = Take();
    // DeathMode is off here, as in a revival: the sign keeps its colour without being registered,
    // and the frame is counted in CopyFrames, which stayed at 0 in death mode.
    ZelkOlumGri::State = {.State = ZelkOlumGri::Kip::Gri, .NewState = ZelkOlumGri::Kip::Gri, .Value = 0.2f};
    const Picture picture = Take();
    ExpectNear(picture.At(OpenX, Middle), living.At(OpenX, Middle).ToColor(), "effect");
    ExpectNear(picture.At(WallX, Middle), ZelkOlumGri::Apply(living.At(WallX, Middle).ToColor(), 0.2f), "wall");
    EXPECT_EQ(ZelkOlumGri::CopyFrames, 1);
}

TEST(DeathGrey, CharactersThatNothingHidesAreMarked)
{
    const TestData::OffScreen device;
    const TestData::CleanWorld world;
    struct Look : Pass {
        Look() : Pass(550, "look") {}
        void Run(CameraFrame& frame) override { Mask = frame.Shared["_ZelkOlumMaske"]; }
        std::shared_ptr<RenderTexture> Mask;
    } look;
    ZelkOlumGri::MaskPass mask;
    mask.Mat = std::make_shared<Material>(Shader::Find("Zelk/Shaders/ZelkOlumGri"));
    mask.WithUnits = true;
    // Declared after mask and look, the subscription is destroyed before them, so no camera can be
    // handed a pass that is gone.
    const Zelk::Base::Subscription begin = Camera::BeforeRender.Subscribe([&](Camera& camera) {
        camera.Enqueue(mask);
        camera.Enqueue(look);
    });
    const auto eye = Node::Create("Camera")->Add<Camera>();
    eye->MyNode().SetPosition({0, 0, -10});
    eye->Target = std::make_shared<RenderTexture>(60, 60);
    const auto material = std::make_shared<Material>(Shader::Find("ZELK/Unlit"));
    const auto unit = MeshRenderer::Create("Unit", Mesh::Sphere(), material);
    unit->MyNode().SetScale(6);
    const auto wall = MeshRenderer::Create("Wall", Mesh::Cube(), material);
    // The wall spans x from -4 to 0 in front of the sphere and hides its left half. With the
    // middle at 30, pixel 38 still shows the sphere, 20 shows the wall, and 58, 58 lies past both.
    wall->MyNode().SetPosition({-2, 0, -4});
    wall->MyNode().SetScale(Vec3{4, 9, 0.5f});
    ZelkOlumGri::Units.clear();
    ZelkOlumGri::AddUnit(unit->MyNode());
    eye->Render();
    ASSERT_TRUE(look.Mask);
    const Picture marks = look.Mask->Read();
    EXPECT_EQ(marks.At(38, 30).A, 255);
    EXPECT_EQ(marks.At(20, 30).A, 0) << "behind the wall";
    EXPECT_EQ(marks.At(58, 58).A, 0);
    ZelkOlumGri::Units.clear();
}

TEST(Grading, FormulaAndTimes)
{
    const auto graded = [](const ZelkSceneHdr::Seven& values, const Color& color) {
        Vec4 cmyk;
        Matrix4 matrix;
        ZelkSceneHdr::ToShader(values, cmyk, matrix);
        return Pixel::Of(ZelkSceneHdr::Apply(color, cmyk, matrix));
    };
    // The cases show the places in Seven: the first raises red, the fourth is contrast, the fifth
    // saturation, the sixth the hue in degrees and the seventh brightness. In the last case the
    // largest channel is 200, a tenth of it is 20, and red goes from 100 to 120.
    const struct {
        ZelkSceneHdr::Seven Values;
        Color In;
        Pixel Out;
        const char* What;
    } cases[] = {
        {{0, 0, 0, 1, 1, 0, 1}, Color::Of(10, 120, 230), {10, 120, 230, 255}, "unchanged"},
        {{0, 0, 0, 1, 1, 120, 1}, Color::Of(255, 0, 0), {0, 0, 255, 255}, "hue 120 turns red into blue"},
        {{0, 0, 0, 1, 0, 0, 1}, Color::Of(0, 255, 0), {155, 155, 155, 255}, "grey by its weights"},
        {{0, 0, 0, 0, 1, 0, 1}, Color::Of(0, 255, 0), {128, 128, 128, 255}, "no contrast"},
        {{0, 0, 0, 1, 1, 0, 0}, Color::Of(90, 255, 7), {0, 0, 0, 255}, "no brightness"},
        {{10, 0, 0, 1, 1, 0, 1}, Color::Of(100, 200, 0), {120, 200, 0, 255}, "red raised by a tenth of the largest"},
    };
    for (const auto& c : cases)
        ExpectNear(graded(c.Values, c.In), c.Out.ToColor(), c.What);

    // Going from 0 to 10 in 2000 gives 5 at 1000. The end value is then held for EndDelay, so 3000
    // is the last moment that counts and 3001 is over.
    const ZelkSceneHdr::HdrInfo change{
        .Start = {0}, .End = {10}, .Delay = 2000, .SceneRaw = 5, .EndDelay = 1000, .Mode = ZelkSceneHdr::ModeChange};
    ZelkSceneHdr::Seven values;
    const ZelkSceneHdr::SceneId here{0x70005};    // the upper half doesn't count
    EXPECT_TRUE(ZelkSceneHdr::Evaluate(change, 1000, here, values));
    EXPECT_EQ(values[0], 5);
    EXPECT_TRUE(ZelkSceneHdr::Evaluate(change, 3000, here, values));
    EXPECT_EQ(values[0], 10);
    EXPECT_FALSE(ZelkSceneHdr::Evaluate(change, 3001, here, values));
    EXPECT_FALSE(ZelkSceneHdr::Evaluate(change, 0, ZelkSceneHdr::SceneId{6}, values));
    EXPECT_FALSE(ZelkSceneHdr::Evaluate(change, 0, {}, values));
}

TEST_F(ScreenEffects, GradingComesBeforeTheGrey)
{
    const Color living = Take().At(WallX, Middle).ToColor();
    // A grading works only in the scene it names, so the hook has to give scene 3 to match
    // SceneRaw before a picture is taken.
    ZelkSceneHdr::CurrentScene = [] { return ZelkSceneHdr::SceneId{3}; };
    const ZelkSceneHdr::Seven values{5, 20, 0, 1.2f, 0.7f, 40, 0.9f};
    ZelkSceneHdr::Start({.Start = values, .Delay = 1000000, .SceneRaw = 3, .Mode = ZelkSceneHdr::ModeConst});
    Vec4 cmyk;
    Matrix4 matrix;
    ZelkSceneHdr::ToShader(values, cmyk, matrix);
    const Color graded = ZelkSceneHdr::Apply(living, cmyk, matrix);
    ExpectNear(Take().At(WallX, Middle), graded, "graded");
    ZelkOlumGri::State = {.State = ZelkOlumGri::Kip::Gri, .NewState = ZelkOlumGri::Kip::Gri, .Value = 0, .DeathMode = true};
    // The graded picture is rounded to bytes and the grey is rounded again, hence 2 instead of 1.
    ExpectNear(Take().At(WallX, Middle), ZelkOlumGri::Apply(graded, 0), "graded, then grey", 2);
}

TEST_F(ScreenEffects, AGradingThatIsNoNumberIsIgnored)
{
    ZelkSceneHdr::Start({.Start = {0, 0, 0, NAN, 1, 0, 1}, .Mode = ZelkSceneHdr::ModeConst});
    ZelkSceneHdr::Start({.End = {INFINITY}, .Mode = ZelkSceneHdr::ModeChange});
    EXPECT_FALSE(ZelkSceneHdr::Active());
}

TEST_F(ScreenEffects, StunsAreFewAndEndWithTheStay)
{
    const auto client = Node::Create("Client")->Add<Zelk::Game::ZelkGameClient>();
    Node::Create("Game")->Add<Zelk::Systems::ZelkSystems>();
    client->Phase = Zelk::Net::NetPhase::InWorld;
    ZelkSceneZonke::Start(3600);
    for (int i = 0; i < 100; i++)
        ZelkSceneZonke::Start(30);
    Take();
    // 101 stuns were asked for. The surplus is dropped, the first one keeps its place in front,
    // and its length isn't cut.
    ASSERT_EQ(ZelkSceneZonke::Active().size(), ZelkSceneZonke::MostStuns);
    EXPECT_EQ(ZelkSceneZonke::Active()[0].Total, 3600) << "as long as the server says";
    client->Phase = Zelk::Net::NetPhase::Closed;
    Take();
    EXPECT_TRUE(ZelkSceneZonke::Active().empty());
}

TEST_F(ScreenEffects, AStunMixesInWhatWas)
{
    float now = 0;
    const Ref<Zelk::Systems::ZelkSystems> game = Node::Create("Game")->Add<Zelk::Systems::ZelkSystems>();
    ZelkSceneZonke::Clock = [&] { return now; };
    ZelkSceneZonke::Start(0);
    ZelkSceneZonke::Start(4);
    const auto frame = [&](float time) {
        now = time;
        Zelk::Engine::World::Frame(0);
        return Eye->Target->Read().At(32, 2);
    };
    Eye->Background = Color::Of(200, 0, 100);
    ExpectNear(frame(0), Color::Of(200, 0, 100), "the first picture is the live one");
    EXPECT_EQ(ZelkSceneZonke::Active().size(), 1u) << "a stun of no seconds ends undrawn";
    Eye->Background = Color::Of(0, 200, 100);
    // The old picture's share is the time left over the total, 3/4 at 1: red is 0.75 * 200 = 150
    // and green 0.25 * 200 = 50. What is mixed in is the last mixed picture, not the first: at 2,
    // red is 0.5 * 150 = 75 and green 0.5 * 50 + 0.5 * 200 = 125.
    ExpectNear(frame(1), Color::Of(150, 50, 100), "three quarters of what was");
    ExpectNear(frame(2), Color::Of(75, 125, 100), "half");
    ExpectNear(frame(4), Color::Of(0, 200, 100), "over");
    EXPECT_TRUE(ZelkSceneZonke::Active().empty());
    ZelkSceneZonke::Start(4);
    game->MyNode().DestroyNow();
    frame(4);
    EXPECT_TRUE(ZelkSceneZonke::Active().empty()) << "no game, no stun";
}

TEST_F(ScreenEffects, KnowWhereThePlayerIs)
{
    using Zelk::Net::NetPhase;
    // With no client there is nothing to wait for, so the world counts as ready although the
    // player isn't in it.
    EXPECT_TRUE(ZelkOlumGri::WorldReady());
    EXPECT_FALSE(ZelkOlumGri::InWorld());
    EXPECT_FALSE(ZelkSceneHdr::CurrentScene());

    const auto client = Node::Create("Client")->Add<Zelk::Game::ZelkGameClient>();
    Node::Create("Game")->Add<Zelk::Systems::ZelkSystems>();
    client->LastEnterRoom.emplace().Scene = ZelkSceneHdr::SceneId{3};
    // LastEnterRoom alone isn't enough: the scene counts once the phase says that the player is
    // loading it or in the world.
    EXPECT_FALSE(ZelkSceneHdr::CurrentScene()) << "it has left";
    client->Phase = NetPhase::LoadingScene;
    EXPECT_EQ(ZelkSceneHdr::CurrentScene(), ZelkSceneHdr::SceneId{3});
    EXPECT_TRUE(ZelkOlumGri::InWorld());
    EXPECT_FALSE(ZelkOlumGri::WorldReady());
    client->Phase = NetPhase::InWorld;
    client->MapLoaded = true;
    EXPECT_TRUE(ZelkOlumGri::WorldReady());

    const auto other = MeshRenderer::Create("Other", Mesh::Sphere(), std::make_shared<Material>(Shader::Find("ZELK/Unlit")));
    client->Others.Set(7, other->MyNode().Add<Zelk::Game::ZelkAvatar>());
    // An avatar among Others brings the renderer on its node into Units. The list is static and
    // holds references, so it is emptied before the world goes.
    ZelkOlumGri::CollectUnits();
    EXPECT_EQ(ZelkOlumGri::Units, std::vector<Ref<Renderer>>{other});
    ZelkOlumGri::Units.clear();
}
