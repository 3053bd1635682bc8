/*
 * Plays the whole game with simulated input and checks that a press belongs either to the
 * interface or to the world. One test scans the screen point by point and compares the interface's
 * answer with the world's, one replays timed mouse acts at two frame rates, and one swipes,
 * pinches and taps on the maps. Each first puts the input in, then lets frames pass, and only then
 * reads the outcome: open windows, the client's count of move orders, the camera's distance or the
 * map's last goal.
 */
#include "Engine/Core/Input.h"
#include "Engine/Core/Screen.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Graphic.h"
#include "Engine/Ui/Group.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Hands.h"
#include "Stage/PhoneScreen.h"
#include "UI/Map/ZelkWorldMapUi.h"
#include "UI/Whole/WholeGame.h"
#include "UI/ZelkGameUi.h"

#include <gtest/gtest.h>

#include <set>

using namespace Zelk;
using Engine::Vec2;

namespace {

/// Whether a player can tell that something is there.
bool IsVisible(const Engine::Ui::Graphic& graphic)
{
    // A group at zero alpha hides all that lies below it, so every ancestor is asked and not just
    // the graphic's own node.
    for (Engine::Ref<Engine::Node> node = &graphic.MyNode(); node; node = node->Parent())
        if (const auto group = node->Find<Engine::Ui::Group>(); group && group->Alpha() == 0)
            return false;
    return graphic.Color().A > 0;
}

/// Goes over the whole screen and asks, as a press would: who takes the pointer here, and does the world take it too? Returns what
/// lies where both do, or neither.
std::set<std::string> Astray(PlayedGame& game, int step)
{
    std::set<std::string> astray;
    const auto events = Engine::Ui::EventSystem::Current();
    // Points lie in the middle of their cells: a step of 24 starts at 12 and goes on to 36.
    for (int y = step / 2; y < Engine::Screen::Height(); y += step)
        for (int x = step / 2; x < Engine::Screen::Width(); x += step) {
            const Vec2 at{float(x), float(y)};
            const Engine::Ui::Hit hit = events->TopHit(at);
            const bool isHandled = Engine::Ui::TakesPointer(hit.Node), isWorld = !game.Ui->IsOverUi(at);
            const auto isSeen = [&] {    // a window's ground takes no press, but nobody means the world behind it
                return std::ranges::any_of(events->HitsAt(at), [](const auto& each) { return IsVisible(*each.Graphic); });
            };
            // Equal answers are the fault. Both true means that one press acts twice. Both false
            // is let pass where something visible lies at the point, and reported where nothing
            // does, since there the world is kept from the press for no reason a player can see.
            if (isHandled == isWorld && (isHandled || !isSeen()))
                astray.insert((isHandled ? "both take " : "nobody takes ") + (hit ? PhoneScreen::PathOf(*hit.Node) : "nothing")
                              + Base::Format(" at {0}, {1}", x, y));
        }
    return astray;
}

}

TEST(Clicks, BelongToAHandlerOrToTheWorld)
{
    for (const bool phone : {false, true}) {
        SCOPED_TRACE(phone ? "phone" : "desktop");
        PlayedGame game({.Phone = phone, .Screen = phone ? Vec2{1600, 720} : Vec2{1280, 720}});
        game.Wait(2);
        EXPECT_EQ(Astray(game, 5), std::set<std::string>());
        std::set<std::string> all;
        // On 1280 by 720 a step of 24 asks at 53 times 30 points, 1,590 in all, where the step of
        // 5 above asks at 36,864. The set keeps one copy of a finding that comes up again.
        WholeGame::ForAllThatOpens(game, [&](const auto&) { all.merge(Astray(game, 24)); });
        EXPECT_EQ(all, std::set<std::string>());
    }
}

namespace {

/// What a hand does, with its time. How much of it falls into one frame is the machine's matter.
struct TimedAct {
    // Seconds from the start of PlayOnTime, not from the act before.
    double At;
    std::function<void(float secondsAgo)> Put;
};
TimedAct MoveMouse(double at, Vec2 to)
{
    return {at, [=](float) { Engine::Input::PutMouse(to); }};
}
TimedAct PutMouseButton(double at, bool down)
{
    // The age keeps acts of one frame apart: in a frame that ends at 0.25, a press due at 0.02 is
    // 0.23 old and its release due at 0.08 is 0.17 old.
    return {at, [=](float ago) { Engine::Input::PutButton(0, down, ago); }};
}
TimedAct TurnWheel(double at, float notches)
{
    return {at, [=](float) { Engine::Input::PutWheel(notches); }};
}

// Needs at least one act, and the acts in order of time: only the next one is looked at, and the
// last one sets the end.
void PlayOnTime(PlayedGame& game, const std::vector<TimedAct>& acts)
{
    constexpr double untilAllHasShown = 2.5;
    size_t next = 0;
    // Begins one frame in, so that an act at 0 is already due. With frames of a quarter second,
    // acts at 0, 0.02, 0.08 and 0.2 go into the first frame, one at 0.26 waits for the third.
    for (double now = game.FrameSeconds; now < acts.back().At + untilAllHasShown; now += game.FrameSeconds) {
        for (; next < acts.size() && acts[next].At < now; next++)
            acts[next].Put(float(now - acts[next].At));
        game.Frame();
    }
}

}

TEST(Clicks, CountTheSameOnSlowMachines)
{
    for (const float frame : {1 / 60.0f, 1 / 4.0f}) {
        SCOPED_TRACE(frame);
        PlayedGame game;
        game.Wait(2);
        game.FrameSeconds = frame;
        const auto middle = [&](std::string_view path) { return game.Ui->ScreenCenter(&game.See(path)); };
        const Vec2 ground{700, 420}, button = middle("Menu_BN_FUNC_2");
        ASSERT_FALSE(game.Ui->IsOverUi(ground));

        // Three clicks, then away to the ground. On the slow machine the last click and the move
        // share a frame, so the click must count where the pointer was at the time, not where it
        // ended up.
        PlayOnTime(game, {MoveMouse(0, button), PutMouseButton(0.02, true), PutMouseButton(0.08, false),
                          PutMouseButton(0.2, true), PutMouseButton(0.26, false), PutMouseButton(0.5, true),
                          PutMouseButton(0.55, false), MoveMouse(0.57, ground)});
        EXPECT_TRUE(game.Find("W5Canta")) << "opened, closed and opened";
        EXPECT_EQ(game.Client->MoveOrders, 0);

        const Vec2 bag = middle("W5Canta");
        const float distance = game.Client->camRig->distance;
        // All three acts fall into one slow frame. The wheel must go to what lay under the pointer
        // when it turned, here the bag, though the pointer ends on the ground; the next line tries
        // it the other way round.
        PlayOnTime(game, {MoveMouse(0, bag), TurnWheel(0.05, 1), MoveMouse(0.07, ground)});
        EXPECT_EQ(game.Client->camRig->distance, distance) << "the wheel was turned over the bag";
        PlayOnTime(game, {MoveMouse(0, ground), TurnWheel(0.05, 1), MoveMouse(0.07, bag)});
        EXPECT_LT(game.Client->camRig->distance, distance);

        PlayOnTime(game, {MoveMouse(0, ground), PutMouseButton(0.02, true), PutMouseButton(0.07, false), MoveMouse(0.08, bag)});
        EXPECT_EQ(game.Client->MoveOrders, 1) << "a click on the ground";
    }
}

TEST(Clicks, SwipesAndPinchesOnTheMapLeadNowhere)
{
    PlayedGame game({.Phone = true});
    game.Press(Engine::Key::M);
    game.Wait(1);
    const UI::ZelkWorldMapUi& map = *game.Ui->WorldMap;
    const Vec2 middle = game.Ui->ScreenCenter(map.MapRect);
    game.Play(SelfTests::Hands::Swipe(middle, middle + Vec2{90, 0}));
    game.Wait(0.5f);
    // Each finger moves by only 5, from 40 to 45 off the middle, so that either one alone could
    // pass for a tap.
    for (const auto& [phase, apart] : {std::pair{Engine::TouchPhase::Began, 40.0f}, {Engine::TouchPhase::Ended, 45.0f}}) {
        for (const int finger : {0, 1})
            Engine::Input::PutTouch(finger, phase, middle + Vec2{finger == 0 ? -apart : apart, 0});
        game.Wait(0.2f);
    }
    EXPECT_EQ(map.LastGo, "");
    // Shows that the map does answer a tap; without this the empty goal above would prove nothing.
    game.Play(SelfTests::Hands::Tap(middle));
    game.Wait(0.2f);
    EXPECT_NE(map.LastGo, "");

    game.Press(Engine::Key::M);
    game.Wait(1);
    const Vec2 radar = game.Ui->ScreenCenter(&game.See("TakimHedefTik"));
    // The tap on the map may have given an order already, so the swipe is measured against the
    // count at this point and not against zero.
    const int32_t orders = game.Client->MoveOrders;
    game.Play(SelfTests::Hands::Swipe(radar - Vec2{20, 30}, radar + Vec2{20, 30}));
    game.Wait(0.2f);
    EXPECT_EQ(game.Client->MoveOrders, orders) << "the small one, too";
}
