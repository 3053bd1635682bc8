/*
 * Renders small scenes and compares single pixels with colours known beforehand. A test builds
 * squares with Flat and Square, then calls Take, which renders the fixture's camera into its
 * texture and reads the picture back; in the plain scenes pixel coordinates equal world units. The
 * tests of window scaling drop that texture, run a whole World::Frame and read the window's
 * picture instead. The device is shared by the suite, while world and camera are new for each
 * test. Tests that change quality, the log handler or global shader values put them back
 * themselves. The last test does without the device and checks counters.
 */
#include "Base/Log.h"
#include "Base/Text.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Screen.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/CanvasDrawing.h"
#include "Engine/Render/Environment.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/Light.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Render/Pass.h"
#include "Engine/Render/Quality.h"
#include "Engine/Render/RenderScene.h"
#include "Engine/Render/SpriteRenderer.h"

#include "TestData/CleanWorld.h"
#include "TestData/OffScreen.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Engine;

namespace {

/// Real pixels, drawn without a display: a picture of 64 x 64 with one unit a pixel and its lower left corner at (0, 0).
class Drawing : public testing::Test {
protected:
    // Runs once before the first test of the suite, and its partner once after the last, so all
    // tests here draw with the same device.
    static void SetUpTestSuite() { device.emplace(); }
    static void TearDownTestSuite() { device.reset(); }
    inline static std::optional<TestData::OffScreen> device;

    Drawing()
    {
        Eye->MyNode().SetPosition({32, 32, -10});
        Eye->Orthographic = true;
        // Half the height of the view: 64 units fall on 64 pixels, and with the eye at (32, 32)
        // the view runs from 0 to 64 both ways.
        Eye->OrthographicSize = 32;
        Eye->Target = std::make_shared<RenderTexture>(64, 64);
        Eye->ClearMode = Camera::Clear::Color;
    }

    // Makes a new material on each call, so changing one leaves the other squares alone. To share
    // a material, a test keeps the pointer and passes it several times.
    static std::shared_ptr<Material> Flat(const Color& color)
    {
        const auto material = std::make_shared<Material>(Shader::Find("ZELK/Unlit"));
        material->SetColor("_BaseColor", color);
        return material;
    }
    // The square faces the eye, towards negative z, and covers size / 2 to each side of its
    // centre. Callers may drop the returned Ref; the square is drawn all the same.
    static Ref<MeshRenderer> Square(const Vec3& center, float size, std::shared_ptr<Material> material)
    {
        const auto square = MeshRenderer::Create("Square", Mesh::Square(), std::move(material));
        square->MyNode().SetPosition(center);
        square->MyNode().SetScale(size);
        return square;
    }
    // Renders this one camera without running a frame, and needs a Target. Tests that set Target
    // to null have to read the window's picture.
    Picture Take()
    {
        Eye->Render();
        return Eye->Target->Read();
    }

    // Declared before the camera, so it is set up first and torn down last.
    TestData::CleanWorld World;
    Ref<Camera> Eye = Node::Create("Camera")->Add<Camera>();
};

constexpr Pixel Clear{0, 0, 0, 0}, Red{255, 0, 0, 255}, Green{0, 255, 0, 255}, Blue{0, 0, 255, 255};

}

TEST_F(Drawing, ColoursArriveAsTheyWereSet)
{
    Picture shades(16, 16);
    // Red counts up while green counts down, so all 256 byte values pass through both channels and
    // any rounding or colour conversion shows.
    for (int i = 0; i < 256; i++)
        shades.Pixels[size_t(i)] = {uint8_t(i), uint8_t(255 - i), 128, 255};
    const auto material = Flat({});
    const auto texture = std::make_shared<Texture>(shades);
    // Each texel covers 4 x 4 pixels. Point filtering keeps neighbours from blending into the
    // pixel that is compared.
    texture->Filter = Filter::Point;
    material->SetTexture("_BaseMap", texture);
    Square({32, 32, 0}, 64, material);
    const Picture taken = Take();
    for (int y = 0; y < 16; y++)
        for (int x = 0; x < 16; x++)
            EXPECT_EQ(taken.At(x * 4 + 1, y * 4 + 1), shades.At(x, y)) << "the lower left corner stays there";
}

TEST_F(Drawing, NearThingsHideFarOnesWhateverTheOrder)
{
    // The far square is added first and the near one second; the eye stands at z = -10, so z = 0
    // is the nearer.
    Square({20, 20, 5}, 10, Flat({0, 0, 1, 1}));
    Square({20, 20, 0}, 10, Flat({1, 0, 0, 1}));
    Square({44, 44, 0}, 10, Flat({1, 0, 0, 1}))->MyNode().SetRotation(Quat::Euler(0, 180, 0));
    const Picture taken = Take();
    EXPECT_EQ(taken.At(20, 20), Red);
    EXPECT_EQ(taken.At(14, 20), Clear);
    EXPECT_EQ(taken.At(44, 44), Clear) << "seen from behind";
}

TEST_F(Drawing, MirroredThingsAreSeenFromTheirOutside)
{
    // A negative scale on one axis reverses the winding of the triangles. Unless culling is turned
    // round as well, the front would be dropped as a back.
    Square({20, 20, 0}, 10, Flat({1, 0, 0, 1}))->MyNode().SetScale(Vec3{-10, 10, 10});
    EXPECT_EQ(Take().At(20, 20), Red);
}

TEST_F(Drawing, SwitchesAndMasksDecideWhatACameraDraws)
{
    const auto square = Square({20, 20, 0}, 10, Flat({1, 0, 0, 1}));
    square->MyNode().Layer = 7;
    const auto drawn = [&] { return Take().At(20, 20) == Red; };
    EXPECT_TRUE(drawn());
    EXPECT_TRUE(square->Visible());
    // From here on one switch at a time is changed and then put back, so each missing square has a
    // single cause.
    Eye->LayerMask = ~(1u << 7);
    EXPECT_FALSE(drawn());
    Eye->LayerMask = 1u << 7;
    EXPECT_TRUE(drawn());
    RenderScene::Get().ForceOff(*square, true);
    EXPECT_FALSE(drawn());
    RenderScene::Get().ForceOff(*square, false);
    square->SetEnabled(false);
    EXPECT_FALSE(drawn());
    square->SetEnabled(true);
    square->MyNode().SetActive(false);
    EXPECT_FALSE(drawn());
}

TEST_F(Drawing, BlocksLieOverMaterialsOfOneRendererOnly)
{
    const auto shared = Flat({1, 0, 0, 1});
    Square({10, 10, 0}, 8, shared);
    PropertyBlock block;
    block.SetColor("_BaseColor", {0, 1, 0, 1});
    Square({30, 10, 0}, 8, shared)->SetBlock(block);
    // OwnMaterial gives this renderer a copy and Material then returns that same copy. Were the
    // shared one painted instead, the square at x = 10 would turn blue too.
    const auto own = Square({50, 10, 0}, 8, shared);
    own->OwnMaterial()->SetColor("_BaseColor", {0, 0, 1, 1});
    EXPECT_EQ(own->OwnMaterial(), own->Material());
    const Picture taken = Take();
    EXPECT_EQ(taken.At(10, 10), Red);
    EXPECT_EQ(taken.At(30, 10), Green);
    EXPECT_EQ(taken.At(50, 10), Blue);
}

TEST_F(Drawing, AMaterialThatWasDrawnFollowsGlobalValuesAndBlocks)
{
    // The colour has a default of red in the shader and the material never sets it, so a global
    // value can take its place, and a block on the renderer goes over both.
    const auto shader = Shader::Parse("shader \"Global\"\ncolor _TestPaint 1 0 0 1\nfloat _Cull 2\npass Forward\ncull _Cull\n"
                                      "vertex\nvoid main() { gl_Position = clipPosition(fromCamera()); }\n"
                                      "fragment\nvoid main() { color = _TestPaint; }\n",
                                      "global.shader");
    const auto square = Square({10, 10, 0}, 8, std::make_shared<Material>(shader));
    // Nothing stands at x = 30, so this is what the pixel must look like once the square is
    // culled.
    const Pixel empty = Take().At(30, 10);
    EXPECT_EQ(Take().At(10, 10), Red);
    // Set ahead of the colour, so that removing it later shifts the place of a value which the
    // drawn material already uses.
    Shader::Globals().SetFloat("_TestBefore", 1);
    Shader::Globals().SetColor("_TestPaint", {0, 1, 0, 1});
    EXPECT_EQ(Take().At(10, 10), Green);
    Shader::Globals().Remove("_TestBefore");
    EXPECT_EQ(Take().At(10, 10), Green) << "its numbers have moved up";
    square->EditBlock().SetColor("_TestPaint", {0, 0, 1, 1});
    EXPECT_EQ(Take().At(10, 10), Blue);
    square->EditBlock().SetFloat("_Cull", float(Cull::Front));
    EXPECT_EQ(Take().At(10, 10), empty);
    // Drops paint and culling together. With the global value gone as well, only the shader's
    // default is left, hence red.
    square->EditBlock().Clear();
    Shader::Globals().Remove("_TestPaint");
    EXPECT_EQ(Take().At(10, 10), Red);
}

/// The sun shines past each square onto the wall behind it.
TEST_F(Drawing, AShadowFallsAsTheMaterialOfItsCasterSays)
{
    constexpr float Aside = 12;
    const auto sun = Node::Create("Sun")->Add<Light>();
    // The light moves one unit along x for each unit along z. A square at x = 20 thus throws its
    // shadow on the wall, 12 behind it, at x = 32, clear of the square itself, which ends at 22.5.
    sun->MyNode().SetRotation(Quat::Look({1, 0, 1}));
    sun->ShadowMode = Light::Shadows::Hard;
    Square({32, 32, Aside}, 80, std::make_shared<Material>(Shader::Find("ZELK/Ortam")));

    // Cutting out drops pixels by their alpha. A base colour with alpha 0 leaves nothing to cast,
    // whether it comes from the material or from the renderer's block.
    const auto clips = [](Material& material) { material.SetKeyword("_ALPHATEST_ON", true); };
    const struct {
        // The sun shines from the viewer's side, so culling front faces removes the very face that
        // would cast. TwoSided overrides this.
        const char* Name;
        std::function<void(MeshRenderer&, Material&)> Change;
        bool Casts;
    } cases[] = {
        {"plain", [](auto&, auto&) {}, true},
        {"transparent", [](auto&, auto& material) { material.SetQueue(Material::Transparent); }, false},
        {"without the pass", [](auto&, auto& material) { material.SetPass("ShadowCaster", false); }, false},
        {"cut out, full", [&](auto&, auto& material) { clips(material); }, true},
        {"cut out, empty",
         [&](auto&, auto& material) {
             clips(material);
             material.SetColor("_BaseColor", {1, 1, 1, 0});
         },
         false},
        {"cut out, emptied by its renderer",
         [&](auto& square, auto& material) {
             clips(material);
             square.EditBlock().SetColor("_BaseColor", {1, 1, 1, 0});
         },
         false},
        {"seen from behind only", [](auto&, auto& material) { material.SetFloat("_Cull", float(Cull::Front)); }, false},
        {"turned by its renderer", [](auto& square, auto&) { square.EditBlock().SetFloat("_Cull", float(Cull::Front)); }, false},
        {"casts from both sides",
         [](auto& square, auto& material) {
             material.SetFloat("_Cull", float(Cull::Front));
             square.CastShadows = Renderer::Shadows::TwoSided;
         },
         true},
    };
    // Nine squares, 5 high and 7 apart, stand at y = 4 to 60, leaving gaps of 2 between them. The
    // checks below work out the same heights from the index.
    float y = 4;
    std::vector<Ref<MeshRenderer>> squares;
    for (const auto& c : cases) {
        squares.push_back(Square({20, y, 0}, 5, Flat({1, 0, 0, 1})));
        c.Change(*squares.back(), *squares.back()->Material());
        y += 7;
    }
    // Compares the wall inside the expected shadow with a lit spot in the same row, so no absolute
    // brightness is needed.
    const auto isDark = [](const Picture& taken, float at) { return taken.At(32, int(at)).R < taken.At(50, int(at)).R * 0.9f; };
    const Picture taken = Take();
    for (size_t i = 0; i < std::size(cases); i++)
        EXPECT_EQ(isDark(taken, 4 + 7 * float(i)), cases[i].Casts) << cases[i].Name;
    // Index 2 is the case without the pass. It was drawn once without a shadow, so a remembered
    // decision would be out of date now.
    squares[2]->Material()->SetPass("ShadowCaster", true);
    EXPECT_TRUE(isDark(Take(), 4 + 7 * 2)) << "a material that has changed since";
}

/// A row of posts leads away from the viewer, through all the maps that the sun's shadows lie in.
TEST_F(Drawing, EveryPostCastsItsShadowWhicheverMapHoldsIt)
{
    const int level = Quality::Current();
    Quality::SetCurrent(2);
    // With a single map the test would prove nothing about the change from one to the next.
    ASSERT_GT(Quality::Active().ShadowCascades, 1);
    Eye->Orthographic = false;
    Eye->Target = std::make_shared<RenderTexture>(400, 400);
    Eye->MyNode().SetPosition({0, 8, -6});
    Eye->MyNode().LookAt({0, 0, 16});
    const auto sun = Node::Create("Sun")->Add<Light>();
    sun->MyNode().SetRotation(Quat::Look({1, -1, 0}));
    sun->ShadowMode = Light::Shadows::Hard;
    // Turned by 90 degrees, the square lies flat as the ground and faces up.
    Square({0, 0, 30}, 100, std::make_shared<Material>(Shader::Find("ZELK/Ortam")))->MyNode().SetRotation(Quat::Euler(90, 0, 0));

    std::vector<Vec3> posts;
    // 26 posts, from z = 2 to 39.5. Only the upper half of each stands above the ground.
    for (float z = 2; z < 40; z += 1.5f) {
        posts.push_back({0, 0, z});
        MeshRenderer::Create("Post", Mesh::Cube(), Flat({1, 0, 0, 1}))->MyNode().SetPosition(posts.back());
    }
    const Picture taken = Take();
    const auto light = [&](const Vec3& place) {
        const Vec3 at = Eye->WorldToScreen(place);
        return int(taken.At(int(at.X), int(at.Y)).R);
    };
    // The sun goes down towards positive x at 45 degrees. A post with sides of 1 rises 0.5 and
    // ends at x = 0.5, so its shadow reaches x = 1: 0.8 lies inside it, and the same distance on
    // the other side is lit.
    for (const Vec3& post : posts)
        EXPECT_LT(light(post + Vec3{0.8f, 0, 0}), light(post - Vec3{0.8f, 0, 0}) * 0.9f) << "at " << post.Z;
    // The level holds for the whole program, so later tests would otherwise run with this one.
    Quality::SetCurrent(level);
}

TEST_F(Drawing, TransparentThingsFollowLayerOrderAndDistance)
{
    const auto sprite = [&](const Vec3& at, const Color& color, int order) {
        const auto made = Node::Create("Sprite")->Add<SpriteRenderer>();
        made->Sprite = Sprite::Of(Texture::White(), {0, 0, 1, 1}, {0.5f, 0.5f}, 0.1f);
        made->Color = color;
        made->SortingOrder = order;
        made->MyNode().SetPosition(at);
    };
    // The nearer sprite is added first, so drawing in order of creation would leave blue on top.
    sprite({10, 10, 1}, {1, 0, 0, 1}, 0);
    sprite({10, 10, 2}, {0, 0, 1, 1}, 0);
    sprite({40, 10, 1}, {1, 0, 0, 1}, 0);
    sprite({40, 10, 1}, {0, 0, 1, 1}, 1);
    // The higher order is added first here, and both orders are large, so neither creation nor a
    // shortened sort key may decide.
    sprite({40, 40, 1}, {0, 0, 1, 1}, 30000);
    sprite({40, 40, 1}, {1, 0, 0, 1}, 29000);
    sprite({10, 40, 1}, {1, 0, 0, 0.5f}, 0);
    const Picture taken = Take();
    EXPECT_EQ(taken.At(10, 10), Red) << "the nearer one comes last";
    EXPECT_EQ(taken.At(40, 10), Blue) << "the higher order comes last";
    EXPECT_EQ(taken.At(40, 40), Blue);
    // 0.5 * 255 is about 128. Blending alpha the way colour is blended would multiply it by itself
    // and leave 0.25, about 64.
    EXPECT_NEAR(taken.At(10, 40).A, 128, 1) << "alpha gathers what covers";
}

TEST_F(Drawing, AFaultyShaderShowsPinkAndTheFrameGoesOn)
{
    std::string log;
    // Collects the log for the check below. The handler refers to a local string, so the old one
    // must be back before this test ends.
    const Base::Log::Handler before = Base::Log::SetHandler([&](const Base::Log::Line& line) { log += line.Text; });
    const auto shader =
        Shader::Parse("shader \"Bad\"\npass Forward\nvertex\nvoid main() { gl_Position = clipPosition(fromCamera()); }\n"
                      "fragment\nvoid main()\n{\n    color = nothing;\n}\n",
                      "bad.shader");
    Square({10, 10, 0}, 8, std::make_shared<Material>(shader));
    Square({30, 10, 0}, 8, Flat({0, 1, 0, 1}));
    const Picture taken = Take();
    Base::Log::SetHandler(before);
    EXPECT_EQ(taken.At(10, 10), (Pixel{255, 0, 255, 255}));
    EXPECT_EQ(taken.At(30, 10), Green);
    // The faulty statement is on the eighth line of the source, counted from the shader line, so
    // the message has to name the caller's lines and not those of a generated program.
    EXPECT_TRUE(Base::Contains(log, "bad.shader:8")) << log;
    EXPECT_FALSE(shader->Supported());
    EXPECT_TRUE(Shader::Find("ZELK/Unlit")->Supported());
}

TEST_F(Drawing, AShaderWithManyFaultsIsToldWhereverItsLogIsCutOff)
{
    const Base::Log::Handler before = Base::Log::SetHandler([](const Base::Log::Line&) {});
    std::string faults;
    // Enough faults for a log longer than is read in one piece.
    for (int i = 0; i < 120; i++)
        faults += "    color = nothing;\n";
    for (size_t longer = 0; longer < 50; longer++) {    // moves the end of the log through a whole line
        const auto shader = Shader::Parse("shader \"Bad\"\npass Forward\nvertex\nvoid main() {}\nfragment\nvoid main()\n{\n"
                                          "    color = no"
                                              + std::string(longer, 'o') + ";\n" + faults + "}\n",
                                          "bad.shader");
        // Nothing is drawn here: asking Supported is enough to learn of the faults. Each round
        // parses a new shader, so no earlier answer is reused.
        EXPECT_NO_THROW(EXPECT_FALSE(shader->Supported())) << longer;
    }
    Base::Log::SetHandler(before);
}

TEST_F(Drawing, FullWhiteLightGivesATextureBack)
{
    const auto material = std::make_shared<Material>(Shader::Find("ZELK/Ortam"));
    material->SetColor("_BaseColor", Color::Of(200, 120, 40));
    material->SetFloat("_Smoothness", 0);
    Square({32, 32, 0}, 20, material);
    Environment& air = Environment::Active();
    // Even light of strength 1 and no lamp: the lit shader must give back the base colour, to
    // within one step of rounding.
    air.AmbientMode = Environment::Ambient::Flat;
    air.AmbientSky = {1, 1, 1, 1};
    const Pixel pixel = Take().At(32, 32);
    EXPECT_NEAR(pixel.R, 200, 1);
    EXPECT_NEAR(pixel.G, 120, 1);
    EXPECT_NEAR(pixel.B, 40, 1);
}

TEST_F(Drawing, LightsReachTheirLayersOnly)
{
    Environment& air = Environment::Active();
    air.AmbientMode = Environment::Ambient::Flat;
    // Without ambient light, whatever is bright was lit by the sun. Both squares share one
    // material, so only the layer can tell them apart.
    air.AmbientSky = {0, 0, 0, 1};
    const auto white = std::make_shared<Material>(Shader::Find("ZELK/Ortam"));
    Square({10, 10, 0}, 8, white);
    Square({30, 10, 0}, 8, white)->MyNode().Layer = 31;
    const auto sun = Node::Create("Sun")->Add<Light>();
    sun->LayerMask = 1u << 31;
    const Picture taken = Take();
    EXPECT_EQ(taken.At(10, 10), (Pixel{0, 0, 0, 255}));
    EXPECT_GT(taken.At(30, 10).G, 240);
}

TEST_F(Drawing, PassesRunByEventAndMayReplaceThePicture)
{
    struct Note : Pass {
        // The event number doubles as the name, which lets the order string show when each pass
        // ran.
        Note(int event, std::string& order) : Pass(event, std::to_string(event)), Order(order) {}
        void Run(CameraFrame& frame) override
        {
            Order += Name + " ";
            if (Event != 600)
                return;
            const auto turned = Graphics::Temporary(frame.Like());
            frame.DrawInto(turned, Color{0, 0, 1, 1});
            // From here on the frame goes on with the blue picture, so the red square drawn before
            // is no longer seen.
            frame.SetColor(turned);
        }
        std::string& Order;
    };
    std::string order;
    Note late(602, order), blue(600, order), early(400, order);
    const Base::Subscription begin = Camera::BeforeRender.Subscribe([&](Camera& camera) {
        // Enqueued in the order 602, 600, 400, so the result shows sorting by event and not by
        // arrival.
        for (Note* pass : {&late, &blue, &early})
            camera.Enqueue(*pass);
    });
    Square({10, 10, 0}, 8, Flat({1, 0, 0, 1}));
    EXPECT_EQ(Take().At(10, 10), Blue);
    EXPECT_EQ(order, "400 600 602 ");
}

TEST_F(Drawing, APassGetsOnlyWhatStandsOnItsRenderingLayers)
{
    struct Marks : Pass {
        Marks() : Pass(500, "marks") {}
        void Run(CameraFrame& frame) override
        {
            const auto marks = Graphics::Temporary(frame.Like());
            frame.DrawInto(marks, Color{0, 0, 0, 0});
            // Draws the scene again into the empty picture, limited to renderers on this mask.
            // Rendering layers are separate from the node's Layer, which decides what a camera
            // sees.
            frame.Draw({.RenderingLayers = 2});
            frame.SetColor(marks);
        }
    } marks;
    Square({10, 10, 0}, 8, Flat({1, 0, 0, 1}));
    Square({30, 10, 0}, 8, Flat({0, 1, 0, 1}))->RenderingLayers = 2;
    const Matrix tuft = Matrix::Of({50, 10, 0}, {}, {8, 8, 8});
    Graphics::Draw(
        {.Mesh = Mesh::Square(), .Material = Flat({0, 0, 1, 1}), .Places = {&tuft, 1}, .Around = {{50, 10, 0}, {4, 4, 4}}});
    const auto colours = [&] {
        const Picture taken = Take();
        return std::array{taken.At(10, 10), taken.At(30, 10), taken.At(50, 10)};
    };
    // Without the pass all three are seen, so those missing afterwards were left out by the mask.
    EXPECT_EQ(colours(), (std::array{Red, Green, Blue}));
    const Base::Subscription begin = Camera::BeforeRender.Subscribe([&](Camera& camera) { camera.Enqueue(marks); });
    EXPECT_EQ(colours(), (std::array{Clear, Green, Clear}));
    Graphics::DrawFrame();    // the crowd was for this one only
}

/// Two kinds that were added in turns, and a crowd of one of them.
TEST_F(Drawing, AlikeThingsAreDrawnTogetherEachInItsPlace)
{
    const auto red = Flat({1, 0, 0, 1}), green = Flat({0, 1, 0, 1});
    // Colours alternate along x = 6, 16 and so on to 56, so grouping by material has to reorder
    // the squares without mixing up their places.
    for (int i = 0; i < 6; i++)
        Square({float(6 + 10 * i), 10, 0}, 8, i % 2 ? green : red);
    const Matrix tufts[] = {Matrix::Of({6, 30, 0}, {}, {8, 8, 8}), Matrix::Of({26, 30, 0}, {}, {8, 8, 8}),
                            Matrix::Of({36, 50, 0}, {}, {8, 8, 8})};
    // One box serves the whole crowd: centre and half size give x 0 to 40 and y 20 to 60, which
    // holds all three tufts.
    Graphics::Draw({.Mesh = Mesh::Square(), .Material = red, .Places = tufts, .Around = {{20, 40, 0}, {20, 20, 4}}});
    const Picture taken = Take();
    for (int i = 0; i < 6; i++)
        EXPECT_EQ(taken.At(6 + 10 * i, 10), i % 2 ? Green : Red) << i;
    // No tuft stands at (16, 30), between two that do.
    EXPECT_EQ((std::array{taken.At(6, 30), taken.At(16, 30), taken.At(26, 30), taken.At(36, 50)}),
              (std::array{Red, Clear, Red, Red}));
    Graphics::DrawFrame();    // the crowd was for this one only
}

/// A slanted edge climbs evenly, where the pixels of the small picture would be stairs of two.
TEST_F(Drawing, WhatIsEnlargedHasNoStairs)
{
    const Quality::Settings before = Quality::Active();
    // The world is drawn at 32 x 32 and enlarged to 64 x 64. A single sample keeps smoothing by
    // samples from hiding stairs.
    Quality::Active().RenderScale = 0.5f;
    Quality::Active().Samples = 1;
    Screen::PutSize(64, 64);
    Eye->Target = nullptr;
    Square({32, 0, 0}, 64, Flat({1, 1, 1, 1}))->MyNode().SetRotation(Quat::Euler(0, 0, 14));
    // Written in full because the fixture's member World hides the class of that name.
    Zelk::Engine::World::Frame(0);
    Quality::Active() = before;
    const Picture window = Graphics::WindowPicture()->Read();
    const auto height = [&](int x) {
        // Adds up the brightness of a column, so a partly covered pixel counts as a fraction of
        // the height.
        float sum = 0;
        for (int y = 0; y < 64; y++)
            sum += float(window.At(x, y).G) / 255;
        return sum;
    };
    // The edge climbs tan(14 degrees), about 0.25, a column. The tolerance allows steps up to 0.7,
    // while stairs would jump by 2. The columns stay left of the square's corner near x = 55.
    for (int x = 20; x < 44; x++)
        EXPECT_NEAR(height(x + 1) - height(x), 0.25f, 0.45f) << x;
}

TEST_F(Drawing, TheWorldMayBeCoarserThanTheWindow)
{
    struct Note : Pass {
        explicit Note(int event) : Pass(event, "note") {}
        void Run(CameraFrame& frame) override { Seen = frame.Color()->Size(); }
        Vec2 Seen;
    };
    Note world(600), ui(602);
    const Base::Subscription begin = Camera::BeforeRender.Subscribe([&](Camera& camera) {
        camera.Enqueue(ui);
        camera.Enqueue(world);
    });
    const Quality::Settings before = Quality::Active();
    Quality::Active().RenderScale = 0.5f;
    Quality::Active().Samples = 4;
    Screen::PutSize(64, 64);
    Eye->Target = nullptr;
    // The right half of the window, 32 x 64 pixels, shows x = 16 to 48 of the world. The square's
    // centre at 32 therefore lands on pixel 48.
    Eye->Viewport = {0.5f, 0, 0.5f, 1};
    Eye->Background = {0, 0, 1, 1};
    Eye->OrthographicSize = 32;
    Square({32, 32, 0}, 16, Flat({1, 0, 0, 1}));
    Zelk::Engine::World::Frame(0);
    Quality::Active() = before;
    const Picture window = Graphics::WindowPicture()->Read();
    // Half of 32 x 64. By event 602 the picture has the full size of the window, not just of the
    // viewport.
    EXPECT_EQ(world.Seen, (Vec2{16, 32}));
    EXPECT_EQ(ui.Seen, (Vec2{64, 64}));
    EXPECT_EQ(window.At(20, 32), (Pixel{0, 0, 0, 255})) << "beside the viewport";
    EXPECT_EQ(window.At(34, 32), Blue);
    EXPECT_EQ(window.At(48, 32), Red);
}

TEST_F(Drawing, CanvasesClipFadeAndMask)
{
    CanvasDrawing canvas;
    // Four corners a quad, starting at the lower left and going by way of the upper left. The
    // ranges below count in quads, not corners.
    std::vector<CanvasVertex> corners;
    for (const Rect& r : {Rect{0, 0, 32, 32}, Rect{40, 40, 8, 8}, Rect{36, 36, 24, 24}})
        for (const Vec2& at : {Vec2{r.X, r.Y}, Vec2{r.X, r.Top()}, Vec2{r.Right(), r.Top()}, Vec2{r.Right(), r.Y}})
            corners.push_back({at, {}, {{}, {}}});
    canvas.SetQuads(corners);
    canvas.Ranges = {
        {.First = 0, .Count = 1, .Clip = Rect{4, 4, 16, 16}, .Softness = {8, 0}},
        {.First = 1, .Count = 1, .Mask = CanvasDrawing::Mask::Add},
        {.First = 2, .Count = 1, .Depth = 1},
        {.First = 1, .Count = 1, .Mask = CanvasDrawing::Mask::Remove, .Depth = 1},
    };
    canvas.Camera = Eye;
    canvas.Shown = true;
    const Picture taken = Take();
    EXPECT_EQ(taken.At(12, 2), Clear) << "below the clip";
    // The centre of pixel 8 is at 8.5, which is 4.5 inside the clip's left edge at 4. Over a
    // softness of 8 that gives 4.5 / 8 * 255, about 143.
    EXPECT_NEAR(taken.At(8, 12).A, 143, 2) << "half faded in";
    EXPECT_EQ(taken.At(44, 44), (Pixel{255, 255, 255, 255})) << "inside the mask";
    EXPECT_EQ(taken.At(52, 44), Clear) << "outside the mask";
}

TEST_F(Drawing, ManySamplesSmoothEdges)
{
    Eye->Target = std::make_shared<RenderTexture>(64, 64, 24, 4);
    Square({32, 32, 0}, 30, Flat({}))->MyNode().SetRotation(Quat::Euler(0, 0, 30));
    const Picture taken = Take();
    const auto partly =
        std::count_if(taken.Pixels.begin(), taken.Pixels.end(), [](const Pixel& p) { return p.A > 0 && p.A < 255; });
    // With one sample a pixel is either covered or not and the count would be 0. The slanted
    // outline is 120 units long, so 40 mixed pixels leave room.
    EXPECT_GT(partly, 40);
}

TEST_F(Drawing, PicturesAreCopiedAndStretchedUnchanged)
{
    const auto small = std::make_shared<Texture>(Picture(4, 4, {10, 200, 33, 90}));
    const auto large = std::make_shared<RenderTexture>(9, 7, 0);
    Graphics::Copy(small, large);
    // The far corner shows that the stretch reaches the edge, and one even colour keeps filtering
    // from changing the values.
    EXPECT_EQ(large->Read().At(8, 6), (Pixel{10, 200, 33, 90}));
    Graphics::Clear(large, Color::Of(1, 2, 3, 4));
    EXPECT_EQ(large->Read(2, 2, 1, 1).Pixels[0], (Pixel{1, 2, 3, 4}));
}

// Uses no fixture, so no off-screen device exists. Frames are still run and counted, but reading
// the window throws.
TEST(NullDevice, CountsButHasNoPixels)
{
    const TestData::CleanWorld world;
    Screen::PutSize(100, 100);
    Node::Create("Camera")->Add<Camera>()->MyNode().SetPosition({0, 0, -5});
    const auto shared = std::make_shared<Material>(Shader::Find("ZELK/Unlit"));
    for (int i = 0; i < 3; i++)
        MeshRenderer::Create("Cube", Mesh::Cube(), shared);
    World::Frame(0.02f);
    EXPECT_EQ(Graphics::Counted().Instances, 3);
    // The cubes share mesh and material and therefore go out as three instances of one call.
    EXPECT_EQ(Graphics::Counted().DrawCalls, 1);
    EXPECT_THROW(Graphics::WindowPicture()->Read(), Base::NotSupported);
    EXPECT_EQ(Texture(Picture(2, 2, {1, 2, 3, 4})).Pixels().At(1, 1), (Pixel{1, 2, 3, 4})) << "pictures are in memory";
}
