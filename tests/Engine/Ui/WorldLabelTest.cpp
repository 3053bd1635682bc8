/*
 * Checks text that stands in the world without a canvas, first by its measures and then by
 * pictures. The drawing tests render through a camera into a texture and compare whole pixel
 * arrays, so a reference picture has to be taken before the state that is put to the test. The
 * last one draws a world label and a canvas label together, since both must survive a glyph atlas
 * that has been filled up.
 */
#include "Engine/Ui/Text/WorldLabel.h"

#include "Engine/Core/World.h"
#include "Engine/Render/Camera.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Text/DistanceField.h"
#include "Engine/Ui/Text/GlyphAtlas.h"
#include "Engine/Ui/Text/Label.h"

#include "TestData/CleanWorld.h"
#include "TestData/OffScreen.h"

#include <gtest/gtest.h>

using namespace Zelk::Engine;
using namespace Zelk::Engine::Ui;

namespace {

/// Sees what stands at the origin, in a picture of so many pixels a side.
Ref<Camera> EyeBefore(int pixels)
{
    const Ref<Camera> eye = Node::Create("Camera")->Add<Camera>();
    eye->MyNode().SetPosition({0, 0, -10});
    eye->Orthographic = true;
    eye->OrthographicSize = 1;
    eye->ClearMode = Camera::Clear::Color;
    eye->Target = std::make_shared<RenderTexture>(pixels, pixels);
    return eye;
}

}

TEST(WorldLabel, AnEmOfSizeTenIsOneUnit)
{
    const TestData::CleanWorld world;
    const Ref<WorldLabel> label = Node::Create("Plate")->Add<WorldLabel>();
    label->SetText("H");
    const Font& font = *label->Style().Font;
    // At the size a new label has, one em is one unit, so the font's own measures can be compared
    // with the label's without scaling.
    EXPECT_NEAR(label->LocalBounds().Size().Y, font.CapHeight(), 0.02f);
    EXPECT_NEAR(label->PreferredHeight(), font.LineHeight(), 1e-4f);
    EXPECT_EQ(label->VertexCount(), 4);

    label->SetText(Markup("<color=red>HH</color>\nH"));
    EXPECT_NEAR(label->LocalBounds().Size().Y, font.CapHeight() + font.LineHeight(), 0.02f) << "right at once";
    // Each letter shown takes four vertices. The three H make 12, and neither the tags nor the
    // line break add to them.
    EXPECT_EQ(label->VertexCount(), 12);
    EXPECT_NEAR(label->LocalBounds().Center.X, 0, 0.05f);
    EXPECT_NEAR(label->BoxOfLine(1).Top() - label->BoxOfLine(1).Y, font.LineHeight(), 1e-4f);
    label->SetFontSize(20);
    // Twice the size of ten doubles the line height, and there are two lines: 2 * 2 = 4.
    EXPECT_NEAR(label->PreferredHeight(), font.LineHeight() * 4, 1e-4f);

    const Ref<Node> copy = label->MyNode().Clone();
    EXPECT_EQ(copy->Find<WorldLabel>()->ShownText(), "HH\nH");
}

TEST(WorldLabel, FadesAlikeHoweverLongItHasStood)
{
    // Declared before the world, so the device is destroyed after it.
    const TestData::OffScreen device;
    const TestData::CleanWorld world;
    const Ref<Camera> eye = EyeBefore(32);
    const Ref<WorldLabel> label = Node::Create("Plate")->Add<WorldLabel>();
    label->SetText("H");
    label->SetColor({1, 0.5f, 0, 1});
    const auto pictureAt = [&](float opacity) {
        label->Opacity = opacity;
        eye->Render();
        return eye->Target->Read().Pixels;
    };
    const auto full = pictureAt(1), faint = pictureAt(0.25f);
    // If opacity changed nothing, the comparisons at the end would prove nothing.
    ASSERT_NE(full, faint);
    for (int i = 0; i < 40; i++)    // after a while its letters stay on the device
        pictureAt(1);
    EXPECT_EQ(pictureAt(1), full);
    EXPECT_EQ(pictureAt(0.25f), faint);
}

TEST(WorldLabel, StaysReadableWhenMoreLettersHaveBeenSeenThanThereIsRoomFor)
{
    const TestData::OffScreen device;
    const TestData::CleanWorld world;
    const Ref<Camera> eye = EyeBefore(64);
    const Ref<WorldLabel> inWorld = Node::Create("Plate")->Add<WorldLabel>();
    const Ref<Canvas> canvas = Canvas::Create("Canvas");
    canvas->SetCamera(eye, 5);
    const Ref<Label> onCanvas = Box::Create("Text", &canvas->Box(), {{}, {}, {}, {}, {30, 30}})->Add<Label>();
    onCanvas->SetFontSize(20);
    const auto draw = [&] {
        Canvas::UpdateAll();
        eye->Render();
        return eye->Target->Read().Pixels;
    };
    const auto pictureOf = [&](std::string_view plate, std::string_view text) {
        inWorld->SetText(plate);
        onCanvas->SetText(text);
        return draw();
    };
    // The order matters: the second call leaves both labels showing H, so the bare draw() calls
    // below can be held against "known" without setting text again.
    const auto nothing = pictureOf("", ""), known = pictureOf("H", "H");
    // Add is repeated until it refuses. Wide fields go first, then narrower ones fill the gaps
    // they leave, down to a single pixel.
    for (const int side : {1000, 64, 1}) {    // until there is no room for the narrowest letter
        const DistanceField foreign{.Width = side, .Height = 64, .Bytes = std::vector<uint8_t>(size_t(side) * 64, 255)};
        while (GlyphAtlas::Add(foreign)) {}
    }
    EXPECT_EQ(draw(), known);
    // 600 steps of 0.1 make 60 seconds of the world's time.
    for (int i = 0; i < 600; i++)    // so long it keeps an atlas at least
        World::Frame(0.1f);
    EXPECT_EQ(draw(), known);
    // The new letter was not in the atlas when it filled up, so it must still find a place. Each
    // label is tried alone, with the other empty, so that one cannot hide the other's failure.
    EXPECT_NE(pictureOf("\u0416", ""), nothing) << "a letter that nobody has seen before";
    EXPECT_NE(pictureOf("", "\u0416"), nothing);
}
