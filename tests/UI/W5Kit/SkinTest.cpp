/*
 * Checks what the skin draws on windows, buttons, item frames and switches. SetUp waits until the
 * skin is there, because its pictures cannot be looked up before that. The tests then build parts
 * below a scaled root and read sizes, positions and colours from them directly.
 */
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Stage.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::UI {

struct Skin : KitStage {
    Ref<Box> Root = ZelkW5Scale::Root("W5Deneme", &Game->Box());

    void SetUp() override { AwaitSkin(); }
};

TEST_F(Skin, HasEveryPictureOfItsTable)
{
    // An empty table would let the loop below pass without having looked at anything.
    ASSERT_FALSE(ZelkW5SkinTablo::Girisler.empty());
    ASSERT_TRUE(ZelkW5Skin::On());
    for (const auto& entry : ZelkW5SkinTablo::Girisler)
        if (!entry.Name.starts_with("font/"))
            EXPECT_TRUE(ZelkW5Skin::S(entry.Name)) << entry.Name;
}

TEST_F(Skin, DressesWindowsOnce)
{
    const auto window = ZelkW5Window::Create(Root, "Pencere", "W5.TEST", {900, 730});
    // With the skin switched off nothing is dressed and the result is false, so the later calls
    // still find an undressed window. The flag is shared and has to be set back before them.
    ZelkW5Skin::Disabled = true;
    EXPECT_FALSE(ZelkW5Skin::DressWindow(window));
    ZelkW5Skin::Disabled = false;
    EXPECT_TRUE(ZelkW5Skin::DressWindow(window, "C"));
    const size_t children = window->MyNode().ChildCount();
    // Dressing again still reports success but adds no children; otherwise each call would lay
    // another set of corners over the window.
    EXPECT_TRUE(ZelkW5Skin::DressWindow(window, "C"));
    EXPECT_EQ(window->MyNode().ChildCount(), children);
    EXPECT_EQ(window->MyNode().FindChild("W5KitKose0")->SiblingIndex(), 1) << "right above the frame";
    EXPECT_EQ(Box::Of(*window->MyNode().FindChild("Tutamak"))->Height(), ZelkW5Skin::HeaderH);
    EXPECT_TRUE(window->MyNode().FindDeep("Kisayol"));
}

TEST_F(Skin, ButtonsAreAsWideAsTheirTextNeeds)
{
    using ZelkW5Skin::Boy, ZelkW5Skin::Kademe;
    const auto small = ZelkW5Skin::Button(Root, "A", "Al", Kademe::Birincil, Boy::M, {});
    // A short text gets the fixed size of 120 by 36; a longer one widens the button.
    EXPECT_EQ(small->Rect()->Size(), (Vec2{120, 36}));
    EXPECT_FALSE(small->label->Effects().Underlay);
    const auto wide = ZelkW5Skin::Button(Root, "B", "Hepsini birden depoya koy", Kademe::Tehlikeli, Boy::M, {});
    EXPECT_GT(wide->Rect()->Width(), 180);
    EXPECT_EQ(wide->label->Color(), Color());
}

TEST_F(Skin, RareThingsHaveTheFrameOfTheirColour)
{
    // The frame is chosen by the kind of colour: grey is q0, green q1, blue q2, violet q3, orange
    // q4 and red q5. The default colour gets no frame at all.
    const std::pair<Color, const char*> cases[] = {{{1, 0, 0, 1}, "yuva_q5"}, {{0.5f, 0.5f, 0.5f, 1}, "yuva_q0"},
                                                   {{0, 0, 1, 1}, "yuva_q2"}, {{0.67f, 0, 1, 1}, "yuva_q3"},
                                                   {{0, 1, 0, 1}, "yuva_q1"}, {{1, 0.7f, 0, 1}, "yuva_q4"}};
    for (const auto& [color, name] : cases)
        EXPECT_EQ(ZelkW5Skin::Rarity(color), ZelkW5Skin::S(name)) << name;
    EXPECT_FALSE(ZelkW5Skin::Rarity({}));
}

TEST_F(Skin, SwitchesMoveTheirKnob)
{
    const auto parts = ZelkW5Skin::Switch(ZelkW5Ui::TL("Switch", Root, 0, 0, 60, 28));
    ZelkW5Skin::SetSwitch(parts, true, false);
    // No frame passes before the check, so the knob is at its new place at once: 34 when on, 2
    // when off.
    EXPECT_EQ(parts.Knob->Position().X, 34);
    EXPECT_EQ(parts.Track->Color().R, 0.6f);
    ZelkW5Skin::SetSwitch(parts, false);
    EXPECT_EQ(parts.Knob->Position().X, 2);
}

}
