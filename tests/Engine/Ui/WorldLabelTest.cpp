#include "Engine/Ui/Text/WorldLabel.h"

#include "TestData/CleanWorld.h"

#include <gtest/gtest.h>

using namespace Zelk::Engine;
using namespace Zelk::Engine::Ui;

TEST(WorldLabel, AnEmOfSizeTenIsOneUnit)
{
    const TestData::CleanWorld world;
    const Ref<WorldLabel> label = Node::Create("Plate")->Add<WorldLabel>();
    label->SetText("H");
    const Font& font = *label->Style().Font;
    EXPECT_NEAR(label->LocalBounds().Size().Y, font.CapHeight(), 0.02f);
    EXPECT_NEAR(label->PreferredHeight(), font.LineHeight(), 1e-4f);
    EXPECT_EQ(label->VertexCount(), 4);

    label->SetText(Markup("<color=red>HH</color>\nH"));
    EXPECT_NEAR(label->LocalBounds().Size().Y, font.CapHeight() + font.LineHeight(), 0.02f) << "right at once";
    EXPECT_EQ(label->VertexCount(), 12);
    EXPECT_NEAR(label->LocalBounds().Center.X, 0, 0.05f);
    EXPECT_NEAR(label->BoxOfLine(1).Top() - label->BoxOfLine(1).Y, font.LineHeight(), 1e-4f);
    label->SetFontSize(20);
    EXPECT_NEAR(label->PreferredHeight(), font.LineHeight() * 4, 1e-4f);

    const Ref<Node> copy = label->MyNode().Clone();
    EXPECT_EQ(copy->Find<WorldLabel>()->ShownText(), "HH\nH");
}
