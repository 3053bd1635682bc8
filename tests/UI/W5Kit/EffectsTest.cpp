/*
 * Exercises the animated effects of bars, flashes, button glow, low-value pulses and windows,
 * checking states midway as well as the rest state they must come back to. The fixture turns
 * effects and window animations on through static overrides, and its destructor resets them
 * because they would otherwise reach into later tests. Bars, glows and pulses are stepped with
 * Frames, while the window tests mostly call Advance on the effect itself to stop at an exact
 * moment.
 */
#include "Engine/Render/Material.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RawImage.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/Text/Label.h"
#include "Stage.h"
#include "UI/W5Fx/ZelkW5Fx.h"
#include "UI/W5Fx/ZelkW5FxBar.h"
#include "UI/W5Fx/ZelkW5FxFlash.h"
#include "UI/W5Fx/ZelkW5FxHover.h"
#include "UI/W5Fx/ZelkW5FxWindow.h"
#include "UI/W5Kit/ZelkW5Bar.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

struct Effects : KitStage {
    Ref<Box> Root = ZelkW5Ui::Stretch("Root", &Game->Box());

    Effects()
    {
        ZelkW5UiFx::ForceEnabled(true);
        ZelkW5UiFx::WindowAnimOverride = true;
    }
    ~Effects() override
    {
        ZelkW5UiFx::ForceEnabled({});
        ZelkW5UiFx::WindowAnimOverride.reset();
    }
};

TEST_F(Effects, WhatABarLosesDrainsAway)
{
    const auto bar = ZelkW5Bar::Create(ZelkW5Ui::TL("Bar", Root, 0, 0, 200, 10), nullptr, Look->hp)->Fx(ZelkW5UiFx::BarKind::Hp);
    bar->Set(1, true);
    // The trail stays at the old value 1 while the bar is set to 0.6. It is white after 0.17 s,
    // has the alpha of GhostRed after 0.34 s and is still longer than 0.6 by then.
    bar->Set(0.6f);
    EXPECT_EQ(bar->fx->GhostValue(), 1);
    Frames(1, 0.17f);
    EXPECT_EQ(bar->fx->GhostColor, ZelkW5FxBar::GhostWhite);
    Frames(1, 0.17f);
    EXPECT_NEAR(bar->fx->GhostColor.A, ZelkW5FxBar::GhostRed.A, 0.001f);
    const float left = bar->fx->GhostValue();
    EXPECT_GT(left, 0.6f);
    // A second loss must not restart the trail: it goes on from where it had drained to, and 0.8 s
    // later it is gone.
    bar->Set(0.4f);
    EXPECT_EQ(bar->fx->GhostValue(), left) << "the next blow lengthens the trail";
    Frames(8, 0.1f);
    EXPECT_FALSE(bar->fx->GhostRect());
    // A rise from 0.4 to 0.8 shows as a heal glow, which is at its peak 0.2 s later.
    bar->Set(0.8f);
    Frames(1, 0.2f);
    EXPECT_NEAR(bar->fx->HealAmount, ZelkW5FxBar::HealPeak, 0.001f);
    // With true as the second argument the value is set without animation, so even the fall from
    // 0.8 to 0.1 leaves no trail.
    bar->Set(0.1f, true);
    EXPECT_FALSE(bar->fx->GhostRect());
}

TEST_F(Effects, ExperienceTellsOfAFullBarAndOfANewLevel)
{
    const auto bar = ZelkW5Bar::Create(ZelkW5Ui::TL("Bar", Root, 0, 0, 200, 10), nullptr, Look->xp)->Fx(ZelkW5UiFx::BarKind::Xp);
    // Played is a running total shared by the whole program, so the difference is what counts.
    const int before = ZelkW5FxFlash::Played;
    // 0.9995 and 1.0 together give one flash for the full bar, the fall to 0.1 gives one for the
    // new level, and the ordinary step to 0.2 gives none: 2 in total.
    for (const float value : {0.5f, 0.9995f, 1.0f, 0.1f, 0.2f})
        bar->Set(value);
    EXPECT_EQ(ZelkW5FxFlash::Played - before, 2);
    EXPECT_EQ(ZelkW5FxFlash::Live(), 2);
    Frames(3, 0.3f);
    EXPECT_EQ(ZelkW5FxFlash::Live(), 0);
}

TEST_F(Effects, LeaveAloneWhatIsCutByAMask)
{
    const Ref<Box> masked = ZelkW5Ui::TL("Mask", Root, 0, 0, 200, 10);
    // A bar below a RectMask turns Plain: it gets no trail and its fill takes the new amount at
    // once.
    masked->Add<Engine::Ui::RectMask>();
    const auto bar = ZelkW5Bar::Create(ZelkW5Ui::Stretch("Bar", masked), nullptr, Look->hp)->Fx(ZelkW5UiFx::BarKind::Hp);
    bar->Set(1);
    bar->Set(0.5f);
    EXPECT_TRUE(bar->fx->Plain);
    EXPECT_FALSE(bar->fx->GhostRect());
    EXPECT_EQ(bar->fill->Fill().Amount, 0.5f);
}

TEST_F(Effects, OnlyUsableButtonsGlow)
{
    const auto button = ZelkW5Button::Create(Root, "Button", "Tamam", ZelkW5Button::Kind::Primary);
    const auto glow = button->MyNode().Find<ZelkW5FxHover>();
    glow->SetHover(true);
    Frames(3, 0.1f);
    EXPECT_NEAR(glow->Amount(), ZelkW5FxHover::HoverAmount, 0.001f);
    // The hover is still set, yet the glow has to fade to 0 once the button can't be used.
    button->button->SetInteractable(false);
    Frames(5, 0.1f);
    EXPECT_EQ(glow->Amount(), 0);
}

TEST_F(Effects, LowValuesPulse)
{
    const Ref<Image> image = ZelkW5Ui::Img(ZelkW5Ui::TL("Ring", Root, 0, 0, 20, 20), Color());
    float value = 0.2f;
    const auto pulse = ZelkW5UiFx::Pulse(image, [&] { return value; });
    // The pulse reads value through its callback, so changing the variable is enough. 0.2 and 0.1
    // pulse, 0.25 is no longer low, and 0 is quiet because an empty bar has nothing left to warn
    // about.
    for (const auto& [shown, pulses] :
         std::vector<std::pair<float, bool>>{{0.2f, true}, {0, false}, {0.1f, true}, {0.25f, false}}) {
        value = shown;
        Frames(5, 0.1f);
        EXPECT_EQ(pulse->Pulsing(), pulses) << shown;
    }
    ZelkW5UiFx::ForceEnabled(false);
    EXPECT_FALSE(pulse->Pulsing());
}

// ---- windows

struct SoftWindow : Effects {
    // Window has to stand before Effect and All, which are taken from it while the members are
    // initialised in order.
    Ref<Box> Window = ZelkW5Ui::R("Window", Root, {0.5f, 0.5f}, {}, {300, 200});
    Ref<ZelkW5FxWindow> Effect = Window->Get<ZelkW5FxWindow>();
    Ref<Group> All = Window->Get<Group>();

    SoftWindow() { Window->SetActive(false); }
    float Scale() const { return Window->MyNode().Scale().X; }
};

TEST_F(SoftWindow, FadesAndGrows)
{
    Effect->Open();
    EXPECT_EQ(All->Alpha(), 0);
    // A step of no length applies the first pose, where the scale is 0.94. By 0.17 s the window is
    // opaque with its glint still running, and by 0.37 s the effect is done and Running is back at
    // 0.
    Effect->Advance(0);
    EXPECT_NEAR(Scale(), 0.94f, 0.0001f);
    Effect->Advance(0.17f);
    EXPECT_EQ(All->Alpha(), 1);
    EXPECT_TRUE(Effect->Glint()->Active());
    Effect->Advance(0.2f);
    EXPECT_FALSE(Effect->Busy());
    EXPECT_EQ(Scale(), 1);
    EXPECT_EQ(ZelkW5FxWindow::Running, 0);
}

TEST_F(SoftWindow, TellsOnceItIsClosedUnlessItOpensAgain)
{
    int told = 0;
    Effect->Open();
    Effect->Advance(1);
    Effect->Close([&] { told++; });
    EXPECT_FALSE(All->BlocksPointer());
    // 0.075 s into closing, alpha is near 0.5. Opening again carries on from there instead of
    // jumping to 0, and the callback of the interrupted close is dropped, so told stays 0.
    Effect->Advance(0.075f);
    Effect->Open();
    EXPECT_NEAR(All->Alpha(), 0.5f, 0.001f);
    Effect->Advance(1);
    EXPECT_EQ(told, 0);
    Effect->Close([&] { told++; });
    Effect->Advance(0.2f);
    EXPECT_EQ(told, 1);
    // A closed window is inactive but has its full scale and alpha back, so it is whole when
    // something shows it without the effect.
    EXPECT_FALSE(Window->MyNode().ActiveSelf());
    EXPECT_EQ(Scale(), 1);
    EXPECT_EQ(All->Alpha(), 1);
}

TEST_F(SoftWindow, SwitchingAnimationsOffEndsThemAtOnce)
{
    int told = 0;
    Effect->Open();
    Effect->Close([&] { told++; });
    ZelkW5UiFx::WindowAnimOverride = false;
    // The event ends the close that is under way: its callback runs inside Raise, without any
    // Advance. From then on Open and Close take effect at once.
    ZelkW5UiFx::WindowAnimChanged.Raise();
    EXPECT_EQ(told, 1);
    Effect->Open();
    EXPECT_EQ(All->Alpha(), 1);
    Effect->Close([&] { told++; });
    EXPECT_EQ(told, 2);
}

TEST_F(SoftWindow, NothingStaysDissolved)
{
    const Ref<Image> picture = ZelkW5Ui::Img(ZelkW5Ui::Stretch("Picture", Window), ZelkW5Ui::White());
    const Ref<Label> text = ZelkW5Ui::Text(ZelkW5Ui::Stretch("Text", Window), "Metin", 14, {});
    // Dissolving swaps the picture's material and hides the text. Both must be restored whether
    // the effect runs to its end or the window is switched off in the middle.
    for (const bool interrupted : {false, true}) {
        Window->SetActive(false);
        Effect->Open(true);
        Effect->Advance(0.1f);
        EXPECT_FALSE(picture->HasDefaultMaterial());
        EXPECT_EQ(text->RenderAlpha(), 0);
        if (interrupted)
            Window->SetActive(false);
        else
            Effect->Advance(1);
        EXPECT_TRUE(picture->HasDefaultMaterial());
        EXPECT_EQ(text->RenderAlpha(), 1);
    }
    Window->SetActive(true);
    Effect->Run(ZelkW5Fx::DissolveIn(Window, 0.2f));
    Frames(1, 0.1f);
    EXPECT_EQ(picture->Material()->Float("_Progress"), 1);
    Frames(8, 0.1f);
    EXPECT_TRUE(picture->HasDefaultMaterial());
    EXPECT_EQ(text->RenderAlpha(), 1);
}

}
