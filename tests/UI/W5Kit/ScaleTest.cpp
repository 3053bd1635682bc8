/*
 * Checks how the interface adapts to screens: the scale of texts, the HUD and whole roots, the cap
 * on panels that are too large, and what phones need in addition. The first fixture changes the
 * screen's size and then looks at the factors and at the nodes that follow them. The second one
 * places controls by their lower left corner, calls Pad, and reads how far each control's touch
 * area reaches beyond its picture. Both rely on frames or repeated calls for changes to take
 * effect.
 */
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/Selectable.h"
#include "Stage.h"
#include "UI/W5Fx/ZelkW5FxWindow.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5ScaleCap.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5UiFx.h"

namespace Zelk::UI {

using Engine::Rect;

struct Scale : KitStage {
    /// The game's canvas has a unit for each pixel.
    void Resize(int width, int height)
    {
        Engine::Screen::PutSize(width, height);
        // The canvas takes over the new size in the course of a frame, so factors must not be read
        // before it.
        Frames();
    }
};

TEST_F(Scale, SmallTextsStayReadable)
{
    // The factor is the height divided by 1080, but not less than 0.83333, which is 900 / 1080. A
    // height of 720 would give 0.667 and is raised to that limit, while 2160 gives 2.
    const struct {
        int Height;
        float Expected;
    } cases[] = {{1080, 1}, {2160, 2}, {720, 0.83333f}, {900, 0.83333f}, {540, 0.83333f}};
    for (const auto& each : cases) {
        Resize(each.Height * 16 / 9, each.Height);
        EXPECT_NEAR(ZelkW5Scale::Of({0, 0, 100, float(each.Height)}, Game), each.Expected, 1e-4f) << each.Height;
        EXPECT_NEAR(ZelkW5Scale::PxPerRef(float(each.Height)), each.Expected, 1e-4f) << each.Height;
    }
    // A height this small is not a real screen, so the factor falls back to 1 instead of the lower
    // limit.
    EXPECT_EQ(ZelkW5Scale::PxPerRef(0.5f), 1);
    EXPECT_EQ(ZelkW5Scale::Of({0, 0, 100, 1}, Game), 1);
    BePhone(1.5f);
    // 540 / 1080 = 0.5, times the phone's 1.5 is 0.75. That is below the limit for other screens,
    // which does not hold here.
    EXPECT_NEAR(ZelkW5Scale::Of({0, 0, 100, 540}, Game), 0.75f, 1e-4f) << "phones have a factor of their own";
}

TEST_F(Scale, TheHudFitsInWidthButIsNeverTiny)
{
    Resize(1280, 720);
    const Rect room{0, 0, 1280, 720};
    EXPECT_NEAR(ZelkW5Scale::HudK(room, Game, 0), 0.83333f, 1e-4f);
    // A HUD 1700 wide needs 1280 / 1700 = 0.75294 to fit. At 5000 it would need 0.256, so the
    // factor stops at 0.66667 and the HUD is wider than the room. A width of 0 sets no demand.
    EXPECT_NEAR(ZelkW5Scale::HudK(room, Game, 1700), 0.75294f, 1e-4f);
    EXPECT_NEAR(ZelkW5Scale::HudK(room, Game, 5000), 0.66667f, 1e-4f);
}

TEST_F(Scale, ScaledRootsFollowTheScreen)
{
    const Ref<Box> scaled = ZelkW5Scale::Root("W5Deneme", &Game->Box());
    EXPECT_EQ(scaled->Size(), (Vec2{1920, 1080}));
    Resize(3840, 2160);
    EXPECT_EQ(scaled->MyNode().Scale().X, 2);
    // The scale makes up for the larger screen, so whatever is laid out inside can go on counting
    // in 1920 by 1080.
    EXPECT_EQ(scaled->Size(), (Vec2{1920, 1080}));
}

TEST_F(Scale, PanelsThatAreTooLargeShrinkUntilTheyFit)
{
    const Ref<Box> scaled = ZelkW5Scale::Root("W5Deneme", &Game->Box());
    // The panel lies inside a group that fills the root, so the cap has to look further down than
    // the root's own children.
    const Ref<Box> panel = ZelkW5Ui::R("Panel", ZelkW5Ui::Stretch("Grup", scaled), {0.5f, 0.5f}, {}, {1000, 2000});
    ZelkW5Ui::Img(panel, Color());
    const Ref<Box> own = ZelkW5Ui::R("Own", scaled, {0.5f, 0.5f}, {}, {100, 100});
    const Ref<Box> exempt = ZelkW5Ui::R("Exempt", scaled, {0.5f, 0.5f}, {}, {1000, 2000});
    exempt->Add<ZelkW5ScaleCapExempt>();
    own->SetScale(0.3f);
    Frames(2);
    // The panel may take up 0.95 of the height: 1080 * 0.95 = 1026, and 1026 / 2000 = 0.513.
    EXPECT_NEAR(panel->MyNode().Scale().X, 0.513f, 1e-4f);
    EXPECT_NEAR(ZelkW5ScaleCap::CapOf(panel), 0.513f, 1e-4f);
    EXPECT_EQ(own->MyNode().Scale().X, 0.3f);
    EXPECT_EQ(exempt->MyNode().Scale().X, 1);
    panel->SetSize({1000, 1000});
    Frames(20);    // sizes are looked at every quarter of a second
    EXPECT_EQ(panel->MyNode().Scale().X, 1);
    panel->SetActive(false);
    // The size changes while the panel is closed. On opening, the cap must hold after a single
    // frame and not wait for the next regular look, or the panel would be seen too large for a
    // moment.
    panel->SetSize({1000, 2000});
    Frames();
    panel->SetActive(true);
    Frames();
    EXPECT_NEAR(panel->MyNode().Scale().X, 0.513f, 1e-4f) << "it opens as small as it stays";
}

TEST_F(Scale, PanelsThatAreTooLargeStillGrowAsTheyOpen)
{
    // The override is shared state, so it is reset at the end of the test.
    ZelkW5UiFx::WindowAnimOverride = true;
    const Ref<Box> panel = ZelkW5Ui::R("Panel", ZelkW5Scale::Root("W5Deneme", &Game->Box()), {0.5f, 0.5f}, {}, {1000, 2000});
    panel->SetActive(false);
    Frames(15);
    const Ref<ZelkW5FxWindow> effect = panel->Get<ZelkW5FxWindow>();
    effect->Open();
    Frames();
    // The opening animation ends at the cap of 0.513 and not at 1: after the first frame the scale
    // is still below it, and 30 frames later it has arrived there.
    EXPECT_LT(panel->MyNode().Scale().X, 0.5f);
    Frames(30);
    EXPECT_NEAR(panel->MyNode().Scale().X, 0.513f, 1e-4f);
    ZelkW5UiFx::WindowAnimOverride.reset();
}

struct Phone : KitStage {
    Ref<Box> Button(float x, float side, float y = 500)
    {
        const Ref<Box> box = ZelkW5Ui::BL("Button", &Game->Box(), x, y, side, side);
        ZelkW5Ui::Img(box, Color())->PointerTarget = true;
        box->Add<Engine::Ui::Selectable>();
        return box;
    }
    // The insets are in the order left, bottom, right, top, and negative values reach outwards
    // beyond the picture.
    Engine::Ui::Insets PadsOf(const Ref<Box>& box) { return box->Find<Image>()->HitInsets(); }

    Phone() { BePhone(); }
    // The simulated safe area is not part of the fixture and would otherwise carry over into later
    // tests.
    ~Phone() override { ZelkW5Mobil::SimulateSafeArea({}); }
};

TEST_F(Phone, ControlsReachHalfWayToTheirNeighbours)
{
    // A control of 40 grows by 24 on each side to 88, and the one of 90 needs nothing, so three
    // are padded. Left ends at 140 and right begins at 150, so each gets half of the 10 between
    // them.
    const Ref<Box> alone = Button(1000, 40), left = Button(100, 40), right = Button(150, 40), large = Button(500, 90);
    EXPECT_EQ(ZelkW5Mobil::Pad(&Game->Box()), 3);
    EXPECT_EQ(PadsOf(alone), (Engine::Ui::Insets{-24, -24, -24, -24}));
    EXPECT_EQ(PadsOf(left), (Engine::Ui::Insets{-24, -24, -5, -24}));
    EXPECT_EQ(PadsOf(right), (Engine::Ui::Insets{-5, -24, -24, -24}));
    EXPECT_EQ(PadsOf(large), Engine::Ui::Insets());
    // A control that cannot be used loses the padding it had as soon as Pad runs again.
    alone->Find<Engine::Ui::Selectable>()->SetInteractable(false);
    ZelkW5Mobil::Pad(&Game->Box());
    EXPECT_EQ(PadsOf(alone), Engine::Ui::Insets());
}

TEST_F(Phone, WhatAListCutsOffIsInNobodysWay)
{
    const Ref<Box> below = Button(100, 40, 500), list = ZelkW5Ui::BL("List", &Game->Box(), 100, 550, 40, 300);
    list->Add<Engine::Ui::RectMask>();
    // The row lies at 550 - 45 = 505, right over the button, but outside the list's mask, so it
    // must not count. Moved to 0 it starts at 550, 10 above the button's upper edge, and both
    // share that gap.
    const Ref<Box> row = ZelkW5Ui::BL("Row", list, 0, -45, 40, 40);    // scrolled out, next to the button
    ZelkW5Ui::Img(row, Color())->PointerTarget = true;
    row->Add<Engine::Ui::Selectable>();
    ZelkW5Mobil::Pad(&Game->Box());
    EXPECT_EQ(PadsOf(below), (Engine::Ui::Insets{-24, -24, -24, -24}));
    row->SetPosition({0, 0});
    ZelkW5Mobil::Pad(&Game->Box());
    EXPECT_EQ(PadsOf(below), (Engine::Ui::Insets{-24, -24, -24, -5}));
}

TEST_F(Phone, RoundControlsOnAnArcDontCoverEachOther)
{
    // Lower and upper overlap by 10 in both directions, so the sides that face each other get
    // nothing. Inner lies wholly within the control of 90 made on the next line and still gets its
    // full padding.
    const Ref<Box> lower = Button(100, 40), upper = Button(130, 40, 530), inner = Button(525, 40, 525);
    Button(500, 90);
    ZelkW5Mobil::Pad(&Game->Box());
    EXPECT_EQ(PadsOf(lower), (Engine::Ui::Insets{-24, -24, 0, 0}));
    EXPECT_EQ(PadsOf(upper), (Engine::Ui::Insets{0, 0, -24, -24}));
    EXPECT_EQ(PadsOf(inner), (Engine::Ui::Insets{-24, -24, -24, -24})) << "what lies around it is no neighbour";
}

TEST_F(Phone, WindowsStayClearOfNotches)
{
    // The left 192 pixels are taken away, so in the root's coordinates the safe part begins at
    // -960 + 192 = -768.
    ZelkW5Mobil::SimulateSafeArea(Rect{192, 0, 1728, 1080});
    const Rect root{-960, -540, 1920, 1080}, safe = ZelkW5Mobil::SafeRect(root);
    EXPECT_NEAR(safe.X, -768, 0.01f);
    const Ref<Box> window = ZelkW5Ui::R("Window", &Game->Box(), {0.5f, 0.5f}, {-900, 0}, {200, 100});
    // The window reaches from -1000 to -800. Its left edge moves to -768, which puts its middle at
    // -668.
    ZelkW5Mobil::KeepInside(window, root, safe);
    EXPECT_NEAR(window->Position().X, -668, 0.01f);
    // 3000 is more than the 1728 that are free, so no position fits, and the middle of the safe
    // part, -768 + 864 = 96, is used.
    window->SetSize({3000, 100});
    ZelkW5Mobil::KeepInside(window, root, safe);
    EXPECT_NEAR(window->Position().X, safe.Center().X, 0.01f) << "too wide: in the middle";
}

}
