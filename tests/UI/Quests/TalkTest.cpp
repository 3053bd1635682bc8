/*
 * Plays talks with NPCs in the dialog window, in its film form and under the cinema bars. A talk
 * is either opened with a real NPC through TalkTo, or its pages are injected as the network events
 * the client would receive. Many tests are about moments in between: a page that has just come, a
 * curtain still rising, a film fading out. The exact waits are therefore part of what is tested.
 * The last test measures portraits from pictures alone, without a game.
 */
#include "Engine/Render/Texture.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Quests/ZelkFirstFlags.h"
#include "Features/Running.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Hands.h"
#include "Server/Combat/Monster.h"
#include "Server/Core/Npc.h"
#include "Server/Core/Player.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Quests/QuestGame.h"
#include "UI/Quests/ZelkW5MovieScreenUi.h"
#include "UI/Quests/ZelkW5NpcPortre.h"
#include "UI/Quests/ZelkW5NpcViewer.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"

#include <gtest/gtest.h>

namespace Zelk::UI {

using namespace QuestGame;
using Engine::Key;
using Phase = ZelkW5DialogUi::FilmPhase;

namespace {

// ChatType 1 is what makes the skin show a page as a film.
const Net::DialogPageEvent FilmPage{.ChatType = 1, .Options = {{10295}}, .ReplyTextId = 50000001};

// Takes one window's group as the sign for the whole interface: alpha 0 means it is hidden. A
// window without a group counts as visible.
bool Covered(PlayedGame& game)
{
    const auto group = game.Ui->canvas->MyNode().FindChild("GorevPenceresi")->Find<Group>();
    return group && group->Alpha() == 0;
}

}

TEST(Talk, AChoiceIsSentOnceAndTheTalkEndsWithItsNpc)
{
    PlayedGame game;
    TalkTo(game, Innkeeper, 240, 112);
    ZelkW5DialogUi& skin = *ZelkW5DialogUi::Instance;
    EXPECT_TRUE(skin.PortraitShown());
    EXPECT_EQ(skin.WindowRect->Height(), 372);
    EXPECT_TRUE(game.Ui->IsOverUi(game.Ui->ScreenCenter(skin.WindowRect)));
    // Three answers come before the server can reply, two through the skin and one through the
    // dialog itself. The first locks the page, so the count stays at 1.
    skin.Choose(0);
    skin.Choose(1);
    game.Ui->Dialog->Select(1);
    EXPECT_EQ(game.Ui->Dialog->Selections, 1);
    AwaitPage(game);

    game.OnServer(
        [&, crid = game.Client->DialogNpcCrid](Server::Player& player) { player.World.Remove(*player.World.Find(crid)); });
    game.Until("closed", [&] { return !game.Ui->Dialog->IsOpen(); });
    // Counts closings because the NPC was gone, which tells this end apart from one by the player
    // or the server.
    EXPECT_EQ(skin.NpcGoneCloses, 1);
}

TEST(Talk, NoPageIsAnsweredUnreadByADoubleClick)
{
    for (const bool isLegacy : {false, true}) {
        SCOPED_TRACE(isLegacy ? "legacy" : "modern");
        PlayedGame game({.LegacyHud = isLegacy});
        TalkTo(game, Innkeeper, 240, 112);
        const Net::DialogPageEvent page{
            .NpcCrid = int32_t(game.Client->DialogNpcCrid), .Options = {{10295}}, .ReplyTextId = 50000001};
        game.Client->InjectNet(page);
        game.Wait(0.6f);
        const SelfTests::Hands::Spot answer("Secenek0");
        // The first click counts, as the page has stood for 0.6. The next two come too soon after
        // it and are ignored, though a new page has arrived before each; the fourth counts again.
        for (const int32_t answered : {1, 1, 1, 2}) {    // each page has its answer at the same place
            game.Play(SelfTests::Hands::Click(answer));
            EXPECT_EQ(game.Ui->Dialog->Selections, answered);
            game.Client->InjectNet(page);
            game.Wait(0.1f);
        }
    }
}

TEST(Talk, ClicksAtOnePlaceBringNobodyTheStargazersLevel)
{
    for (const auto& options : {PlayOptions{.Level = 10}, PlayOptions{.Level = 10, .LegacyHud = true},
                                PlayOptions{.Level = 10, .Phone = true, .Screen = Engine::Vec2{1600, 720}}}) {
        SCOPED_TRACE(options.LegacyHud ? "legacy" : options.Phone ? "phone" : "modern");
        PlayedGame game(options);
        TalkTo(game, 30641, 246, 115);
        game.Wait(0.6f);
        game.Point(game.SeeText("Denemek için malzeme ver."));
        // The place is kept, not the text. Later pages may have other answers there, and repeated
        // clicks on that spot must not lead to a change of level.
        const Engine::Vec2 there = Engine::Input::Mouse();
        for (int click = 0; click < 6; click++) {
            game.Click(there);
            game.Settle();
            game.Wait(0.6f);
        }
        EXPECT_EQ(game.Client->combat->Level, 10);
    }
}

TEST(Talk, QuickClicksOnSomebodyFarOffAreForHimThoughThePictureMoves)
{
    PlayedGame game;
    game.Command(".tp 246 100");
    const auto npc = AwaitNpc(game, 30641);
    game.Wait(1);
    // A point one unit above the NPC's feet, turned into screen coordinates, so that the click
    // hits his figure and not the ground.
    const Engine::Vec3 waist = game.Client->cam->WorldToScreen(npc->MyNode().WorldPosition() + Engine::Vec3{0, 1, 0});
    game.Click(Engine::Vec2{waist.X, waist.Y});
    ASSERT_EQ(game.Client->PendingTalk, npc);
    // Turning the camera moves the NPC away from under the pointer. Quick clicks near the first
    // one must still be meant for him; after a pause the same spot is ground, and walking there
    // drops the pending talk.
    game.Client->camRig->yaw += 10;
    for (const float aside : {5, 0}) {
        game.Frame();
        game.Click(Engine::Vec2{waist.X + aside, waist.Y});
        game.Frame();
        EXPECT_EQ(game.Client->PendingTalk, npc) << aside;
    }
    game.Wait(0.6f);
    game.Click(Engine::Vec2{waist.X, waist.Y});
    game.Frame();
    EXPECT_FALSE(game.Client->PendingTalk) << "a later one means the ground";
}

TEST(Talk, WhoStrollsStopsAndLooksAtThePlayer)
{
    PlayedGame game;
    game.OnServer([](Server::Player& player) {
        for (Server::Npc* const npc : player.World.All<Server::Npc>())
            if (npc->What.ExcelId == Innkeeper)
                npc->WalkTo(npc->X + 12, npc->Z);
    });
    TalkTo(game, Innkeeper, 240, 112);
    game.Wait(3);
    const auto npc = game.Client->FindNpc(game.Client->DialogNpcCrid);
    const Vec2 way = game.Client->Self->Pos2() - npc->Pos2();
    const Vec3 looks = npc->MyNode().Forward();
    // The dot product of both directions, divided by the way's length, is the cosine of the angle
    // between them: above 0.99 he looks at the player to within about 8 degrees. The Y of the flat
    // way is the world's Z.
    EXPECT_GT((looks.X * way.X + looks.Z * way.Y) / way.Length(), 0.99f);
}

TEST(Talk, WhoFollowsThePlayerStrikesOnlyAfterIt)
{
    PlayedGame game;
    TalkTo(game, Innkeeper, 240, 112);
    game.OnServer([](Server::Player& player) {
        constexpr uint32_t wolf = 12001;
        // A blow of 1 angers the wolf without killing it. It stands beside the player the whole
        // time, so only the open talk can hold it back.
        player.Hit(player.World.Add<Server::Monster>(player.Scene, player.X + 1, player.Z, player.World.Rows.Kinds.at(wolf)), 1);
    });
    const auto isHurt = [&] {
        bool hurt = false;
        game.OnServer([&](Server::Player& player) { hurt = player.Hp < player.MaxHp(); });
        return hurt;
    };
    game.Wait(10);
    EXPECT_FALSE(isHurt());
    game.Ui->Dialog->CloseByUser();
    game.Until("a blow", isHurt);
}

TEST(Talk, AnAnswerWithinOneLongFrameStaysOutOfTheWorld)
{
    PlayedGame game;
    TalkTo(game, Innkeeper, 240, 112);
    const int32_t walks = game.Client->MoveOrders;
    // The whole click falls into one frame. It must count as an answer and not also as an order to
    // walk, so the orders are compared with those from before.
    game.Play(SelfTests::Hands::Click("Secenek0").AtOnce());
    game.Settle();
    AwaitPage(game);
    EXPECT_EQ(game.Ui->Dialog->Selections, 1);
    EXPECT_EQ(game.Client->MoveOrders, walks);
}

TEST(Talk, ALongPageScrollsWithinTheBandInBothWindows)
{
    PlayedGame game({.Screen = Engine::Vec2{1920, 1080}});
    std::string text;
    for (int i = 0; i < 40; i++)
        text += "söz\n";
    game.Client->InjectNet(Net::DialogStringEvent{.TextId = 0xFFFFFFF0, .Text = text});
    // Eleven options in two columns make six rows of 36. Option 9 is 2 * 4 + 1, so it stands in
    // the right column with four rows above it, at -4 * 36. The text was sent first, since the
    // page only names its id.
    game.Client->InjectNet(Net::DialogPageEvent{.DispMode = 1, .Options = {11, {10295}}, .ReplyTextId = 0xFFFFFFF0});
    const ZelkW5DialogUi& skin = *ZelkW5DialogUi::Instance;
    EXPECT_EQ(skin.ModernListH, 6 * 36);
    EXPECT_EQ(skin.Rows()[9].rect->Position(), (Vec2{411, -4 * 36}));
    EXPECT_NEAR(skin.ModernReplyH, 285, 15);
    EXPECT_LE(skin.WindowRect->Height() * skin.WindowScale(), skin.ModernBand.first - skin.ModernBand.second + 0.01f);
    EXPECT_TRUE(skin.SilhouetteShown());
    EXPECT_TRUE(game.Ui->Dialog->BodyScrolls);
    EXPECT_FALSE(game.Ui->Dialog->TextOverlapsOptions);
}

TEST(Talk, ParametersReadByTheirType)
{
    PlayedGame game;
    // A parameter's type decides how its value is read. Type 3 is a time: 75 is 1 * 60 + 15, and
    // 1440 is the last value shown, while 1441 gives nothing. An unknown item and the unknown type
    // 7 also give an empty text.
    for (const auto& [type, value, text] : {std::tuple{0, -7, "-7"},
                                            {1, 5, "        "},
                                            {2, 10295, "Ayrıl"},
                                            {3, 75, "01:15"},
                                            {3, 1440, "24:00"},
                                            {3, 1441, ""},
                                            {4, 440001, "Kurt Dişi"},
                                            {4, 1, ""},
                                            {5, 30001, "Hancı Boran"},
                                            {6, -2, "Sahipsiz"},
                                            {7, 1, ""}})
        EXPECT_EQ(ZelkDialogWindow::ParamText({uint8_t(type), value}).Shown(), text) << type;
}

TEST(Talk, WhatIsFilledInKeepsItsColour)
{
    PlayedGame game;
    constexpr uint32_t order = 0xFFFFFFF8, goods = order + 1;
    game.Client->InjectNet(Net::DialogStringEvent{.TextId = order, .Text = "Bana &001 getir, &name."});
    game.Client->InjectNet(Net::DialogStringEvent{.TextId = goods, .Text = "&2255000000ok&199"});
    // The parameter of type 2 puts the second text into the first. Its colour mark, 255 000 000,
    // becomes #ff0000 and must survive the filling in. The id is above the signed range and
    // travels as -7.
    game.Client->InjectNet(Net::DialogPageEvent{.ReplyTextId = order, .ReplyParams = {{2, int32_t(goods)}}});
    EXPECT_TRUE(Base::Contains(game.Ui->Dialog->CurrentText(), "Bana <color=#ff0000>ok</color> getir, "))
        << game.Ui->Dialog->CurrentText();
}

TEST(Talk, AFilmHidesTheInterfaceAndTakesTheKeysUntilItHasFaded)
{
    PlayedGame game;
    ZelkW5DialogUi& skin = *ZelkW5DialogUi::Instance;
    game.Client->InjectNet(FilmPage);
    skin.Choose(0, true);
    EXPECT_EQ(game.Ui->Dialog->Selections, 0) << "the curtain is still rising";
    AwaitPage(game);
    EXPECT_TRUE(Covered(game) && Settings::ZelkKeyBindings::IsBlocked());
    EXPECT_EQ(skin.CurtainLayers(), 2);

    bool yes = false;
    ZelkMsgBallUi::Ask("?", [&] { yes = true; }, "test", "");
    // A question and a notice come up while the film hides them. The first Y ends the hidden state
    // and the second isn't taken as consent either; yes becomes true only by the click on the
    // button at the end.
    ZelkNoticeOut::Show(ZelkUiNotify::Kind::Modal, "test", "!");
    game.Frame();
    EXPECT_TRUE(skin.BoxHiddenModal());
    game.Press(Key::Y);
    EXPECT_FALSE(skin.BoxHiddenModal());
    game.Press(Key::Y);
    EXPECT_FALSE(yes) << "nobody agrees to what he hasn't seen";

    // Escape starts the fading. The dialog stays open during it, and the keys and the interface
    // are free again once it has ended.
    game.Press(Key::Escape);
    EXPECT_TRUE(game.Ui->Dialog->IsOpen());
    game.Wait(0.6f);
    EXPECT_FALSE(game.Ui->Dialog->IsOpen() || Covered(game) || Settings::ZelkKeyBindings::IsBlocked() || skin.BoxRaised);
    game.Click(*Box::Of(ZelkMsgBallUi::BoxButton(true)->MyNode()));
    EXPECT_TRUE(yes);
}

TEST(Talk, APhonesOpenChatLeavesTheTalkItsSize)
{
    PlayedGame game({.Phone = true, .Screen = Engine::Vec2{1600, 720}});
    game.Play(SelfTests::Hands::Tap("SohbetDugmesi"));
    TalkTo(game, Innkeeper, 240, 112);
    EXPECT_EQ(ZelkW5DialogUi::Instance->WindowScale(), 1);
}

TEST(Talk, AFingerLeavesAFilmByItsButton)
{
    PlayedGame game({.Phone = true, .Screen = Engine::Vec2{1600, 720}});
    game.Client->InjectNet(FilmPage);
    AwaitPage(game);
    game.Play(SelfTests::Hands::Tap("W5Diyalog_Film/Kapat"));
    game.Wait(0.6f);
    EXPECT_FALSE(game.Ui->Dialog->IsOpen() || Covered(game));
}

TEST(Talk, TheHintOfTheFirstFilmGoesOnWithItsNextPage)
{
    for (const bool phone : {false, true}) {
        PlayedGame game({.Phone = phone, .Screen = Engine::Vec2{1600, 720}});
        // With no flag set, this film counts as the first one and gets the hint. The second page
        // comes at once and must neither remove the hint nor leave it without its target.
        Systems::Running<Quests::ZelkFirstFlags>()->Flags = 0;
        game.Client->InjectNet(FilmPage);
        AwaitPage(game);
        game.Client->InjectNet(FilmPage);
        game.Wait(0.1f);
        const auto hint = ZelkW5GuideBalloon::Current;
        EXPECT_TRUE(hint && hint->IsShown() && hint->FitTarget()) << "phone: " << phone;
    }
}

TEST(Talk, APageThatComesWhileAFilmFadesOutIsShown)
{
    PlayedGame game;
    TalkTo(game, Innkeeper, 240, 112);
    // Copied, because the injected film replaces the current page.
    const Net::DialogPageEvent ordinary = *game.Ui->Dialog->Current;
    for (const Net::DialogPageEvent& next : {FilmPage, ordinary}) {
        game.Client->InjectNet(FilmPage);
        game.Wait(0.6f);
        game.Client->InjectNet(Net::DialogEndEvent{});
        game.Frame();
        ASSERT_EQ(ZelkW5DialogUi::Instance->Phase, Phase::Closing);
        // The new page arrives while the old film is still closing. It must win over the closing:
        // a film ends in Shown, an ordinary page in None.
        game.Client->InjectNet(next);
        game.Wait(1);
        EXPECT_EQ(game.Ui->Dialog->ChatType(), next.ChatType);
        EXPECT_EQ(ZelkW5DialogUi::Instance->Phase, next.ChatType == 1 ? Phase::Shown : Phase::None);
    }
}

TEST(CinemaBars, RunTheirTimeAndStandStillDuringAFilm)
{
    using State = ZelkW5MovieScreenUi::State;
    PlayedGame game;
    std::vector<int> locks;
    // Records the first parameter of each command 4772. One 1 and one 0 are expected over the
    // whole run, so the film in between must not send the pair again.
    const auto heard = game.Client->NetSent.Subscribe([&](const Net::NetCommand& command) {
        if (const auto* raw = command.As<Net::CmdRaw>(); raw && raw->Cmd == 4772)
            locks.push_back(raw->P1);
    });
    ZelkW5MovieScreenUi& bars = *ZelkW5MovieScreenUi::Instance;
    game.Client->InjectNet(Net::RawGameEvent{{.Cmd = 13217, .Data = Protocol::Game::ArchiveExtensions::Pack(1, 50, 20)}});
    game.Wait(1.5f);
    EXPECT_EQ(bars.Phase, State::Opening);
    // Heights are given for a screen of 1080 and scaled to the real one: 50 stays 50 at 1080 and
    // would be 33.3 at 720.
    EXPECT_NEAR(bars.TopBar->Height(), 50 * bars.Root->Height() / 1080, 0.01f);
    EXPECT_TRUE(bars.AllHiddenNow());

    const int32_t before = bars.UpPx;
    game.Client->InjectNet(FilmPage);
    game.Wait(5);
    game.Ui->Dialog->CloseByUser();
    game.Until("resumed", [&] { return !bars.Paused; });
    // The film took 5, yet the bars stand where they were before it, because their time was
    // stopped. The interface stays hidden, since the bars still need it so.
    EXPECT_NEAR(bars.UpPx, before, 2);
    EXPECT_TRUE(Covered(game));
    game.Until("closed", [&] { return !bars.Shown; }, 6);
    EXPECT_FALSE(Covered(game));
    EXPECT_EQ(locks, (std::vector{1, 0}));
}

TEST(CinemaBars, TheInterfaceComesBackWhenTheLineDropsUnderBarsAndFilm)
{
    PlayedGame game;
    ZelkW5MovieScreenUi::Instance->OnRequest(0xFFFFFFFF, 130, 7);
    game.Wait(0.2f);
    game.Client->InjectNet(FilmPage);
    game.Wait(0.6f);
    // Bars and film both hide the interface at this moment. The closed connection must undo both,
    // as no event will come to end them.
    game.Client->Phase = Net::NetPhase::Closed;
    game.Wait(0.1f);
    EXPECT_FALSE(Covered(game));
}

TEST(Portraits, AFigureIsFramedByWhatIsDrawn)
{
    // Paints an opaque block 20 wide on an empty picture, from row 10 upwards. Its middle is at
    // 100 of 200, hence the 0.5 below; a block 14 high is too small to give a crop.
    const auto figure = [](int height) {
        Engine::Picture picture(200, 100);
        for (int y = 10; y < 10 + height; y++)
            for (int x = 90; x < 110; x++)
                picture.At(x, y).A = 255;
        return picture;
    };
    EXPECT_FALSE(ZelkW5NpcViewer::MeasurePortrait(figure(14), 0.5f, false).Crop);
    const Engine::Rect bust = ZelkW5NpcViewer::MeasurePortrait(figure(50), 0.5f, false).Crop.value();
    EXPECT_NEAR(bust.Center().X, 0.5f, 1e-4f);
    EXPECT_NEAR(bust.Height, 0.31f, 1e-4f);
    // Rows 10 to 59 put the figure's top at 0.60, so the bust leaves a little air above it. The
    // whole figure is cut from 0.08 to 0.62, which is 0.02 more than it fills at either end.
    EXPECT_NEAR(bust.Top(), 0.6217f, 1e-4f);
    const Engine::Rect whole = ZelkW5NpcViewer::MeasurePortrait(figure(50), 0.5f, true).Crop.value();
    EXPECT_NEAR(whole.Y, 0.08f, 1e-4f);
    EXPECT_NEAR(whole.Height, 0.54f, 1e-4f);

    const auto square = std::make_shared<Engine::Texture>(8, 8);
    // Cuts the middle out of a square so that it fills the wanted ratio of width to height. For
    // 0.75 the width shrinks to 0.75 with (1 - 0.75) / 2 = 0.125 off each side; for 2 the height
    // shrinks to 0.5, with 0.25 off top and bottom.
    EXPECT_EQ(ZelkW5NpcPortre::Cover(square, 0.75f), (Engine::Rect{0.125f, 0, 0.75f, 1}));
    EXPECT_EQ(ZelkW5NpcPortre::Cover(square, 2), (Engine::Rect{0, 0.25f, 1, 0.5f}));
}

}
