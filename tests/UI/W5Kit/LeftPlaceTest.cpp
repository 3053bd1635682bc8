/*
 * Checks that a window at the left edge is pushed up, and shrunk if need be, until it stands 4
 * units above the chat box and below the frame at the top. HudPlaces::Instance is shared state,
 * which the fixture fills with two plain boxes before AvoidChat is called; the tests then measure
 * the window's lower edge.
 */
#include "Stage.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/W5Kit/ZelkW5LeftPlace.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

class TwoPieces : public HudPlaces {
public:
    void FitNow() override {}
    void Have(const Ref<Box>& chat, const Ref<Box>& frame)
    {
        _chat = chat;
        _frame = frame;
    }
};

struct LeftPlace : KitStage {
    Ref<Box> Chat = ZelkW5Ui::BL("Sohbet", &Game->Box(), 0, 40, 464, 260);
    Ref<Box> Frame = ZelkW5Ui::TL("Oyuncu", &Game->Box(), 0, 0, 430, 80);

    LeftPlace()
    {
        const Ref<TwoPieces> hud = Node::Create("Hud")->AddDisabled<TwoPieces>();
        hud->Have(Chat, Frame);
        HudPlaces::Instance = hud;
    }
    Ref<Box> Window(float height) { return ZelkW5Ui::R("Pencere", &Game->Box(), {0, 0.5f}, {}, {400, height}); }
    static float Bottom(const Ref<Box>& w) { return ZelkW5LeftPlace::ScreenRect(w).Y; }
};

TEST_F(LeftPlace, WindowsClearTheChatBox)
{
    const Ref<Box> small = Window(400);
    // The chat box ends at 40 + 260 = 300, so the lower edge moves to 304, and the window still
    // fits at full size.
    const auto above = ZelkW5LeftPlace::AvoidChat(small, {220, -100}, 14);    // would reach down to 240
    EXPECT_TRUE(above.PushedUp);
    EXPECT_EQ(above.FitScale, 1);
    EXPECT_NEAR(Bottom(small), 304, 0.1f);

    const Ref<Box> large = Window(700);
    // From 304 up to the frame's lower edge at 1000 there are 696 units for a height of 700, and
    // 696 / 700 = 0.994.
    const auto shrunk = ZelkW5LeftPlace::AvoidChat(large, {220, 10}, 14);    // 200 to 900, and the limit is 1000
    EXPECT_NEAR(shrunk.FitScale, 0.994f, 0.001f);
    EXPECT_FALSE(shrunk.PushLimited);
    EXPECT_NEAR(Bottom(large), 304, 0.1f);

    const Ref<Box> aside = Window(700);
    aside->SetAnchor({1, 0.5f});
    EXPECT_FALSE(ZelkW5LeftPlace::AvoidChat(aside, {-220, 0}, 14).HomeOverlap);

    BePhone();
    EXPECT_EQ(ZelkW5LeftPlace::AvoidChat(large, {220, 10}, 14).FitScale, 1) << "a phone's windows lie over the chat";
}

TEST_F(LeftPlace, WindowsFollowTheChatBoxUntilTheyAreMoved)
{
    const Ref<Box> window = Window(400);
    ZelkW5LeftPlace::AvoidChat(window, {220, -100}, 14);
    Frames(20);
    Chat->SetHeight(360);
    Frames(20);
    EXPECT_NEAR(Bottom(window), 404, 0.1f);
    // A move from outside ends the hold, so the lower chat box no longer pulls the window down to
    // 304.
    window->SetPosition(window->Position() + Vec2{30, 0});
    Chat->SetHeight(260);
    Frames(20);
    EXPECT_NEAR(Bottom(window), 404, 0.1f);
    EXPECT_FALSE(ZelkW5LeftPlace::Holds(window));
}

}
