/*
 * Checks the smaller parts of the kit: boxes that take their size from what is in them, menus
 * enlarged for phones, steps that wait for the skin, and panels dragged by a handle. Boxes of the
 * stack kind are filled first and measured after Lay, which works out sizes and positions.
 * ZelkW5Skin::Disabled is shared by all tests, so the fixture's destructor sets it back even if a
 * test ends early.
 */
#include "Stage.h"
#include "UI/W5Kit/ZelkW5Layout.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5WhenDressed.h"

namespace Zelk::UI {

using namespace ZelkW5Layout;

struct Pieces : KitStage {
    Ref<Box> Root = ZelkW5Scale::Root("W5Deneme", &Game->Box());
    ~Pieces() override { ZelkW5Skin::Disabled = false; }
};

TEST_F(Pieces, SmallBoxIsAsHighAsItsLines)
{
    // The height of 1 is a mere start value that Lay replaces; the width of 280 leaves 260 for
    // texts between margins of 10.
    ZelkW5Stack stack(R("Soru", Root, Middle, {}, {280, 1}));
    const Ref<Label> text = stack.Paragraph("Metin", {.size = 15, .minSize = 10}), none = stack.Paragraph("Yok", {});
    const Ref<Box> field = stack.Line("Alan", 24);
    stack.AddButtons({{"Tamam", "Tamam", {}, Kit::Primary}});
    std::string words;
    float last = 0;
    for (const int count : {2, 12, 60}) {
        while (words.size() < size_t(count) * 6)
            words += "kelime";
        std::string said = words;
        // A space goes in after six letters. Each one shifts the rest by one, so the next place is
        // 7 further on: 6, 13, 20.
        for (size_t at = 6; at < said.size(); at += 7)
            said.insert(at, " ");
        text->SetText(said);
        stack.Lay();
        EXPECT_FALSE(none->MyNode().ActiveSelf()) << "it has nothing to say";
        EXPECT_GE(text->Box().Height(), text->PreferredHeight(260)) << count;
        // From top to bottom: a margin of 10, the text, a gap of 8, the field of 24, a gap of 10,
        // the buttons and a margin of 10. The hidden paragraph adds neither height nor a gap.
        EXPECT_EQ(-field->Position().Y, 10 + text->Box().Height() + 8) << count;
        EXPECT_EQ(stack.Rect->Height(), -field->Position().Y + 24 + 10 + Kit::BtnH + 10) << count;
        EXPECT_GT(stack.Rect->Height(), last) << count;
        last = stack.Rect->Height();
    }
    EXPECT_EQ(text->Style().Size, 10) << "a long text shrinks first";
}

TEST_F(Pieces, SmallBoxIsAsWideAsItsButtonsNeed)
{
    ZelkW5Stack stack(R("Soru", Root, Middle, {}, {280, 1}));
    stack.Field("Ad", "Adı", {.limit = 14});
    stack.AddButtons({{"Ver", "Hepsini birden geri ver", {}}, {"Al", "Al", {}}});
    stack.Lay();
    const float left = stack.Buttons[0]->Rect()->Position().X;
    EXPECT_GE(left, Kit::Pad);
    // The last button ends as far from the right edge as the first one starts from the left, so
    // the row is centred in the widened box.
    EXPECT_NEAR(stack.Buttons[1]->Rect()->Position().X + stack.Buttons[1]->Rect()->Width(), stack.Rect->Width() - left, 1);
    EXPECT_GT(stack.Rect->Width(), 280);
    EXPECT_NEAR(stack.Fields[0]->MyNode().Find<Box>()->Parent()->Width(), stack.Rect->Width(), 1);
}

TEST_F(Pieces, AGrownBoxStaysOnThePhonesScreen)
{
    BePhone();
    const Ref<Box> box = R("Kutu", Curtain(Root, "Perde", 0.4f), Middle, {}, {300, 800});
    ZelkW5Mobil::GrowMenu(box);
    EXPECT_GE(box->WorldCorners()[0].Y, 0);
    EXPECT_GT(box->MyNode().Scale().X, 1);
}

TEST_F(Pieces, WhatWaitsForTheSkinIsDoneOnceAndInOrder)
{
    AwaitSkin();
    // The skin is loaded already, so from here on the flag alone holds the steps back.
    ZelkW5Skin::Disabled = true;
    auto& steps = Root->Get<ZelkW5WhenDressed>()->Steps;
    std::string done;
    steps.Add([&] { done += 'a'; });
    steps.Add([&] { done += 'b'; });
    Frames(2);
    EXPECT_EQ(done, "");
    ZelkW5Skin::Disabled = false;
    Frames(2);
    EXPECT_EQ(done, "ab");
    steps.Add([&] { done += 'c'; });
    EXPECT_EQ(done, "abc") << "at once, since the skin is there";
}

TEST_F(Pieces, PanelsAreDraggedByTheirHandleAndStayInside)
{
    const Ref<Box> panel = TL("Panel", Root, 100, 100, 200, 100), handle = TopStrip("Tutamak", panel, 0, 0, 0, 20);
    const auto drag = ZelkW5WindowDragAny::Within(panel, handle);
    // Moves the mouse as a player would, with a frame after each change. The stop half way gives
    // the drag a movement to notice before the end is reached.
    const auto pull = [&](Vec2 from, Vec2 to) {
        Engine::Input::PutMouse(from);
        Frames(2);
        Engine::Input::PutButton(0, true);
        Frames();
        Engine::Input::PutMouse((from + to) / 2);
        Frames();
        Engine::Input::PutMouse(to);
        Frames();
        Engine::Input::PutButton(0, false);
        Frames();
    };
    // The handle covers 100 to 120 from the top and the panel 100 to 200, so a grip at 180 misses
    // the handle and one at 110 hits it. Mouse positions count from the bottom, hence 1080 minus
    // the distance.
    pull({200, 1080 - 180}, {300, 1080 - 300});
    EXPECT_FALSE(drag->Moved) << "not by the rest of it";
    // The mouse goes up by 108, but the panel has only 100 above it and stops at 0.
    pull({200, 1080 - 110}, {1000, 1080 - 2});
    EXPECT_TRUE(drag->Moved);
    EXPECT_GT(panel->Position().X, 100);
    EXPECT_EQ(panel->Position().Y, 0) << "its upper edge stays on the screen";

    drag->keepInside = false;
    pull({1000, 1080 - 10}, {1000, 1080 + 60});
    EXPECT_GT(panel->Position().Y, 0);
    panel->SetActive(false);
    panel->SetActive(true);
    EXPECT_EQ(panel->Position().Y, 0) << "whoever has lost it finds it when it opens again";
}

}
