/*
 * Checks which piece lies on top, and so gets the press, where windows, questions, buttons of the
 * HUD and a phone's menu overlap. Most tests open two pieces, lay one over the other with LayOver
 * and ask through Reaches or IsOnTop which of them a press would find. The order comes from
 * opening and pressing, while LayOver only changes the place. Frames have to pass between a change
 * and its check, so the tests wait after opening and pressing.
 */
#include "Engine/Core/Input.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Graphic.h"
#include "Features/Contest/ZelkArena.h"
#include "Features/Running.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "Features/Social/ZelkFriends.h"
#include "Features/Social/ZelkTeam.h"
#include "Features/Trade/ZelkTrade.h"
#include "Features/ZelkSystemSet.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "SelfTests/Hands.h"
#include "UI/Activity/ZelkW5ActivityUi.h"
#include "UI/Activity/ZelkW5AutoKillUi.h"
#include "UI/Character/ZelkW5AchievementUi.h"
#include "UI/Chat/ZelkW5PrivateChat.h"
#include "UI/Contest/ZelkContestUi.h"
#include "UI/Contest/ZelkW5SiegeUi.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Map/ZelkW5MapWin.h"
#include "UI/Quests/QuestGame.h"
#include "UI/Season/ZelkW5TalvorPlatUi.h"
#include "UI/Settings/ZelkW5SettingsUi.h"
#include "UI/Social/ZelkMailUi.h"
#include "UI/Social/ZelkW5FriendUi.h"
#include "UI/Social/ZelkW5MailUi.h"
#include "UI/Social/ZelkW5PlayerMenuUi.h"
#include "UI/Social/ZelkW5TeamUi.h"
#include "UI/Trade/ZelkTradeUi.h"
#include "UI/Trade/ZelkW5DepotUi.h"
#include "UI/Trade/ZelkW5VipPetUi.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/Whole/WholeGame.h"

#include <gtest/gtest.h>

using namespace Zelk;
using Engine::Ui::Box;
using WholeGame::IsOnTop;

namespace {

// Corners 0 and 2 lie opposite each other, so half their sum is the middle: (0, 0) and (200, 100)
// give (100, 50).
Engine::Vec3 MiddleOf(const Box& box) { return (box.WorldCorners()[0] + box.WorldCorners()[2]) * 0.5f; }

/// Moves a window so that its middle is on the piece's.
void LayOver(Box& window, const Box& piece)
{
    const Engine::Node& parent = *window.MyNode().Parent();
    // Both middles are brought into the parent's space first, because Position is measured there;
    // on a scaled canvas a distance in world units would be wrong. Middles at (300, 200) and (100,
    // 50) in that space move the window by (200, 150).
    const Engine::Vec3 way = parent.ToLocal(MiddleOf(piece)) - parent.ToLocal(MiddleOf(window));
    window.SetPosition(window.Position() + Engine::Vec2{way.X, way.Y});
}

/// Whether a click there would reach the window.
bool Reaches(Engine::Vec2 screen, const Box& window)
{
    const auto hit = Engine::Ui::EventSystem::Current()->TopHit(screen);
    // The hit is usually a piece inside the window, such as a button or a text, so its ancestors
    // are asked. Where nothing is hit, the answer is no.
    return hit.Node && hit.Node->IsBelow(window.MyNode());
}

// For some windows Open and Close are the same toggle, so the calls have to come in pairs: a
// second Open would close the window. Window is a function and is asked after opening, as the box
// may not be there before.
struct Opened {
    const char* Name;
    std::function<void()> Open, Close;
    std::function<Engine::Ref<Box>()> Window;
};

std::vector<Opened> WindowsOf(PlayedGame& game)
{
    using Window = std::function<Engine::Ref<Box>()>;
    const auto shown = [](const char* name, const auto& feature, Window window) {
        return Opened{name, [=] { feature->Show(true); }, [=] { feature->Show(false); }, std::move(window)};
    };
    const auto toggled = [](const char* name, const std::function<void()>& toggle, Window window) {
        return Opened{name, toggle, toggle, std::move(window)};
    };
    // Found by the name of its node, and null as long as there is no such node.
    const auto bag = [] {
        const auto node = UI::ZelkW5Windows::Instance->Scaled->MyNode().FindChild("W5Canta");
        return Engine::Ref<Box>(node ? Box::Of(*node) : nullptr);
    };
    // The bag has to stay last: the test about questions over an open window takes it with back().
    return {shown("friends", UI::ZelkW5FriendUi::Instance, [] { return UI::ZelkW5FriendUi::Instance->WindowRect(); }),
            shown("activities", UI::ZelkW5ActivityUi::Instance, [] { return UI::ZelkW5ActivityUi::Instance->WindowRect; }),
            shown("settings", UI::ZelkW5SettingsUi::Instance, [] { return UI::ZelkW5SettingsUi::Instance->WindowRect(); }),
            shown("depot", UI::ZelkW5DepotUi::Instance, [] { return UI::ZelkW5DepotUi::Instance->WindowRect; }),
            toggled(
                "achievements", [] { UI::ZelkW5AchievementUi::Instance->Toggle(); },
                [] { return UI::ZelkW5AchievementUi::Instance->WindowRect(); }),
            toggled(
                "hunt", [] { UI::ZelkW5AutoKillUi::Instance->Toggle(); }, [] { return UI::ZelkW5AutoKillUi::Instance->Rect(); }),
            toggled("bag", [ui = game.Ui] { ui->Items->ToggleBag(); }, bag)};
}

}

TEST(WhatLiesOnTop, TheWindowThatOpenedOrWasPressedLast)
{
    PlayedGame game;
    game.Wait(1);
    const std::vector<Opened> windows = WindowsOf(game);
    int32_t pressed = 0;
    // Goes through ordered pairs, 7 × 6 = 42 of them, so that each window is tried both above and
    // below each other one.
    for (const Opened& first : windows)
        for (const Opened& second : windows) {
            if (&first == &second)
                continue;
            SCOPED_TRACE(std::string(second.Name) + " over " + first.Name);
            first.Open();
            game.Wait(0.5f);
            second.Open();
            game.Wait(0.5f);
            const auto lower = first.Window(), upper = second.Window();
            ASSERT_TRUE(lower && upper && lower->MyNode().Active() && upper->MyNode().Active());
            // Middle on middle, so that the centre of the upper window is a point that both would
            // claim.
            LayOver(*upper, *lower);
            game.Frame();
            const Engine::Rect at = UI::ZelkW5Mobil::ScreenRect(upper, upper->CanvasCamera());
            EXPECT_TRUE(Reaches(at.Center(), *upper));

            // Y grows upwards on these rectangles, so the lower window rises by 60.
            lower->SetPosition(lower->Position() + Engine::Vec2{0, 60});    // its header looks out
            game.Frame();
            const Engine::Rect out = UI::ZelkW5Mobil::ScreenRect(lower, lower->CanvasCamera());
            // The first point lies 8 below the top edge of the lower window, the second in the
            // middle of what both cover. If one reaches from 100 to 500 across and the other from
            // 200 to 700, they share 200 to 500, and the point is at 350.
            const Engine::Vec2 header{out.Center().X, out.Top() - 8},
                common{(std::max(at.X, out.X) + std::min(at.Right(), out.Right())) / 2,
                       (std::max(at.Y, out.Y) + std::min(at.Top(), out.Top())) / 2};
            // The windows differ in size, and a tall upper one may still hide the header of the
            // lower. Such a pair is left out of the second half.
            if (Reaches(common, *upper) && Reaches(header, *lower)) {
                game.Click(header);
                EXPECT_TRUE(Reaches(common, *lower)) << "and not after a press on the other";
                pressed++;
            }
            // Both are closed before the next pair, which also keeps the toggled ones in step.
            second.Close();
            first.Close();
            game.Wait(0.5f);
        }
    // Counts the pairs in which the press was really tried, so that the test can't pass by leaving
    // out too many.
    EXPECT_GT(pressed, 5);
}

TEST(WhatLiesOnTop, TheBoxOfACityThoughItsMapIsPressed)
{
    PlayedGame game;
    game.Ui->Contest->OpenPowerMap();
    game.Wait(1);
    const auto siege = UI::ZelkW5SiegeUi::Instance;
    siege->ClickCity(86);
    game.Until("the box", [&] { return siege->InfoOpen(); });
    game.Wait(1);
    const auto map = UI::ZelkW5Windows::Instance->Find<UI::ZelkW5MapWin>()->Rect();
    const Engine::Rect at = UI::ZelkW5Mobil::ScreenRect(map, map->CanvasCamera());
    const Engine::Vec2 header{at.Center().X, at.Top() - 8};
    // Makes sure that the header belongs to the map and isn't covered, or the click would prove
    // nothing.
    ASSERT_TRUE(Reaches(header, *map));
    game.Click(header);
    game.Wait(0.5f);
    // A press raises a window over others, but the box belongs to this map and has to stay above
    // it.
    EXPECT_TRUE(IsOnTop(game, *siege->InfoRect));
}

TEST(WhatLiesOnTop, WhatAnotherAsksThoughAWindowIsOpen)
{
    PlayedGame game({.Level = 20});
    Systems::ZelkSystemSet& bora = game.Join("Bora", 2, 20);
    const Opened bag = WindowsOf(game).back();
    const uint32_t own = game.Modules().Link.SelfCrid;
    std::string why;
    // Question is a reference bound while the table is built, so the three boxes have to exist
    // before anybody asks; until then they are merely inactive.
    const struct {
        const char* What;
        std::function<void()> Ask;
        const Box& Question;
    } cases[] = {
        {"to join his team", [&] { EXPECT_TRUE(Taken(bora.Team->InvitePlayer("Alp"), why)) << why; },
         *UI::ZelkW5TeamUi::Instance->AskRect},
        {"to trade", [&] { EXPECT_TRUE(Taken(bora.Trade->Request(own), why)) << why; }, *game.Ui->Trade->AskRect},
        {"to be his friend",
         [&] { EXPECT_TRUE(Taken(bora.Friends->AddByName("Alp", Protocol::Game::FriendListType::Friend), why)) << why; },
         *UI::ZelkW5FriendUi::Instance->RequestRect()},
    };
    for (const auto& [what, ask, question] : cases) {
        bag.Open();
        game.Wait(0.5f);
        ask();
        game.Until(what, [&] { return question.MyNode().Active(); });
        // The bag is moved to the question and not the other way round. Its place changes but not
        // its rank, so the question, which came later, has to lie above it.
        LayOver(*bag.Window(), question);
        EXPECT_TRUE(IsOnTop(game, question)) << what;
        bag.Close();
        game.Wait(0.5f);
    }
}

TEST(WhatLiesOnTop, ATalkWithAFriendOverTheListUntilThatIsPressed)
{
    PlayedGame game({.Phone = true});
    game.Join("Bora");
    const auto list = UI::ZelkW5FriendUi::Instance;
    const auto talks = UI::ZelkW5PrivateChat::Instance;
    std::string why;
    // An entry as an enemy needs no answer from Bora, whereas a friend is asked first. The talk
    // needs the id that stands in this entry.
    EXPECT_TRUE(Taken(game.Modules().Friends->AddByName("Bora", Protocol::Game::FriendListType::Enemy), why)) << why;
    game.Until("an enemy", [&] { return game.Modules().Friends->FindByName("Bora", Protocol::Game::FriendListType::Enemy); });
    const uint32_t bora = game.Modules().Friends->FindByName("Bora", Protocol::Game::FriendListType::Enemy)->GlobalId;
    list->Show(true);
    game.Wait(0.5f);
    list->Pm(UI::ZelkW5FriendUi::Grp::Enemy, bora);
    game.Wait(0.5f);

    const auto talk = talks->WindowRect(bora), friends = list->WindowRect();
    ASSERT_TRUE(talk);
    talk->SetPosition({60, 60});    // a corner of each looks out
    game.Frame();
    const Engine::Rect above = UI::ZelkW5Mobil::ScreenRect(talk, talk->CanvasCamera()),
                       below = UI::ZelkW5Mobil::ScreenRect(friends, friends->CanvasCamera());
    // The middle of the list is the point that both claim. It is asked three times and has to
    // change hands with each tap: talk, list, talk.
    EXPECT_TRUE(Reaches(below.Center(), *talk));
    // Each tap goes to a strip where the other window doesn't reach: here 4 above the lower edge
    // of the list, further down 4 inside the right edge of the talk.
    game.Play(SelfTests::Hands::Tap(Engine::Vec2{below.Center().X, below.Y + 4}));
    EXPECT_TRUE(Reaches(below.Center(), *friends)) << "once the list was pressed";
    game.Play(SelfTests::Hands::Tap(Engine::Vec2{above.Right() - 4, above.Center().Y}));
    EXPECT_TRUE(Reaches(below.Center(), *talk)) << "once the talk was pressed";
}

TEST(WhatLiesOnTop, AWindowCoversTheButtonsOfTheHud)
{
    const struct {
        bool Phone;
        std::vector<const char*> Pieces;
    } cases[] = {
        {false, {"VipEvcilDugmesi", "OyuncuHedef/Etkilesim"}},
        {true,
         {"VipEvcilDugmesi", "OyuncuHedef/Etkilesim", "MenuDugmesi", "SohbetDugmesi", "Saldiri", "NUIHappyFightingWaitDlg"}}};
    // Each round starts a fresh game, first with the desktop's HUD and then with the phone's,
    // which has more pieces to cover.
    for (const auto& [phone, pieces] : cases) {
        PlayedGame game({.Phone = phone});
        game.Wait(2);
        UI::ZelkW5VipPetUi::Instance->Show();    // which raises its root, with the button
        UI::ZelkW5VipPetUi::Instance->Hide();
        const uint32_t other = game.Join("Bora").Link.SelfCrid;
        // Bora has to be among the players that the client sees before he can be selected.
        game.Until("Bora", [&] { return game.Client->Others.Has(other); });
        UI::ZelkW5PlayerMenuUi::Instance->Select(other);
        game.Click("OyuncuHedef/Etkilesim");    // the menu raises its root, with the frame
        game.Press(Engine::Key::Escape);
        Systems::Running<Contest::ZelkArena>()->WaitBoxOpen = true;
        const auto hunt = UI::ZelkW5AutoKillUi::Instance;
        for (const char* name : pieces) {
            const Box& piece = game.See(name);
            // Without this check, a piece that is hidden for some other reason would pass the one
            // below, which only asks that it isn't on top.
            EXPECT_TRUE(IsOnTop(game, piece)) << name;
            hunt->Toggle();
            game.Wait(1);
            LayOver(*hunt->Rect(), piece);
            EXPECT_FALSE(IsOnTop(game, piece)) << name << " shines through the window";
            hunt->Toggle();
            game.Wait(1);
        }
    }
}

TEST(WhatLiesOnTop, TheButtonsBesideTheWidestNamesThoughThePassIsShownBehindThem)
{
    // Fourteen letters each, nearly all of them the wide W. The last one differs, as the two
    // players need different names.
    const std::string own(14, 'W'), theirs = own.substr(1) + "M";
    PlayedGame game({.Name = own, .Phone = true});
    const uint32_t other = game.Join(theirs).Link.SelfCrid;
    for (const std::string& name : {own, theirs})
        game.Command(".plat ver " + name);
    game.Until("the other", [&] { return game.Client->Others.Has(other); });
    const auto menu = UI::ZelkW5PlayerMenuUi::Instance;
    menu->Select(other);
    const auto passes = UI::ZelkW5TalvorPlatUi::Instance;
    // The taps mean something only once both passes are shown, since it is they that might lie
    // over the buttons.
    game.Until("both passes", [&] { return passes->SelfChipShown() && passes->TargetChipShown(); });

    // Tapped rather than opened by a call: if something else took the tap, the check after it
    // would fail.
    game.Play(SelfTests::Hands::Tap("VipEvcilDugmesi"));
    EXPECT_TRUE(UI::ZelkW5VipPetUi::Instance->Open());
    UI::ZelkW5VipPetUi::Instance->Hide();
    game.Play(SelfTests::Hands::Tap("OyuncuHedef/Etkilesim"));
    EXPECT_TRUE(menu->MenuOpen());
}

TEST(WhatLiesOnTop, TheMenuOfATeamMemberBesideAnOpenWindow)
{
    PlayedGame game({.Phone = true});
    game.Join("Bora");
    game.Command(".fbteam Bora");
    game.Until("the team", [] { return UI::ZelkW5TeamUi::Instance->FramesShown == 2; });
    game.Play(SelfTests::Hands::Hold("Uye1", 1));
    const Box& menu = *UI::ZelkW5TeamUi::Instance->MenuRect;
    // The window opens after the menu and would come out on top by the rule for two windows. The
    // menu has to stay above it all the same.
    UI::ZelkW5FriendUi::Instance->Show(true);
    game.Wait(1);
    LayOver(*UI::ZelkW5FriendUi::Instance->WindowRect(), menu);
    EXPECT_TRUE(IsOnTop(game, menu));
}

TEST(WhatLiesOnTop, TheWindowInUseAfterAPressBesideTheMail)
{
    PlayedGame game({.Level = 30});
    game.Ui->Mail->Toggle();
    game.Wait(1);
    UI::ZelkW5FriendUi::Instance->Show(true);
    game.Wait(1);
    Box& friends = *UI::ZelkW5FriendUi::Instance->WindowRect();
    LayOver(friends, *UI::ZelkW5MailUi::Instance->WindowRect());
    // A point near the left edge, beside the windows. The press must neither close the mail nor
    // bring it in front of the friends.
    game.Click(Engine::Vec2{20, 360});
    game.Wait(0.3f);
    EXPECT_TRUE(UI::ZelkW5MailUi::Instance->Open() && IsOnTop(game, friends));
}

TEST(WhatLiesOnTop, TheOfferOfAShortcutWaitsBehindATalk)
{
    PlayedGame game;
    const auto& guides = QuestGame::Guides(game);
    QuestGame::TalkTo(game, QuestGame::Innkeeper, 240, 112);
    // The offer arrives while the talk is already open. It has to lie beneath the talk, and it
    // must not be lost: once the talk is closed, it is still shown and lies on top.
    QuestGame::Say(game, {.Cmd = 13250, .Data = Protocol::Game::ArchiveExtensions::Pack(412000)});
    game.Wait(1);
    LayOver(*UI::ZelkW5DialogUi::Instance->WindowRect, *guides.ItemTipRect);
    EXPECT_FALSE(IsOnTop(game, *guides.ItemTipRect));
    game.Ui->Dialog->CloseNow();
    game.Wait(1);
    EXPECT_TRUE(guides.ItemTipShown() && IsOnTop(game, *guides.ItemTipRect));
}

TEST(WhatLiesOnTop, ATalkThatBeginsWhileAPhonesMenuIsOpen)
{
    // Three rounds, each ending with Escape: a talk over the menu, a window over the menu, and the
    // menu over a talk. Each time only the upper piece may close.
    PlayedGame game({.Phone = true});
    game.Play(SelfTests::Hands::Tap("MenuDugmesi"));
    game.Wait(0.5f);
    ASSERT_TRUE(UI::HudPlaces::Instance->MobileMenuOpen());
    QuestGame::TalkTo(game, QuestGame::Innkeeper, 240, 112);
    game.Wait(0.5f);
    EXPECT_TRUE(IsOnTop(game, *UI::ZelkW5DialogUi::Instance->WindowRect));
    game.Press(Engine::Key::Escape);
    game.Wait(0.5f);
    EXPECT_FALSE(UI::ZelkW5DialogUi::Talks());
    EXPECT_TRUE(UI::HudPlaces::Instance->MobileMenuOpen()) << "it is as the player has left it";

    UI::ZelkW5FriendUi::Instance->Show(true);
    game.Wait(0.5f);
    game.Press(Engine::Key::Escape);
    game.Wait(0.5f);
    EXPECT_FALSE(UI::ZelkW5FriendUi::Instance->Open()) << "it lay over the menu";
    EXPECT_TRUE(UI::HudPlaces::Instance->MobileMenuOpen());

    QuestGame::TalkTo(game, QuestGame::Innkeeper, 240, 112);
    // The talk has come up over the open menu, so the first tap closes the menu and the second
    // opens it anew, now above the talk. That turns the order of the first round around.
    for (int i = 0; i < 2; i++) {    // closed, and opened over the talk
        game.Wait(0.5f);
        game.Play(SelfTests::Hands::Tap("MenuDugmesi"));
    }
    game.Wait(0.5f);
    game.Press(Engine::Key::Escape);
    game.Wait(0.5f);
    EXPECT_TRUE(UI::ZelkW5DialogUi::Talks() && !UI::HudPlaces::Instance->MobileMenuOpen()) << "what lies on top closes first";
}

TEST(WhatLiesOnTop, InTheOlderLookTheHuntsSettingsOverTheMail)
{
    PlayedGame game({.LegacyHud = true});
    game.Ui->Mail->Toggle();
    game.Wait(0.5f);
    game.Click("OtoAvAyar");
    const Box& settings = game.See("OtoAvAyarPenceresi");
    // The mail was opened first and is moved beneath the settings, so that both claim the same
    // place and their order decides.
    LayOver(*game.Ui->Mail->Win, settings);
    EXPECT_TRUE(IsOnTop(game, settings));
}
