/*
 * Checks three building blocks of windows: looking up and placing controls by name, a bar that
 * hides part of its fill, and a button face that follows the pointer. Each test builds a small
 * tree of boxes in a clean world and reads the result from the boxes, the mask or the image.
 */
#include "UI/Kit/ZelkUiWindow.h"

#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/Text/Label.h"
#include "TestData/CleanWorld.h"
#include "UI/Kit/ZelkUiBar.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Engine;
using Engine::Ui::Box;
using UI::ZelkUiBar;
using UI::ZelkUiWindow;

TEST(ZelkUiWindow, FindsTheFirstDirectChildOfAName)
{
    const TestData::CleanWorld world;
    const Ref<Box> root = Box::Create("Dialog", {});
    const Ref<ZelkUiWindow> window = root->Add<ZelkUiWindow>();
    const Ref<Box> title = Box::Create("TITLE", root, {{0, 1}, {0, 1}, {0, 1}, {}, {40, 30}});
    title->Add<Engine::Ui::Label>()->SetText("first");
    Box::Create("TITLE", root)->Add<Engine::Ui::Label>();
    Box::Create("Inner", title);

    EXPECT_EQ(window->Text("TITLE")->Text(), "first");
    // Only direct children are found, so the nested Inner is not. TITLE exists but has neither a
    // button nor a picture, and asking for those gives null.
    EXPECT_FALSE(window->Get("Inner") || window->Button("TITLE") || window->SpriteOf("TITLE"));
    Box::Create("Late", root);
    // The names are gathered once, at a lookup and not when the window is added, as the children
    // came after it. A child created later stays unknown.
    EXPECT_FALSE(window->Get("Late"));

    window->Place("TITLE", 10, 20, -1, 30);
    // Place counts y downwards while boxes count it upwards, so 20 becomes -20. A width of -1
    // keeps the present 40.
    EXPECT_EQ(title->Position(), (Vec2{10, -20}));
    EXPECT_EQ(title->Size(), (Vec2{40, 30}));
    window->Place("TITLE", 10, 20, 50, 60);
    EXPECT_EQ(title->Size(), (Vec2{50, 60}));
    window->Show("TITLE", false);
    window->Show("Missing", false);
    EXPECT_FALSE(title->MyNode().Active());
}

TEST(ZelkUiBar, CutsItsFillFromTheRight)
{
    const TestData::CleanWorld world;
    const Ref<Box> box = Box::Create("PB_HP", {}, {{}, {}, {}, {}, {200, 10}});
    const Ref<Engine::Ui::RectMask> mask = box->Add<Engine::Ui::RectMask>();
    const Ref<ZelkUiBar> bar = box->Add<ZelkUiBar>();
    const struct {
        // The cut is the empty share of the 200 wide box: 0.25 leaves 0.75 * 200 = 150. Values
        // above 1 count as full and NAN as empty.
        float Value, Cut;
    } cases[] = {{0.25f, 150}, {1.7f, 0}, {NAN, 200}};
    for (const auto& each : cases) {
        bar->Set(each.Value);
        EXPECT_EQ(mask->Insets(), (Engine::Ui::Insets{0, 0, each.Cut, 0}));
    }
    box->SetActive(false);
    bar->value = 0.5f;
    box->SetActive(true);
    // The value was written to the field while the box was inactive, and switching it on applies
    // it: half of 200 is cut.
    EXPECT_EQ(mask->Insets().Right, 100);
}

TEST(ZelkUiWordButton, ShowsThePictureOfItsState)
{
    const TestData::CleanWorld world;
    const Ref<Box> box = Box::Create("BTN", {});
    const Ref<Engine::Ui::Image> face = Box::Create("Yuz", box)->Add<Engine::Ui::Image>();
    const Ref<Engine::Ui::Button> button = box->Add<Engine::Ui::Button>();
    const Ref<UI::ZelkUiWordButton> word = box->Add<UI::ZelkUiWordButton>();
    const auto texture = std::make_shared<Texture>(Picture(2, 2));
    word->word = face;
    word->up = Sprite::Of(texture);
    word->down = Sprite::Of(texture);
    word->gray = Sprite::Of(texture);

    Engine::Ui::PointerEvent e;
    word->PointerEntered(e);
    EXPECT_EQ(face->Sprite(), word->up) << "there is none for hovering";
    word->PointerDown(e);
    EXPECT_EQ(face->Sprite(), word->down);
    word->PointerLeft(e);
    // Leaving with the button still down also returns to the normal picture.
    EXPECT_EQ(face->Sprite(), word->up);
    button->SetInteractable(false);
    Engine::World::Frame(0.1f);
    Engine::World::Frame(0.1f);
    // Disabling sends no pointer event, so the gray picture comes with the frames that follow.
    EXPECT_EQ(face->Sprite(), word->gray);
}
