/*
 * Renders a small window and reads its pixels back, to prove that interface colours survive a pass
 * that paints over the world. The canvas is drawn by the camera and registered with ZelkW5UiPost,
 * while Blacken stands in for the world's post-processing. One image lies directly on the canvas
 * and one on an overlay layer, so both routes are covered.
 */
#include "Engine/Render/Camera.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/Pass.h"
#include "Engine/Ui/Image.h"
#include "Stage.h"
#include "TestData/OffScreen.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5UiPost.h"

namespace Zelk::UI {

namespace {

/// Stands for what greys the world.
class Blacken : public Engine::Pass {
public:
    Blacken() : Pass(600, "Blacken") {}
    void Run(Engine::CameraFrame& frame) override { frame.DrawInto(frame.Color(), Color{0, 0, 0, 1}); }
};

}

struct UiPost : testing::Test {
    // The off-screen target is made once for the suite and shared by its tests, whereas the world
    // is cleaned for each.
    static void SetUpTestSuite() { OffScreen = std::make_unique<TestData::OffScreen>(); }
    static void TearDownTestSuite() { OffScreen.reset(); }
    static inline std::unique_ptr<TestData::OffScreen> OffScreen;
    TestData::CleanWorld Clean;
};

TEST_F(UiPost, TheInterfaceKeepsItsColoursWhateverHappensToTheWorld)
{
    Engine::Screen::PutSize(64, 64);
    ZelkW5UiPost::Init();
    const Ref<Engine::Camera> camera = Node::Create("Camera")->Add<Engine::Camera>();
    camera->MainCamera = true;
    camera->ClearMode = Engine::Camera::Clear::Color;
    camera->Background = {0.5f, 0.5f, 0.5f, 1};
    const Ref<Canvas> canvas = Canvas::Create("Canvas");
    canvas->SetCamera(camera);
    ZelkW5UiPost::Register(canvas);
    EXPECT_TRUE(ZelkW5UiPost::Handles(canvas));
    ZelkW5Ui::Img(ZelkW5Ui::BL("Left", &canvas->Box(), 0, 0, 20, 64), Color::Of(200, 100, 50));
    const Ref<Box> menu = ZelkW5Ui::BR("Right", &canvas->Box(), 0, 0, 20, 64);
    ZelkW5OverlayLayer::Make(menu);
    ZelkW5Ui::Img(menu, Color::Of(40, 90, 220));

    Blacken blacken;
    // The pass is handed over by reference before a camera renders, so blacken is declared first
    // and outlives this subscription.
    const auto begin = Engine::Camera::BeforeRender.Subscribe([&](Engine::Camera& each) { each.Enqueue(blacken); });
    for (int i = 0; i < 3; i++)
        Engine::World::Frame(0.02f);
    const Engine::Picture picture = Engine::Graphics::WindowPicture()->Read();
    // The images cover x from 0 to 20 and from 44 to 64. At 32 only the world shows, and black
    // instead of the half grey background proves that the pass did run.
    EXPECT_EQ(picture.At(10, 32), (Engine::Pixel{200, 100, 50, 255}));
    EXPECT_EQ(picture.At(54, 32), (Engine::Pixel{40, 90, 220, 255}));
    EXPECT_EQ(picture.At(32, 32), (Engine::Pixel{0, 0, 0, 255}));
    EXPECT_GT(ZelkW5UiPost::Frames, 0);
}

}
