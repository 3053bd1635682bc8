/*
 * Checks that what the screen shows at once does not overlap. A test starts a game with a given
 * screen, for a desk or a phone, calls up signs, windows, lessons and notices by command, key, tap
 * or a direct call, and hands their boxes to ExpectApart. Boxes move while others come and go, so
 * a condition or a short wait usually precedes a measurement. The Instance pointers are read after
 * the game has started, and a loop over screens starts a new game for each.
 */
#include "Engine/Render/Camera.h"
#include "Engine/Ui/Group.h"
#include "Features/Chat/ZelkChatChannels.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Contest/ZelkArena.h"
#include "Features/Quests/ZelkQuests.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "Stage/PlayedGame.h"
#include "UI/Activity/ZelkAutoKillUi.h"
#include "UI/Activity/ZelkEscortUi.h"
#include "UI/Chat/ZelkW5PrivateChat.h"
#include "UI/Chat/ZelkW5PublicBand.h"
#include "UI/Chat/ZelkW5PublicLines.h"
#include "UI/Chat/ZelkW5TianyinUi.h"
#include "UI/Contest/ZelkW5ContestUi.h"
#include "UI/Hud/HudGame.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Hud/ZelkW5HudTracker.h"
#include "UI/Hud/ZelkW5ReliveUi.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/PlayerAction.h"
#include "UI/Quests/ZelkW5FirstGuides.h"
#include "UI/Quests/ZelkW5SvGuides.h"
#include "UI/Social/ZelkW5KilledTipsUi.h"
#include "UI/Social/ZelkW5MailUi.h"
#include "UI/Social/ZelkW5PlayerMenuUi.h"
#include "UI/Social/ZelkW5TeamUi.h"
#include "UI/Trade/ZelkW5OnlinePrizeUi.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/ZelkGameUi.h"

#include <gtest/gtest.h>

using namespace Zelk;
using Engine::Key;
using Engine::Vec2;
using Engine::Ui::Box;
using HudGame::ExpectApart;
using HudGame::Pieces;

namespace {

/// Those that are seen.
void AddNotices(const PlayedGame& game, Pieces& pieces)
{
    // A line that has faded out may still be an active child, so its alpha is asked too. Without
    // that an unseen line could fail a test.
    for (const auto& line : game.Ui->MsgBalls->MyNode().Children())
        if (const auto label = line->Find<Engine::Ui::Label>(); label && line->Active() && label->Color().A > 0)
            pieces.emplace_back(label->Text(), Box::Of(*line));
}

}

TEST(ClearPlaces, OfSignsOfTheQuestLogAndOfRareFinds)
{
    for (const Vec2 screen : {Vec2{1280, 720}, Vec2{1920, 1080}}) {
        SCOPED_TRACE(screen.X);
        PlayedGame game({.Screen = screen});
        game.Wait(5);    // until the season's card stands below the quests
        game.Command(".kart xp 5500");
        game.Command(".lv 3");    // an achievement
        // Six quests make the tracker tall, so the signs find little room left beside it.
        for (const int quest : {20020, 20021, 20022, 20030, 20031, 20032})
            game.Command(Base::Format(".mtask {0}", quest));
        // The whisper comes from a second player and arrives in its own time, so it is awaited
        // below; the letter and the defeat are shown by direct calls.
        game.Join("Bora").Chat->Private("Alp", "?").Drop();
        UI::ZelkW5MailUi::Instance->ShowTip();
        UI::ZelkW5KilledTipsUi::Instance->Killed("K");
        game.Until("the whisper", [&] { return bool(game.Find("OzelSohbetIpucu")); }, 5);
        game.Wait(0.5f);
        ExpectApart(game, {{"the whisper", game.Find("OzelSohbetIpucu")},
                           {"the letter", game.Find("UI_NEWMAIL_TIP")},
                           {"the achievement", game.Find("W5BasarimIpucu")},
                           {"the defeat", UI::ZelkW5KilledTipsUi::Instance->IconRect()},
                           {"the shortcuts", UI::HudPlaces::Instance->BarRect()},
                           {"the upper ones", UI::HudPlaces::Instance->Bar2Rect()},
                           {"the quests", UI::HudPlaces::Instance->TrackerRect()},
                           {"the menu", UI::HudPlaces::Instance->MenuRect()}});

        game.Press(Key::B);
        game.Wait(0.5f);
        game.Press(Key::Q);
        game.Wait(1);
        ExpectApart(game, {{"the bag", game.Find("W5Canta")}, {"the quest log", game.Find("W5Gorev")}});
        // Two windows were opened, so two presses clear the screen for the next comparison.
        game.Press(Key::Escape);
        game.Press(Key::Escape);

        // Selecting an NPC brings up the target's frame. The start place must have at least one,
        // since begin() is dereferenced.
        game.Client->combat->SelectTarget(game.Client->Npcs.begin()->second->Find<Game::ZelkNpc>());
        UI::ZelkW5PublicLines::Instance->AddDrop("Alp found a sword", 3);
        game.Wait(0.5f);
        ExpectApart(game, {{"the find", UI::ZelkW5PublicLines::Instance->ShownDrops().at(0).rect},
                           {"the target", UI::HudPlaces::Instance->TargetRect()}});
    }
}

TEST(ClearPlaces, OfASignBesideTheCaravan)
{
    PlayedGame game({.Screen = Vec2{1280, 720}});
    UI::ZelkW5KilledTipsUi::Instance->Killed("K");
    game.Command(".eskort yarat");
    game.Until("the caravan", [&] { return !game.Ui->Escort->BoxText().empty(); }, 5);
    // Compared after each quest and not just at the end: the box may pass the height of the icon
    // on its way down, so a clash could come at the third quest and be gone at the sixth.
    for (const int quest : {20020, 20021, 20022, 20030, 20031, 20032}) {
        SCOPED_TRACE(quest);
        game.Command(Base::Format(".mtask {0}", quest));
        game.Wait(1.5f);    // each pushes the caravan's box further down
        ExpectApart(game, {{"the defeat", UI::ZelkW5KilledTipsUi::Instance->IconRect()},
                           {"the caravan", game.Find("EskortKutusu")},
                           {"the menu", UI::HudPlaces::Instance->MenuExtraRect()}});
    }
}

TEST(ClearPlaces, OfTheSignsBesideThePrize)
{
    PlayedGame game({.Screen = Vec2{1280, 720}});
    UI::ZelkW5MailUi::Instance->ShowTip();
    // Calls the timer's handler itself, which brings up the prize without waiting for the game to
    // offer one.
    UI::ZelkW5OnlinePrizeUi::Instance->OnTimer(5);
    game.Join("Bora").Chat->Private("Alp", "?").Drop();
    game.Until("the whisper", [&] { return bool(game.Find("OzelSohbetIpucu")); }, 5);
    game.Wait(0.5f);
    ExpectApart(game, {{"the whisper", game.Find("OzelSohbetIpucu")},
                       {"the letter", game.Find("UI_NEWMAIL_TIP")},
                       {"the prize", UI::ZelkW5OnlinePrizeUi::Instance->ShownRect()}});
}

TEST(ClearPlaces, OfAllThatIsFollowedAtOnce)
{
    PlayedGame game({.Screen = Vec2{1280, 720}});
    const UI::HudPlaces& hud = *UI::HudPlaces::Instance;
    const UI::ZelkW5HudTracker& tracker = *UI::ZelkW5HudTracker::Instance;
    // A reference to a static list, which outlives this game. The two cards added below must
    // therefore be taken out again at the end, or later tests would find boxes of a game that is
    // gone.
    auto& cards = UI::ZelkW5HudTracker::ActivityCards;
    for (const char* name : {"Biri", "Otekisi"})
        cards.push_back({Box::Create(name, hud.TrackerRect(), {{0, 1}, {1, 1}, {0, 1}, {}, {}}), [] { return 94; }});
    for (const int quest : {20020, 20021, 20022, 20030, 20031})
        game.Command(Base::Format(".mtask {0}", quest));
    game.Ui->AutoKill->Toggle();
    game.Command(".eskort yarat");
    game.Until("the hunt and the caravan", [&] { return tracker.PillShown() && !game.Ui->Escort->BoxText().empty(); });
    game.Wait(1);
    // A crowded tracker could pass the comparison by hiding a part, so both parts must still be
    // shown.
    EXPECT_TRUE(tracker.QuestSectionShown() && tracker.PillShown());
    ExpectApart(game, {{"the tracker", hud.TrackerRect()},
                       {"the menu", hud.MenuRect()},
                       {"its upper row", hud.MenuExtraRect()},
                       {"the caravan", game.Find("EskortKutusu")}});
    // Takes off the last two, which are those added above as long as nothing else adds a card
    // meanwhile.
    cards.erase(cards.end() - 2, cards.end());
}

TEST(ClearPlaces, OfNoticesThatComeTogether)
{
    using Kind = UI::ZelkUiNotify::Kind;
    PlayedGame game({.Screen = Vec2{1280, 720}});
    for (const auto& [kind, text] : {std::pair{Kind::Warning, "no"},
                                     {Kind::Green, "yes"},
                                     {Kind::Floating, "1"},
                                     {Kind::Floating, "2"},
                                     {Kind::Floating, "3"},
                                     {Kind::Floating, "4"}})
        UI::ZelkNoticeOut::Show(kind, "test", text, text);
    // A single frame, so the lines are measured where they first appear and not after they have
    // moved apart.
    game.Frame();
    Pieces lines;
    // Unlike AddNotices this does not ask for alpha, since a line may still be transparent in its
    // first frame.
    for (const auto& line : game.Ui->MsgBalls->MyNode().Children())
        if (const auto label = line->Find<Engine::Ui::Label>(); label && line->Active())
            lines.emplace_back(label->Text(), Box::Of(*line));
    // One warning, one green and four floating ones make six. With fewer, one was merged or
    // dropped and the comparison would prove less.
    EXPECT_EQ(lines.size(), 6u);
    ExpectApart(game, lines);
}

TEST(ClearPlaces, OfAllThatPassesByAboveAPhonesHero)
{
    using Kind = UI::ZelkUiNotify::Kind;
    for (const Vec2 screen : {Vec2{1280, 720}, Vec2{1600, 720}}) {
        SCOPED_TRACE(screen.X);
        PlayedGame game({.Phone = true, .Screen = screen});
        game.Wait(5);    // until what greets him has gone
        game.Command(".lv 1");
        game.Client->combat->SelectTarget(game.Client->Npcs.begin()->second->Find<Game::ZelkNpc>());
        UI::ZelkW5PublicLines& lines = *UI::ZelkW5PublicLines::Instance;
        UI::ZelkW5PublicBand::Instance->Activity.Add("A battle begins");
        lines.AddDrop("Alp found a sword", 3);
        lines.AddNewPublic("The market is open");
        // Long enough to wrap, so the short notice after it must be placed by the real height of
        // this one and not by that of a single line.
        const std::string words = "many words that need more than a single line beside the quests of a phone";
        UI::ZelkNoticeOut::Show(Kind::Scene, "test", "Level 2", "1");
        UI::ZelkNoticeOut::Show(Kind::Floating, "test", words, "2");
        UI::ZelkNoticeOut::Show(Kind::Floating, "test", "a few", "3");
        game.Wait(0.5f);

        Pieces pieces{{"the target", UI::HudPlaces::Instance->TargetRect()},
                      {"the quests", UI::HudPlaces::Instance->TrackerRect()},
                      {"the level", game.Find("SeviyeSeridi")},
                      {"the battle", UI::ZelkW5PublicBand::Instance->Activity.Band},
                      {"the find", lines.ShownDrops().at(0).fill},
                      {"the market", Box::Of(lines.ShownNews().at(0).label->MyNode())}};
        AddNotices(game, pieces);
        // Six named pieces and three notices. A notice that had faded would be left out by
        // AddNotices and not be compared.
        EXPECT_EQ(pieces.size(), 9u);
        ExpectApart(game, pieces);
    }
}

TEST(ClearPlaces, OfThePrizeThatAPhonesPlayerOpens)
{
    for (const Vec2 screen : {Vec2{1280, 720}, Vec2{1600, 720}}) {
        SCOPED_TRACE(screen.X);
        PlayedGame game({.Phone = true, .Screen = screen});
        UI::ZelkW5OnlinePrizeUi& prize = *UI::ZelkW5OnlinePrizeUi::Instance;
        // FramesTop has no value while the team's frames are hidden, so this serves both to await
        // the team and to see it give way.
        const auto teamIsSeen = [] { return UI::ZelkW5TeamUi::Instance->FramesTop().has_value(); };
        game.Join("Bora");
        game.Command(".fbteam Bora");
        game.Until("the team", teamIsSeen);
        prize.FirstOpen();
        game.Settle();
        game.Play(SelfTests::Hands::Tap("U5OdulRozet/Daire"));
        game.Wait(0.5f);
        ASSERT_TRUE(prize.ItemOpen());
        EXPECT_FALSE(teamIsSeen()) << "it would lie on the prizes";
        game.Play(SelfTests::Hands::Tap("SohbetDugmesi"));
        game.Wait(0.5f);
        ExpectApart(game, {{"the prize", prize.ItemRect()},
                           {"the chat", UI::HudPlaces::Instance->ChatRect()},
                           {"the shortcuts", UI::HudPlaces::Instance->BarRect()},
                           {"the radar", UI::HudPlaces::Instance->RadarRect()}});
        // A point one unit above the hero's origin. Screen y grows upwards, so the upper edge of
        // the prizes must have the smaller value to leave him in view. Both sides are in pixels,
        // one through the camera of the UI and one through that of the world.
        const Engine::Vec3 hero = game.Client->Self->MyNode().WorldPosition() + Engine::Vec3{0, 1, 0};
        EXPECT_LT(UI::ZelkW5Mobil::ScreenRect(prize.ItemRect(), game.Ui->UiCamera()).Top(),
                  game.Client->cam->WorldToScreen(hero).Y);
        Quests::ZelkQuests::Instance->GuideChanged.Raise(0, 0);    // how to attack
        game.Wait(1);
        // The same group is read before and after, so the lesson must wait unseen and then appear,
        // not be dropped while the prizes are open.
        const Engine::Ui::Group& lesson = *game.See("AttackTipDlg").MyNode().Find<Engine::Ui::Group>();
        EXPECT_EQ(lesson.Alpha(), 0) << "half of it would be hidden";
        prize.OnTimer(5);    // as after it has been taken
        EXPECT_TRUE(prize.BarOpen() && !prize.ItemOpen());
        game.Wait(0.3f);
        EXPECT_EQ(lesson.Alpha(), 1);
    }
}

TEST(ClearPlaces, OfATalkOnAPhoneInATeam)
{
    PlayedGame game({.Phone = true, .Screen = Vec2{1600, 720}});
    UI::ZelkW5PrivateChat& talks = *UI::ZelkW5PrivateChat::Instance;
    const auto teamIsSeen = [] { return UI::ZelkW5TeamUi::Instance->FramesTop().has_value(); };
    game.Join("Bora");
    game.Command(".fbteam Bora");
    game.Until("the team", teamIsSeen);
    ASSERT_TRUE(talks.Open(0, "Bora"));
    game.Wait(0.5f);
    EXPECT_FALSE(teamIsSeen()) << "a tap into the talk would select a team mate";
    // The talk was opened with 0 and a name, so it is looked up by the gid that the name resolves
    // to. Minimising it is enough to bring the frames back.
    talks.Minimise(*talks.Find(talks.ResolveGid("Bora")));
    game.Wait(0.5f);
    EXPECT_TRUE(teamIsSeen());
}

TEST(ClearPlaces, OfTheSignThatAPhonesPlayerFollowsHisTeamMate)
{
    // A wide screen and one of 4:3, where less width is left between the pieces at the sides.
    for (const Vec2 screen : {Vec2{1600, 720}, Vec2{1280, 960}}) {
        SCOPED_TRACE(screen.X);
        PlayedGame game({.Phone = true, .Screen = screen});
        game.Join("Bora");
        game.Command(".fbteam Bora");
        game.Until("the team", [] { return UI::ZelkW5TeamUi::Instance->FramesShown == 2; });
        // Bora is the one player the test lets in, so the first of Others is he.
        UI::ZelkW5PlayerMenuUi::Instance->StartFollow(game.Client->Others.begin()->first);
        game.Wait(0.5f);
        const Engine::Ref<Box> sign = game.Find("OtoTakip");
        ExpectApart(game, {{"the sign", sign},
                           {"Alp", game.Find("Uye0")},
                           {"Bora", game.Find("Uye1")},
                           {"the button to jump", game.Find("Zipla")}});
        // Compared with the sign alone, so nothing is claimed about what is cast and the team's
        // frames.
        ExpectApart(game, {{"the sign", sign}, {"what is cast", UI::HudPlaces::Instance->CastRect()}});
    }
}

TEST(ClearPlaces, OfLessonsOnASmallPhone)
{
    using Balloon = UI::ZelkW5GuideBalloon;
    PlayedGame game({.Phone = true, .Arguments = {"-zelkMobileMul", "1.87"}, .Screen = Vec2{1280, 720}});
    const UI::HudPlaces& hud = *UI::HudPlaces::Instance;
    game.Command(".mtask 20030");
    // The quest must be taken first, since the tracker's child Gorev is dereferenced. The balloon
    // points at that one line but must keep off the whole tracker, hence avoid.
    Balloon::Show(Box::Of(*hud.TrackerRect()->MyNode().FindChild("Gorev")),
                  {.text = "Follow your quest", .dir = Balloon::Dir::LeftOf, .avoid = hud.TrackerRect()});
    UI::ZelkNoticeOut::Show(UI::ZelkUiNotify::Kind::Warning, "test", "Lütfen bir hedef seç.");
    game.Wait(0.5f);
    Pieces pieces{{"the lesson on quests", Balloon::Current->BoxRect()},
                  {"the quests", hud.TrackerRect()},
                  {"the stick", game.Find("Joystick")},
                  {"the chat's button", hud.Touch()->ChatButton}};
    AddNotices(game, pieces);
    EXPECT_GT(pieces.size(), 3u);
    ExpectApart(game, pieces);

    game.Play(SelfTests::Hands::Tap("MenuDugmesi"));
    game.Wait(0.5f);
    Balloon::Show(UI::PlayerActionButton::Of("BN_FUNC_2"), {.text = "Open your bag", .dir = Balloon::Dir::LeftDown});
    game.Wait(0.5f);
    ExpectApart(game, {{"the lesson on the bag", Balloon::Current->BoxRect()}, {"the menu's button", hud.Touch()->MenuButton}});
    constexpr int32_t holyChest = 8;
    // This lesson takes the place of the one on the bag, so Current is read again and not kept
    // from before.
    UI::ZelkW5SvGuides::Instance->OnFirstTip(Quests::ZelkQuests::FirstTipOf(/*ex*/ false, holyChest));
    game.Wait(0.5f);
    ExpectApart(game,
                {{"the lesson on the Holy Chest", Balloon::Current->BoxRect()}, {"the menu's button", hud.Touch()->MenuButton}});
    // Lesson and menu are put away first, or they would still be there when the chat is measured.
    Balloon::Hide();
    game.Press(Key::Escape);

    game.Play(SelfTests::Hands::Tap("SohbetDugmesi"));
    UI::ZelkW5FirstGuides::Instance->StartChatGuide();
    // The lesson comes some time after the guide starts, and Current may be null until then, so
    // the pointer is asked first.
    game.Until("the lesson on channels", [] { return Balloon::Current && Balloon::Current->IsShown(); }, 5);
    game.Wait(0.5f);
    ExpectApart(game, {{"the lesson on channels", Balloon::Current->BoxRect()}, {"the chat", hud.ChatRect()}});
}

TEST(ClearPlaces, OfWhatStandsBesideAPhonesMenu)
{
    // Once with no insets and once with some, which push the pieces inwards from the edges.
    for (const char* const notch : {"0,0,0,0", "96,0,0,40"}) {
        SCOPED_TRACE(notch);
        PlayedGame game(
            {.Phone = true, .Arguments = {"-zelkMobileMul", "1.87", "-zelkGuvenliAlan", notch}, .Screen = Vec2{1280, 720}});
        game.Wait(5);
        game.Client->combat->SelectTarget(game.Client->Npcs.begin()->second->Find<Game::ZelkNpc>());
        // Opens the box by its flag, so no contest has to be joined.
        game.Modules().Arena->WaitBoxOpen = true;
        UI::ZelkW5MailUi::Instance->ShowTip();
        game.Wait(0.5f);
        const UI::HudPlaces& hud = *UI::HudPlaces::Instance;
        ExpectApart(game, {{"the letter", game.Find("UI_NEWMAIL_TIP")},
                           {"the pet's button", game.Find("VipEvcilDugmesi")},
                           {"the menu's button", hud.Touch()->MenuButton},
                           {"the arena", UI::ZelkW5ContestUi::Instance->WaitRect},
                           {"the target", hud.TargetRect()}});
        // Y of a screen rect is its lower edge, as screen y grows upwards.
        const auto bottom = [&](const Engine::Ref<Box>& piece) {
            return UI::ZelkW5Mobil::ScreenRect(piece, game.Ui->UiCamera()).Y;
        };
        // Holds just for the run without insets: "96,0,0,40" starts with 9, so the first half is
        // true and the heights are not compared. For "0,0,0,0" the lower edge of the arena's box
        // must lie above that of the target, which leaves the space below free.
        EXPECT_TRUE(notch[0] != '0' || bottom(UI::ZelkW5ContestUi::Instance->WaitRect) > bottom(hud.TargetRect()))
            << "notices pass by below the target";
    }
}

TEST(ClearPlaces, OfWhatAPhonesDeadChooses)
{
    PlayedGame game({.Phone = true, .Arguments = {"-zelkMobileMul", "1.87"}, .Screen = Vec2{1280, 720}});
    game.Wait(5);
    game.Command(".die");
    game.Until("the choice", [] { return UI::ZelkW5ReliveUi::Instance->Open(); });
    UI::ZelkNoticeOut::Show(UI::ZelkUiNotify::Kind::Floating, "test", "You have died.", "1");
    game.Wait(0.5f);
    Pieces pieces{{"the choice", UI::ZelkW5ReliveUi::Instance->NormalRect()}};
    AddNotices(game, pieces);
    // At least one notice must be seen, or the choice would be compared with nothing.
    EXPECT_GT(pieces.size(), 1u);
    ExpectApart(game, pieces);
}

TEST(ClearPlaces, OfTheBagBesideAPhonesForge)
{
    PlayedGame game({.Phone = true, .Arguments = {"-zelkMobileMul", "1.87"}, .Screen = Vec2{1280, 720}});
    // One key brings up both, as the bag comes along with the forge.
    game.Press(Key::V);
    game.Wait(1.5f);
    ExpectApart(game, {{"the forge", game.Find("W5Ztl_Pencere")}, {"the bag", game.Find("W5Canta")}});
}

TEST(ClearPlaces, OfShoutsBesideTheTeam)
{
    PlayedGame game({.Screen = Vec2{1280, 720}});
    for (const char* name : {"Bora", "Ceren", "Deniz", "Efe"}) {
        game.Join(name);
        game.Command(Base::Format(".fbteam {0}", name));
    }
    // The player himself has a frame too, so four mates make five.
    game.Until("the team", [] { return UI::ZelkW5TeamUi::Instance->FramesShown == 5; });
    UI::ZelkW5TianyinUi& shouts = *UI::ZelkW5TianyinUi::Instance;
    for (int i = 0; i < 2; i++)
        shouts.OnLine({.Channel = Chat::ChatChannel::Enounce, .Speaker = "Ayla", .Text = "hey"});
    // A shout slides into place, and a box measured on the way would say nothing about where it
    // rests.
    game.Until("two shouts", [&] { return shouts.ShoutCount() == 2 && !shouts.ShoutMoving(); });
    // Frames count from 0, so these are the third to the fifth. Each is compared with the shouts
    // by itself.
    for (const char* frame : {"Uye2", "Uye3", "Uye4"})
        ExpectApart(game, {{"the shouts", shouts.ShoutWindow()}, {frame, game.Find(frame)}});
}

/// A newcomer joins a team before his first fight, and hunts before he knows of potions.
TEST(ClearPlaces, OfWhatTeachesAPhonesNewcomer)
{
    constexpr int32_t showAttack = 0;
    const struct {
        Vec2 Screen;
        const char* Factor;
    } phones[] = {{{1280, 720}, "1.7"}, {{2400, 1080}, "1.87"}, {{2400, 1080}, "1.25"}};
    for (const auto& [screen, factor] : phones) {
        SCOPED_TRACE(Base::Format("{0} {1}", screen.X, factor));
        PlayedGame game({.Phone = true, .Arguments = {"-zelkMobileMul", factor}, .Screen = screen});
        game.Command(".mtask 20020");
        game.Wait(1);
        const Engine::Ref<Box> quests = UI::HudPlaces::Instance->TrackerRect();
        // The tracker may move aside while the chat is open; this is where it must stand again
        // once the chat has been closed.
        const float stood = quests->Position().X;
        UI::ZelkW5SvGuides& guides = *UI::ZelkW5SvGuides::Instance;

        game.Ui->AutoKill->Toggle();
        game.Until("the hunt", [&] { return game.Ui->AutoKill->LoopActive; });
        guides.OnFirstTip(Quests::ZelkQuests::FirstTipOf(/*ex*/ true, 0));
        game.Wait(0.5f);
        // A reference to the static and not a copy, so it also shows the balloon that a later Show
        // puts in its place.
        const auto& balloon = UI::ZelkW5GuideBalloon::Current;
        ASSERT_TRUE(balloon && balloon->IsShown());
        EXPECT_TRUE(balloon->IsSeen());
        ExpectApart(game, {{"the balloon", balloon->BoxRect()},
                           {"the quests", quests},    // with the line that ends the hunt
                           {"the stick", game.Find("Joystick")},
                           {"the menu's button", game.Find("MenuDugmesi")},
                           {"the pet's", game.Find("VipEvcilDugmesi")}});
        game.Play(SelfTests::Hands::Tap("GuvenliAlan/SohbetDugmesi"));
        game.Wait(0.5f);
        ASSERT_TRUE(UI::HudPlaces::Instance->ChatOpen());
        ExpectApart(game, {{"the balloon", balloon->BoxRect()}, {"the chat", UI::HudPlaces::Instance->ChatRect()}});
        game.Play(SelfTests::Hands::Tap("GuvenliAlan/SohbetDugmesi"));
        game.Wait(0.5f);
        EXPECT_EQ(quests->Position().X, stood);
        game.Ui->AutoKill->Toggle();

        // No tap opens the menu here. Pointing at a button inside it must do so, or the balloon
        // would point at something unseen.
        UI::ZelkW5GuideBalloon::Show(UI::PlayerActionButton::Of("BN_FUNC_2"),
                                     {.text = "Çantanı açmak için buraya dokun.", .dir = UI::ZelkW5GuideBalloon::Dir::LeftDown});
        game.Wait(0.5f);
        ASSERT_TRUE(UI::HudPlaces::Instance->MobileMenuOpen());
        ExpectApart(game, {{"the balloon", balloon->BoxRect()}, {"the menu's buttons", UI::HudPlaces::Instance->MenuRect()}});
        game.Press(Key::Escape);
        EXPECT_FALSE(UI::HudPlaces::Instance->MobileMenuOpen()) << "the back key closes it";
        balloon->Hide();

        // The lesson stays while the team grows, and it is compared after each joining, since a
        // place that is free beside two frames may be taken by five.
        guides.OnGuide(showAttack, 0);
        int32_t players = 1;
        for (const char* name : {"Bora", "Ceren", "Deniz", "Efe"}) {
            SCOPED_TRACE(name);
            game.Join(name);
            game.Command(Base::Format(".fbteam {0}", name));
            players++;
            game.Until("the team", [&] { return UI::ZelkW5TeamUi::Instance->FramesShown == players; });
            game.Wait(0.5f);
            // Made anew in each round because a frame has been added; with three players it takes
            // in Uye0 to Uye2.
            Pieces pieces{{"the lesson", guides.AttackRect()}, {"the stick", game.Find("Joystick")}, {"the quests", quests}};
            for (int i = 0; i < players; i++)
                pieces.emplace_back(Base::Format("player {0}", i), game.Find(Base::Format("Uye{0}", i)));
            ExpectApart(game, pieces);
        }
    }
}
