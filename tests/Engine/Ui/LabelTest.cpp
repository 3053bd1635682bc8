/*
 * Checks a label's measuring and layout: the room it asks for, the font size it picks, what lies
 * under a point, and that it redraws just for real changes. The fixture's label is 200 by 100 with
 * a font size of 20, and tests change one property after another, so later expectations build on
 * earlier settings.
 */
#include "Engine/Ui/Text/Label.h"

#include "Engine/Core/Screen.h"
#include "Engine/Core/World.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "TestData/CleanWorld.h"

#include <gtest/gtest.h>

using namespace Zelk::Engine;
using namespace Zelk::Engine::Ui;

namespace {

struct Labels : testing::Test {
    TestData::CleanWorld Clean;
    Ref<Label> Text;

    Labels()
    {
        Screen::PutSize(400, 400);
        Text =
            Box::Create("Text", &Canvas::Create("Canvas")->Box(), {{}, {}, {0.5f, 0.5f}, {200, 200}, {200, 100}})->Add<Label>();
        Text->SetFontSize(20);
    }
};

}

TEST_F(Labels, TellHowMuchRoomTheyWant)
{
    const float line = Text->Style().Font->LineHeight() * 20;
    EXPECT_EQ(Text->PreferredSize(), Vec2()) << "nothing wants no room";
    Text->SetText("aaaa bbbb");
    const float width = Text->PreferredWidth();
    EXPECT_FLOAT_EQ(Text->PreferredHeight(width), line);
    EXPECT_FLOAT_EQ(Text->PreferredHeight(width - 5), line * 2);
    // 10 + 0 go on the width and 1 + 2 on the height. The width handed to PreferredHeight includes
    // the margins, so 10 more keeps the text on one line.
    Text->SetMargins({10, 1, 0, 2});
    EXPECT_FLOAT_EQ(Text->PreferredWidth(), width + 10);
    EXPECT_FLOAT_EQ(Text->PreferredHeight(width + 10), line + 3);
    Text->SetMargins({});
    // Half the width and half a line's height fit half the size, 20 / 2 = 10; the 0.5 is leeway.
    EXPECT_EQ(Text->LargestFontSize(9, 40, {width / 2 + 0.5f, line / 2}), 10);
    Text->SetAutoSize(9, 40);
    Text->SetWrap(false);
    // Half as much room again gives 1.5 * 20 = 30, still under the upper bound of 40.
    Text->Box().SetWidth(width * 1.5f);
    EXPECT_EQ(Text->FontSizeInUse(), 30);
    Text->Box().SetWidth(width);
    EXPECT_EQ(Text->FontSizeInUse(), 20) << "it follows its box";
}

TEST_F(Labels, FindLinksAndLettersUnderThePointer)
{
    Text->SetText(Markup("ab <link=\"i:7\">cd</link>\nef"));
    // Tags don't count but the line break does: c is 3, the break 5, e 6, and 8 lies behind the
    // last letter.
    const Rect c = Text->BoxOf(3);
    const Vec2 onLink = Text->Box().ToScreen(c.Center(), {}), beside = Text->Box().ToScreen(Text->BoxOf(0).Center(), {});
    ASSERT_TRUE(Text->LinkAtScreen(onLink));
    EXPECT_EQ(Text->LinkAtScreen(onLink)->Id, "i:7");
    EXPECT_FALSE(Text->LinkAtScreen(beside));
    const Ref<EventSystem> events = EventSystem::Ensure();
    EXPECT_TRUE(events->TopHit(beside));
    Text->OnlyLinksCatchPointer = true;
    EXPECT_FALSE(events->TopHit(beside));
    EXPECT_TRUE(events->TopHit(onLink));

    EXPECT_EQ(Text->CharacterAt({c.X + 1, c.Center().Y}), 3);
    // The right half of a letter gives the place after it, as for a caret.
    EXPECT_EQ(Text->CharacterAt({c.Right() - 1, c.Center().Y}), 4);
    EXPECT_EQ(Text->CharacterAt({500, c.Center().Y}), 5) << "before the line break";
    EXPECT_EQ(Text->CharacterAt({-500, -500}), 6);
    EXPECT_EQ(Text->CharacterAt({500, -500}), 8);
    EXPECT_EQ(Text->CharacterAt({-500, 500}), 0);
}

TEST_F(Labels, StandTheSameInAnotherHeightAsIfTheyHadNeverStoodElsewhere)
{
    const std::string text = "aaaa bbbb cccc";
    for (int align = 0; align <= int(Align::MidlineRight); align++)
        for (const Overflow overflow : {Overflow::Show, Overflow::Ellipsis}) {
            Text->SetAlign(Align(align));
            Text->SetOverflow(overflow);
            Text->SetMargins({1, 2, 3, 4});
            Text->SetText(text);
            for (const float height : {300.0f, 30.0f, 3.0f, 120.0f}) {
                Text->Box().SetHeight(height);
                const Rect moved = Text->Ink();
                // An equal text would change nothing, so an empty one in between forces a layout
                // from the start.
                Text->SetText("");
                Text->SetText(text);
                const Rect anew = Text->Ink();
                EXPECT_NEAR(moved.Y, anew.Y, 0.01f) << "align " << align << ", height " << height;
                EXPECT_NEAR(moved.Height, anew.Height, 0.01f) << "align " << align << ", height " << height;
            }
        }
}

TEST_F(Labels, EqualValuesChangeNothing)
{
    Text->SetText(Markup("<b>a</b>"));
    // Has to come before the count is read, or the first text would be counted as a later change.
    Canvas::UpdateAll();
    const uint32_t changes = Canvas::Changes();
    Text->SetText(Markup("<b>a</b>"));
    Text->SetFontSize(20);
    Text->SetUnderlay({});
    Text->SetColor({});
    Text->Box().SetWidth(200);
    Canvas::UpdateAll();
    EXPECT_EQ(Canvas::Changes(), changes);
    Text->SetText("<b>a</b>");
    Canvas::UpdateAll();
    EXPECT_NE(Canvas::Changes(), changes) << "the same letters, but plain now";
}
