/*
 * Draws a small panel of debug controls and works it through simulated mouse, wheel and text
 * input. Input is put in first and seen by the controls in a following frame, so the tests run
 * frames between steps. They check which control takes a click, when typing belongs to a field
 * instead of the game, how a list scrolls, and what ends up in the picture.
 */
#include "Engine/Debug/DebugGui.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/Screen.h"
#include "TestData/CleanWorld.h"
#include "TestData/OffScreen.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Engine;

namespace {

struct Panel : Component {
    std::string Word = "a", Secret;
    int First = 0, Second = 0;
    bool WasActive = false;
    bool Shown = true;

    void DebugDraw() override
    {
        if (!Shown)
            return;
        const DebugGui::Area area({100, 50, 200, 300}, DebugGui::Style::Box);
        DebugGui::Label("ZELK — Giriş");
        {
            // The row lasts as long as this object; the controls after the block go below each
            // other again.
            const DebugGui::Row row;
            DebugGui::Label("Çanta", 100);
            First += DebugGui::Button("Al", 50);
        }
        DebugGui::Space(8);
        // The same caption as the button above, so the two must be told apart by something other
        // than their text.
        Second += DebugGui::Button("Al");
        DebugGui::TextField(Word);
        DebugGui::PasswordField(Secret);
    }
    // Read during the updates, as a game would do to ignore a press that belongs to the GUI.
    void Update() override { WasActive = DebugGui::IsActive(); }
};

class DebugGuiTest : public testing::Test {
protected:
    DebugGuiTest()
    {
        Screen::PutSize(400, 400);
        Run(3);
        EXPECT_FALSE(Input::TakesText()) << "nobody has clicked on a field yet";
    }
    ~DebugGuiTest() override
    {
        // Removes the panel; the frame after it then draws a GUI without it.
        World::Reset();
        Run();    // or it stays in the picture of whoever draws next
    }

    void Run(int frames = 1)
    {
        for (int i = 0; i < frames; i++)
            World::Frame(0.1f);
    }

    /// `fromTop` counts as the windows do. True when a control took the press at once.
    bool Click(float x, float fromTop)
    {
        // Mouse positions count from the bottom: on a screen 400 high, 88 from the top is 312.
        Input::PutMouse({x, float(Screen::Height()) - fromTop});
        // Moving, pressing and releasing each get a frame of their own, so the control sees them
        // one after the other.
        Run();
        Input::PutButton(0, true);
        Run();
        // Has to be read while the button is still down.
        const bool taken = Shown->WasActive;
        Input::PutButton(0, false);
        Run();
        return taken;
    }

    TestData::CleanWorld Clean;
    Ref<Panel> Shown = Node::Create("Panel")->Add<Panel>();
};

constexpr float Row1 = 88, Row2 = 127, Row3 = 153, Row4 = 179;    // from the top of the screen

}

TEST_F(DebugGuiTest, ControlsTakeClicksAndText)
{
    // The area begins at 100 and the label takes 100, so 240 falls on the button of 50 beside it
    // and 120 on the label.
    EXPECT_TRUE(Click(240, Row1));
    EXPECT_EQ(Shown->First, 1);
    EXPECT_FALSE(Click(120, Row1)) << "a label";
    EXPECT_TRUE(Click(200, Row2));
    EXPECT_EQ(Shown->First, 1) << "buttons with one caption are told apart";
    EXPECT_EQ(Shown->Second, 1);
    EXPECT_FALSE(DebugGui::IsActive());

    Click(290, Row3);
    Input::PutText("ğ");
    Run(2);
    EXPECT_EQ(Shown->Word, "ağ");
    EXPECT_TRUE(DebugGui::IsActive() && Input::TakesText()) << "the player writes";
    // A click beside the field ends the writing.
    Click(120, Row1);
    Run(2);
    EXPECT_FALSE(Input::TakesText()) << "keys mean the game again";
    Click(200, Row4);
    Input::PutText("gizli");
    Run(2);
    EXPECT_EQ(Shown->Secret, "gizli");

    // The field vanishes while it is being written in and must give the keyboard back.
    Shown->Shown = false;
    Run(2);
    EXPECT_FALSE(DebugGui::IsActive() || Input::TakesText()) << "nothing is left to write in";

    Shown->Shown = true;    // and the player goes on, until he leaves the field
    Run(2);
    Click(120, Row1);
    Run(2);
    EXPECT_FALSE(Input::TakesText());
}

TEST_F(DebugGuiTest, ListsScroll)
{
    struct Names : Component {
        int Pressed = -1;
        void DebugDraw() override
        {
            const DebugGui::Area area({0, 0, 100, 200});
            const DebugGui::List list(100);
            for (int i = 0; i < 40; i++)
                if (DebugGui::Button("Sat"))
                    Pressed = i;
        }
    };
    const auto names = Node::Create("Names")->Add<Names>();
    Run(2);
    Click(50, 90);
    EXPECT_EQ(names->Pressed, 3);
    // Far more than the list is long, so it stops at its end and the same spot now holds the last
    // of the 40 buttons.
    Input::PutWheel(-100);
    Run(2);
    Click(50, 90);
    EXPECT_EQ(names->Pressed, 39);
    Input::PutWheel(100);    // a list stays where it was scrolled to, even for the next one in its place
    Run(2);
}

TEST_F(DebugGuiTest, StandsOverEverything)
{
    const TestData::OffScreen device;
    Run();
    const Picture seen = Graphics::WindowPicture()->Read();
    // Counts pixels with strong green, which tells the light text from what is behind it. Rows of
    // a picture count from the bottom, so row 0 from the top is 399.
    const auto bright = [&](int x, int fromTop, int width, int height) {
        int count = 0;
        for (int row = 0; row < height; row++)
            for (int column = 0; column < width; column++)
                count += seen.At(x + column, 400 - 1 - fromTop - row).G > 200;
        return count;
    };
    // The area starts at 50, so nothing may be drawn above it.
    EXPECT_EQ(bright(0, 0, 400, 48), 0);
    EXPECT_GT(bright(105, 55, 100, 20), 100) << "the heading";
    EXPECT_EQ(bright(105, 230, 190, 100), 0) << "nothing below the last field";
    Shown->Shown = false;
    Run();
    EXPECT_NE(Graphics::WindowPicture()->Read().Pixels, seen.Pixels);
}
