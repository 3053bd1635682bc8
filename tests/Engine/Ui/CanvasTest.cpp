/*
 * Tests how canvases scale to the screen, survive changes made during their update, and look with
 * and without a camera. The fixture sets a screen of 320 x 180 with one canvas and one camera. The
 * scaling tests read sizes directly, while the last one draws two frames off screen and compares
 * them, then sends points both ways through the camera.
 */
#include "Engine/Ui/Canvas.h"

#include "Engine/Core/Screen.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "TestData/CleanWorld.h"
#include "TestData/OffScreen.h"

#include <gtest/gtest.h>

using namespace Zelk::Engine;
using namespace Zelk::Engine::Ui;

namespace {

struct Canvases : testing::Test {
    TestData::CleanWorld World;
    Ref<Canvas> Root;
    Ref<Camera> Eye;

    Canvases()
    {
        Screen::PutSize(320, 180);
        Root = Canvas::Create("Canvas");
        Eye = Node::Create("Camera")->Add<Camera>();
        Eye->ClearMode = Camera::Clear::Color;
        // Far from the origin and turned, so that the canvas in front of it gets large and uneven
        // coordinates.
        Eye->MyNode().SetPosition({4000, 50, -3000});
        Eye->MyNode().SetRotation(Quat::Euler(20, 130, 0));
    }
};

}

TEST_F(Canvases, FitTheScreen)
{
    // With 1 the height decides: 180 / 1080 is a sixth, and 320 * 6 = 1920. At 320 x 90 it is a
    // twelfth and the width becomes 3840. With 0 the width decides, giving 90 * 6 = 540 for the
    // height.
    Root->SetReferenceSize({1920, 1080}, 1);
    EXPECT_FLOAT_EQ(Root->ScaleFactor(), 180 / 1080.0f);
    EXPECT_EQ(Root->Box().Size(), (Vec2{1920, 1080}));
    Screen::PutSize(320, 90);
    // No frame runs here, so the new screen size has to be applied by hand.
    Canvas::UpdateAll();
    EXPECT_EQ(Root->Box().Size(), (Vec2{3840, 1080}));
    Root->SetReferenceSize({1920, 1080}, 0);
    EXPECT_EQ(Root->Box().Size(), (Vec2{1920, 540}));
    Root->SetPixelSize(2);
    EXPECT_EQ(Root->Box().Size(), (Vec2{160, 45}));
    EXPECT_EQ(Root->Box().WorldCorners()[2], (Vec3{320, 90, 0})) << "without a camera, the world is the screen's pixels";
}

TEST_F(Canvases, MayComeAndGoWhenTheScreenGetsAnotherSize)
{
    Root->SetReferenceSize({1920, 1080}, 1);
    const Ref<Box> panel = Box::Create("Panel", &Root->Box(), {{0, 0}, {1, 1}, {0.5f, 0.5f}, {}});
    // Runs in the middle of the canvases' update: it adds canvases, switches off its own and
    // throws, none of which may disturb the walk over the others.
    const Zelk::Base::Subscription build = panel->Resized.Subscribe([&] {    // a window that is built anew
        for (int i = 0; i < 50; i++) {
            Box::Create("Part", &Root->Box());
            Canvas::Create("Another");
        }
        Root->SetEnabled(false);
        throw Zelk::Base::InvalidState("the window is broken");
    });
    const Ref<Canvas> after = Canvas::Create("After");
    Screen::PutSize(320, 90);
    World::Frame(0.02f);
    // The 50 new ones and "After"; the disabled canvas is no longer among the roots.
    EXPECT_EQ(Canvas::Roots().size(), 51u);
    EXPECT_EQ(after->Box().Size(), (Vec2{320, 90})) << "the others go on";
}

TEST_F(Canvases, LookTheSameInFrontOfACamera)
{
    const TestData::OffScreen device;
    Root->SetReferenceSize({640, 360});
    // The scale is a half, so the odd numbers put the edges between pixels: the left one at 10.5,
    // the top one 15.5 below the screen's.
    const Ref<Box> panel = Box::Create("Panel", &Root->Box(), {{0, 1}, {0, 1}, {0, 1}, {21, -31}, {201, 101}});
    panel->Add<Image>()->SetColor({0.8f, 0.2f, 0.4f, 1});
    const Ref<Label> label = Box::Create("Text", panel, {{0, 0}, {1, 1}, {0.5f, 0.5f}, {}, {-10, -10}})->Add<Label>();
    label->SetText("Sağlam yazı");
    label->SetFontSize(32);

    const auto take = [] {
        World::Frame(0.02f);
        return Graphics::WindowPicture()->Read();
    };
    const Picture over = take();
    Root->SetCamera(Eye, 0.32f);
    const Picture inFront = take();
    int different = 0;
    // Slight differences in red are let pass; fewer than 20 of the 57600 pixels may differ by more
    // than 8.
    for (size_t i = 0; i < over.Pixels.size(); i++)
        different += std::abs(over.Pixels[i].R - inFront.Pixels[i].R) > 8;
    EXPECT_LT(different, 20);
    EXPECT_EQ(inFront.At(30, 140), Pixel::Of({0.8f, 0.2f, 0.4f, 1}));

    const Hit hit = EventSystem::Ensure()->TopHit({30, 140});
    ASSERT_TRUE(hit);
    // The label lies over the panel with an inset of 5, and the point is inside both, so the inner
    // one is hit.
    EXPECT_EQ(hit.Node->Name, "Text");
    EXPECT_EQ(hit.Camera, Eye);
    // Left of the panel, which begins at 10.5.
    EXPECT_FALSE(EventSystem::Current()->TopHit({5, 140}));
    const Vec2 corner = panel->ToScreen({0, 0}, Eye);
    EXPECT_NEAR(corner.X, 10.5f, 0.001f);
    EXPECT_NEAR(corner.Y, 180 - 15.5f, 0.001f);
}
