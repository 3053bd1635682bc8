/*
 * Tests buttons and toggles by feeding mouse and key input into a small canvas and running frames.
 * The fixture builds the screen, canvas and event system, and Make() puts a control with an image
 * into one corner. Input takes effect in the next frame, so the tests put it first and then call
 * Frames() before looking at the state. Tints and swapped sprites are checked against the image's
 * own colour and sprite, which must not change.
 */
#include "Engine/Ui/Button.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/World.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Toggle.h"
#include "TestData/CleanWorld.h"

#include <gtest/gtest.h>

using namespace Zelk::Engine;
using namespace Zelk::Engine::Ui;

namespace {

struct Buttons : testing::Test {
    TestData::CleanWorld Clean;
    Ref<Box> Root;
    Ref<EventSystem> System;

    Buttons()
    {
        Screen::PutSize(400, 400);
        Root = &Canvas::Create("Canvas")->Box();
        System = EventSystem::Ensure();
        // Away from the control, so that nothing is highlighted at the start.
        Input::PutMouse({300, 300});
    }
    template <typename T>
    Ref<T> Make()
    {
        // Covers 10 to 110 in x and 10 to 50 in y; the mouse at 50, 30 is inside.
        const Ref<Box> box = Box::Create("Control", Root, {{}, {}, {}, {10, 10}, {100, 40}});
        box->Add<Image>();
        return box->Add<T>();
    }
    // Each frame lasts 0.05 seconds, so a fade of 0.2 takes about four.
    void Frames(int count = 1)
    {
        for (int i = 0; i < count; i++)
            World::Frame(0.05f);
    }
};

}

TEST_F(Buttons, ShowTheirStateInTintsThatFade)
{
    const Ref<Button> button = Make<Button>();
    Selectable::Tints tints;
    tints.Highlighted = {1.4f, 1.3f, 1.1f, 1};
    tints.Pressed = {0, 0, 0, 1};
    tints.FadeSeconds = 0.2f;
    button->SetColors(tints);
    const Ref<Image> image = button->MyNode().Find<Image>();
    Frames();
    Input::PutMouse({50, 30});
    Frames();
    EXPECT_EQ(button->State(), Selectable::State::Highlighted);
    // Still within the fade: the tint has left 1 but not reached 1.4. The four frames after the
    // checks carry it past the end.
    Frames(2);
    EXPECT_GT(image->Tint().R, 1.0f);
    EXPECT_LT(image->Tint().R, 1.4f);
    Frames(4);
    EXPECT_EQ(image->Tint(), tints.Highlighted);
    EXPECT_EQ(image->Color(), Color()) << "the colour of the owner stays";
    Input::PutButton(0, true);
    Frames();
    EXPECT_EQ(button->State(), Selectable::State::Pressed);
    Input::PutButton(0, false);
    Frames();
    // The press has selected the button, and that shows even with the mouse still over it.
    EXPECT_EQ(button->State(), Selectable::State::Selected);
    button->SetInteractable(false);
    // Shows the disabled tint at once, with no frame for a fade.
    button->ShowState();
    EXPECT_EQ(image->Tint(), tints.Disabled);
    button->SetEnabled(false);
    // A button that is switched off gives the image its neutral tint back.
    EXPECT_EQ(image->Tint(), Color());
}

TEST_F(Buttons, SwapSpritesAndLeaveTheOwnersAlone)
{
    const Ref<Button> button = Make<Button>();
    const Ref<Image> image = button->MyNode().Find<Image>();
    // Three sprites of one texture: the comparisons below tell them apart as objects, not by their
    // picture.
    const auto own = Sprite::Of(std::make_shared<Texture>(Picture(2, 2))), over = Sprite::Of(own->Texture),
               off = Sprite::Of(own->Texture);
    image->SetSprite(own);
    // The first picture is for highlighted, the second for pressed and the last for disabled. An
    // empty one falls back to the owner's sprite.
    button->SetPictures({over, nullptr, nullptr, off});
    Frames();
    EXPECT_EQ(image->ShownSprite(), own);
    Input::PutMouse({50, 30});
    Frames();
    EXPECT_EQ(image->ShownSprite(), over);
    Input::PutButton(0, true);
    Frames();
    EXPECT_EQ(image->ShownSprite(), own) << "no picture for the state";
    button->SetInteractable(false);
    EXPECT_EQ(image->ShownSprite(), off);
    EXPECT_EQ(image->Sprite(), own);
}

TEST_F(Buttons, PressOnlyWhenTheyCanBeUsed)
{
    const Ref<Button> button = Make<Button>();
    int presses = 0;
    button->Clicked.Add([&] { presses++; });
    Click(&button->MyNode());
    button->Select();
    Input::PutKey(Key::Return, true);
    Frames();
    // One press came from the click, the other from Return on the selected button.
    EXPECT_EQ(presses, 2);
    const Ref<Group> group = Root->Add<Group>();
    group->SetInteractable(false);
    Click(&button->MyNode());
    // The group's refusal holds at once, while the state is looked at only after the next frame.
    EXPECT_EQ(presses, 2);
    Frames();
    EXPECT_EQ(button->State(), Selectable::State::Disabled);
    EXPECT_NE(button->MyNode().Find<Image>()->Tint(), Color()) << "it shows by itself that a group has changed";
    group->SetInteractable(true);
    button->Clicked.Clear();
    button->Press();
    EXPECT_EQ(presses, 2);
    // The handler empties the list it is being called from, which Press() has to survive.
    button->Clicked.Add([&] { button->Clicked.Clear(); });
    button->Press();
}

TEST_F(Buttons, TogglesTellWhenTheyAreAskedTo)
{
    const Ref<Toggle> toggle = Make<Toggle>();
    const Ref<Image> check = Box::Create("Check", &toggle->MyNode().Find<Image>()->Box())->Add<Image>();
    toggle->SetCheck(check);
    std::string told;
    toggle->Changed.Add([&](bool on) { told += on ? "on " : "off "; });
    EXPECT_EQ(check->RenderAlpha(), 0);
    Click(&toggle->MyNode());
    EXPECT_EQ(check->RenderAlpha(), 1);
    toggle->SetOn(true);
    // The second argument turns the toggle off without telling. The SetOn(true) before it changed
    // nothing and was silent too, so the second "on" comes from the last call.
    toggle->SetOn(false, false);
    toggle->SetOn(true);
    EXPECT_EQ(told, "on on ");
}
