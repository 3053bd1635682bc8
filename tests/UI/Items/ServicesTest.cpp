/*
 * Plays the item services, inspection, dressing and pick-up through a running client and server,
 * and checks what the windows show against what the bag holds. A typical test opens a window with
 * Shop.Use or Shop.Ask, works it with clicks and keys, and then reads the window's state and the
 * client's inventory. Game.OnServer changes the server's player directly where clicks would not
 * do. Click and Agree wait after acting, so that an answer can arrive before the next check, and a
 * count to be compared is read before the click that changes it.
 */
#include "Engine/Render/Camera.h"
#include "Engine/Ui/Button.h"
#include "Features/Items/ZelkEquipVisual.h"
#include "Features/Items/ZelkGroundItems.h"
#include "Features/Items/ZelkLottery.h"
#include "Features/Items/ZelkSuperBox.h"
#include "Features/Social/ZelkPlayerInfo.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Hands.h"
#include "Server/Combat/Monster.h"
#include "Stage/AtTheArtisan.h"
#include "Stage/Heard.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkW5ImpartUi.h"
#include "UI/Items/ZelkW5InspectWin.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Services/ZelkW5LotteryUi.h"
#include "UI/Services/ZelkW5SuperBoxUi.h"
#include "UI/Services/ZelkW5TransferUi.h"
#include "UI/Services/ZelkW5UnbindUi.h"
#include "UI/Services/ZelkW5WarFlagUi.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::UI;
using namespace Server::Artisan;
using Engine::Key;
using Things = AtTheArtisan;

namespace {

class Services : public testing::Test {
protected:
    static Items::ZelkInventory& Has() { return *Items::ZelkInventory::Instance; }

    // The wait gives the server's answer time to reach the window. A test that must catch the
    // state right after a click, such as a turning wheel, calls Game.Click itself.
    void Click(std::string_view path, int button = 0)
    {
        Game.Click(path, button);
        Game.Wait(1.5f);
    }
    // Needs a question on the screen already, so it follows a Click that asks before it acts.
    void Agree()
    {
        Game.Click(*Box::Of(ZelkMsgBallUi::BoxButton(true)->MyNode()));
        Game.Wait(1.5f);
    }

    // Game has to stay declared ahead of Shop: members are built in the order of declaration, and
    // Shop is built from Game.
    PlayedGame Game;
    AtTheArtisan Shop{Game};
};

TEST_F(Services, AChestGivesWhatItsLightStopsOn)
{
    const auto& window = *ZelkW5SuperBoxUi::Instance;
    Shop.Use(Things::Chest);
    // Escape must leave the chest's window open, because the next click needs its start button.
    Game.Press(Key::Escape);
    Click("NUISuperBoxDlg/BN_START");
    ASSERT_TRUE(window.StopShown());
    EXPECT_FALSE(window.CloseActive());
    Game.Until("it stops by itself", [&] { return window.GetShown(); });

    // Both are read while the prize is still in the window. Comparing with the earlier count keeps
    // the check right even if the bag already holds the same item.
    const int32_t prize = window.CentreItem(), before = Has().CountInBag(prize);
    // RandPos is the ring cell the light was meant to stop on, so the marked cell has to be that
    // one.
    EXPECT_TRUE(window.RingMarked(size_t(window.Box()->RandPos)));
    Click("NUISuperBoxDlg/BN_GET");
    EXPECT_FALSE(window.Shown());
    EXPECT_EQ(Has().CountInBag(prize), before + 1);
    EXPECT_FALSE(Things::InBag(Things::Chest));
}

TEST_F(Services, APrizeThatFindsNoRoomIsToldAndComesLater)
{
    Shop.Use(Things::Chest);
    Click("NUISuperBoxDlg/BN_START");
    Game.Until("it stops by itself", [&] { return ZelkW5SuperBoxUi::Instance->GetShown(); });
    // The bag is emptied first and then filled with chests alone, so the prize can neither join a
    // stack of its own kind nor find a free cell. The loop walks a copy because Take changes the
    // list of items.
    Game.OnServer([](Server::Player& player) {
        for (const Server::Item& item : std::vector(player.Who.Items))    // whatever the prize is, it lies on no other
            Server::Bag::Take(player, item.ExcelId, item.Count);
        // Give is repeated until it no longer returns more than 0, which fills the bag whatever
        // its size.
        while (Server::Bag::Give(player, Things::Chest, 1) > 0) {}
    });
    const int32_t prize = ZelkW5SuperBoxUi::Instance->CentreItem();
    Click("NUISuperBoxDlg/BN_GET");
    Game.Settle();
    Game.SeeText("Ödül çantana sığmıyor.");
    EXPECT_FALSE(Things::InBag(prize));
    // A prize without room must not be dropped on the ground instead.
    EXPECT_TRUE(Items::ZelkGroundItems::Instance->Items.empty());
    // Taking chests away makes room. The prize then has to arrive without another click in the
    // window.
    Game.OnServer([](Server::Player& player) { Server::Bag::Take(player, Things::Chest, 12); });
    Game.Until("it has found room", [&] { return bool(Things::InBag(prize)); });
}

TEST_F(Services, ClosingAChestBeforeItsSpinIsAskedAbout)
{
    Shop.Use(Things::Chest);
    // Before the spin the item in the middle is already what closing will give, so it is noted
    // while the window still shows it.
    const int32_t shown = ZelkW5SuperBoxUi::Instance->CentreItem(), before = Has().CountInBag(shown);
    Click("NUISuperBoxDlg/BN_CLOSE");
    // The close button only asks; the window stays until the question is answered.
    EXPECT_TRUE(ZelkW5SuperBoxUi::Instance->Shown());
    Agree();
    EXPECT_FALSE(ZelkW5SuperBoxUi::Instance->Shown());
    EXPECT_EQ(Has().CountInBag(shown), before + 1) << "the prize in the middle";
}

TEST_F(Services, TheWheelTakesACardAndIsNotStoppedByTyping)
{
    auto& window = *ZelkW5LotteryUi::Instance;
    Shop.Ask(AskLottery);
    EXPECT_EQ(window.ButtonState(), "S+ T- G- S2+ G2- C+");
    // Clicked without the long wait, since the keys below must arrive while the wheel is still
    // turning.
    Game.Click("UINewSuperBox/BN_Start");
    Game.Press(Key::Escape);
    // Typing is a static hook, so the old one is kept and put back after the key. Space pressed in
    // between must change nothing, while the same key further down, with the hook restored,
    // changes the state.
    const auto typing = std::exchange(ZelkW5Esc::Typing, [] { return true; });
    Game.Press(Key::Space);
    ZelkW5Esc::Typing = typing;
    EXPECT_EQ(window.ButtonState(), "S- T+ G- S2o G2- Co");

    Game.Press(Key::Space);
    EXPECT_EQ(window.ButtonState(), "S- To G- S2o G2- Co");
    Game.Until("the prize", [&] { return window.CentreItem() > 0; });
    const int32_t prize = window.CentreItem(), before = Has().CountInBag(prize);
    window.Points = [] { return 1500; };    // enough for another draw
    // With points for another draw at hand, a second click that reached a start button would set
    // the wheel going. So a wheel at rest shows that the double click took the prize and did no
    // more.
    Game.Play(SelfTests::Hands::DoubleClick("UINewSuperBox/BN_Get"));
    Game.Wait(1.5f);
    EXPECT_FALSE(window.Spin.Running()) << "the next one begins where this one was taken";
    EXPECT_EQ(Has().CountInBag(prize), before + 1);
    EXPECT_FALSE(Things::InBag(Things::LotteryCard));
}

// Delays the answer by hand: the flag for the prizes is cleared while the wheel turns and set
// again only after it has stopped.
TEST_F(Services, PrizesThatComeAfterTheWheelHasStoppedAreShownThen)
{
    auto& window = *ZelkW5LotteryUi::Instance;
    Shop.Ask(AskLottery);
    window.Points = [] { return 1500; };
    Click("BN_Start2");
    // A reference into the lottery's state, so that writing to it changes what the window reads.
    // The assertion on the exchange proves that the answer had already come and was really taken
    // back.
    bool& isHere = window.Lottery()->GotHit;
    ASSERT_TRUE(std::exchange(isHere, false));
    Game.Until("the wheel's stop", [&] { return !window.Spin17.Running(); });
    isHere = true;
    // Ring cells count from 0, so cell 15 is the sixteenth; together with the middle one that
    // makes the seventeen prizes.
    Game.Until("the prizes", [&] { return window.RingItem(15) > 0; }, 3);
    Click("BN_Get2");
    EXPECT_EQ(window.ButtonState(), "S+ T- G- S2+ G2- C+");
}

TEST_F(Services, TheWheelsPrizeSurvivesAChangeOfTheMap)
{
    auto& window = *ZelkW5LotteryUi::Instance;
    Shop.Ask(AskLottery);
    Game.Click("UINewSuperBox/BN_Start");
    Game.Until("the prize", [&] { return window.CentreItem() > 0; });
    const int32_t prize = window.CentreItem(), before = Has().CountInBag(prize);
    // The map is changed with the prize still in the window and BN_Get never clicked, so the later
    // count shows that leaving hands it over.
    Game.Command(".goto 2");
    Game.Until("the other map", [&] { return Game.Client->Phase == Net::NetPhase::InWorld && !window.Shown(); });
    Game.Wait(2);
    EXPECT_EQ(Has().CountInBag(prize), before + 1);
    Shop.Ask(AskLottery);
    EXPECT_TRUE(window.Shown());
}

TEST_F(Services, SeventeenPrizesAreLaidOutAndThankedFor)
{
    auto& window = *ZelkW5LotteryUi::Instance;
    Shop.Ask(AskLottery);
    // One point below the price: 1499 must not start the seventeen draws, while 1500 does.
    window.Points = [] { return 1499; };
    Click("BN_Start2");
    EXPECT_FALSE(window.Spin17.Running());
    window.Points = [] { return 1500; };
    Click("BN_Start2");
    Game.Until("the prizes", [&] { return window.RingItem(15) > 0; });
    EXPECT_EQ(window.ButtonState(), "So T- G- S2- G2+ C+");
    // The last of the seventeen hits belongs in the middle, the others on the ring.
    EXPECT_EQ(uint32_t(window.CentreItem()), window.Lottery()->Hits17.back());

    Click("BN_Get2");
    ASSERT_TRUE(ZelkW5Modal::Current);
    // The thanks contain a tag on purpose. It has to come back in the records letter by letter
    // instead of being read as markup.
    ZelkW5Modal::Current->input->SetText("<b>Sağ ol");
    ZelkW5Modal::Current->Finish(true);
    Game.Wait(1);
    EXPECT_TRUE(window.AwardersText().starts_with("Alp\n"));
    EXPECT_TRUE(Game.Read("ListRecords").starts_with("<b>Sağ ol"));
    Game.Press(Key::Escape);
    EXPECT_FALSE(window.Shown());
}

TEST_F(Services, StonesCarryBackToWhereTheyWereSet)
{
    // Taken once for both stones. The second round starts where the first stone led, so its small
    // error counts against the same 1.5.
    const Engine::Vec2 home = Game.Client->Self->Pos2();
    for (const auto& [stone, record, go] : {std::tuple(Things::Stone, "MemorizeHere", "GotoHere"),
                                            std::tuple(Things::SevenWayStone, "Bn_Record_3", "Bn_Transfer_3")}) {
        Shop.Use(stone);
        Click(record);
        Agree();
        // Moves the player 8 units on the server. The assertion below wants more than 5 of them to
        // be seen by the client, or else a stone that does nothing could pass.
        Game.OnServer([](Server::Player& player) { player.GoTo(player.Scene, player.X + 8, player.Z); });
        Game.Wait(1);
        ASSERT_GT((Game.Client->Self->Pos2() - home).Length(), 5);
        Shop.Use(stone);
        Click(go);
        EXPECT_LT((Game.Client->Self->Pos2() - home).Length(), 1.5f) << stone;
    }
    // With both windows open, Escape closes the one opened last and leaves the other.
    Shop.Use(Things::SevenWayStone);
    Shop.Use(Things::Stone);
    Game.Press(Key::Escape);
    EXPECT_FALSE(ZelkW5TransferUi::Instance->OneOpen());
    EXPECT_TRUE(ZelkW5TransferUi::Instance->MulOpen());
}

TEST_F(Services, UnbindingFreesAnItemAndItsCostGoesWithIt)
{
    const auto& window = *ZelkW5UnbindUi::Instance;
    Shop.Ask(AskUnbind);
    Shop.Use(Things::Mail);
    EXPECT_TRUE(Things::InBag(Things::Mail)) << "it isn't bound";
    Shop.Use(Things::Sword);
    EXPECT_EQ(window.CostText(), "60");
    // Button 1 takes the item out of the cell again, and its cost has to vanish with it.
    Click("W5BagCoz/item_0", 1);
    EXPECT_EQ(window.CostText(), "");

    Shop.Use(Things::Sword);
    // A left click lifts the item onto the pointer. Closing the window at that moment must bring
    // it back to the bag rather than lose it.
    Click("W5BagCoz/item_0");    // it hangs on the pointer
    Click("W5BagCoz/BN_close");
    Game.Press(Key::B);
    Game.Wait(1);
    EXPECT_TRUE(Things::InBag(Things::Sword));
    Game.Press(Key::B);
    Shop.Ask(AskUnbind);

    Shop.Use(Things::Sword);
    Click("BN_unbind");
    Game.Press(Key::Escape);
    Game.Wait(1);
    EXPECT_FALSE(window.Open());
    // Asserted, not expected, because the next line reads through the result.
    ASSERT_TRUE(Things::InBag(Things::Sword));
    // 0 is the DealType of an item that is no longer bound.
    EXPECT_EQ(Things::InBag(Things::Sword)->DealType, 0);
}

// Runs two services in a row: the sword's level goes into a reel, and the reel's level into the
// mail. The reel taken out in the first half is what the second half uses.
TEST_F(Services, ARefineLevelPassesThroughAReelToOtherEquipment)
{
    constexpr int32_t reel = 423201;
    auto& window = *ZelkW5ImpartUi::Instance;
    Shop.Ask(AskImpart);
    Shop.Use(Things::Sword);
    EXPECT_NE(window.CostText().find("323"), std::string::npos) << window.CostText();
    // A plain click lifts the mail onto the pointer, and the click on the second cell lays it
    // there. OK must then not even ask, and button 1 takes the mail back out.
    Game.Click(Shop.CellOf(Things::Mail));
    Game.Wait(1);
    Click("W5Aktarim_Aritma/ICON_ITEM_2");
    Click("W5Aktarim_Aritma/BN_OK");
    EXPECT_FALSE(ZelkMsgBallUi::Asks()) << "the mail would be used up, too";
    Click("W5Aktarim_Aritma/ICON_ITEM_2", 1);
    EXPECT_TRUE(Things::InBag(Things::Mail));
    Shop.Use(Things::DiscountCard);
    // The card halves the cost: 323 / 2 is 161.5, shown as 161.
    EXPECT_NE(window.CostText().find("161"), std::string::npos) << window.CostText();
    // Has to exist before the click, since it is asked afterwards what came in the meantime.
    const Heard heard;
    Click("W5Aktarim_Aritma/BN_OK");
    Agree();
    EXPECT_EQ(heard.Count(320), 1);
    Click("W5Aktarim_Aritma/ICON_ITEM_1", 1);

    // Asking for the second service has to close the window of the first.
    Shop.Ask(AskInherit);
    EXPECT_FALSE(window.ImpartOpen());
    Shop.Use(Things::Mail);
    Shop.Use(reel);
    Click("BN_IMPART");
    Agree();
    Click("BN_GUIBAO");
    ASSERT_TRUE(Things::InBag(Things::Mail));
    EXPECT_EQ(Things::InBag(Things::Mail)->Upgrade, 10);
    EXPECT_EQ(Things::InBag(Things::Mail)->Raw->EffectValue[0], 146);
    // Both sources are used up: the sword by filling the reel, the reel by giving its level to the
    // mail.
    EXPECT_FALSE(Things::InBag(reel) || Things::InBag(Things::Sword));
}

// Builds its own game instead of using the fixture, because the phone mode, the scale and the
// screen size are given when the game is made.
TEST(ServicesOnAPhone, BringTheBagAlong)
{
    PlayedGame game({.Phone = true, .Arguments = {"-zelkMobileMul", "1.87"}, .Screen = Engine::Vec2{1280, 576}});
    AtTheArtisan shop(game);
    const std::pair<Server::Artisan::Text, Ref<Box>> windows[] = {{AskUnbind, ZelkW5UnbindUi::Instance->WindowRect()},
                                                                  {AskImpart, ZelkW5ImpartUi::Instance->WindowRect(85)},
                                                                  {AskWarFlag, ZelkW5WarFlagUi::Instance->WindowRect()}};
    for (const auto& [service, window] : windows) {
        // Closes a bag left open by the window before, so that each service has to open it by
        // itself.
        if (game.Ui->Items->BagOpen())
            game.Press(Key::B);
        shop.Ask(service);
        const std::string& name = window->MyNode().Name;
        ASSERT_TRUE(game.Ui->Items->BagOpen()) << name;
        // Both rectangles are turned into screen coordinates through the same camera; only then
        // can their edges be compared. The window must end where the bag begins or earlier, and
        // not leave the screen on the left.
        const Engine::Rect at = ZelkW5Mobil::ScreenRect(window, game.Ui->UiCamera()),
                           bag = ZelkW5Mobil::ScreenRect(&game.See("W5Canta"), game.Ui->UiCamera());
        EXPECT_LE(at.Right(), bag.X) << name;
        EXPECT_GE(at.X, 0) << name;
    }
}

TEST_F(Services, WhatLiesInAWindowIsInTheBagAfterALogin)
{
    Shop.Ask(AskImpart);
    Shop.Use(Things::Sword);
    // The player leaves with the sword still in the window, without closing it or taking the sword
    // out.
    Game.Leave();
    Game.Enter();
    Game.Wait(1);
    EXPECT_TRUE(Things::InBag(Things::Sword));
    EXPECT_FALSE(ZelkW5ImpartUi::Instance->ImpartOpen());
}

TEST_F(Services, ARollOfAWarFlagCountsOnlyOnceItIsSaved)
{
    const auto& window = *ZelkW5WarFlagUi::Instance;
    Shop.Ask(AskWarFlag);
    Shop.Use(Things::Sword);
    EXPECT_TRUE(Things::InBag(Things::Sword)) << "neither taken nor worn";
    Shop.Use(Things::Flag);
    EXPECT_EQ(window.Score, 920);
    // A level is 100 points, so 1000 - 920 = 80 are missing to the next one.
    EXPECT_NE(window.LevelTip().find("80"), std::string::npos) << window.LevelTip();
    Click("BN_FEED");
    Click("W5SavasYazit/BN_CANCEL");
    EXPECT_EQ(window.NewView(), "=|=|=|=|=|");

    Click("BN_FEED");
    // Kept from the module's last answer, as the saved score must be this roll and not a new one.
    const float rolled = Game.Modules().WarFlag->Last->Score;
    Game.Wait(2);    // the server has told again what lies in the window
    EXPECT_TRUE(window.SaveShown());
    Click("W5SavasYazit/BN_SAVE");
    EXPECT_TRUE(window.FeedShown());
    EXPECT_EQ(window.Score, rolled);
    // A solid star stands for two levels and a line star for one. The flag starts at 920, level 9:
    // a roll of 870 would give 8 and stays at 9, while 1040 gives 10.
    EXPECT_EQ(2 * window.SolidStars() + window.LineStars(), std::max(9, int32_t(rolled) / 100)) << "a level is never lost";

    // The price steps up between 20 and 21 of the last argument.
    EXPECT_EQ(ZelkW5WarFlagUi::CostOf(3, 10, 20), 10);
    EXPECT_EQ(ZelkW5WarFlagUi::CostOf(3, 10, 21), 15);
    // A best score of zero or less is replaced by 775, so both values must rank 900 alike.
    for (const float best : {0.0f, -5.0f})
        EXPECT_EQ(ZelkW5WarFlagUi::Ranking(900, best), ZelkW5WarFlagUi::Ranking(900, 775)) << best;
}

TEST_F(Services, ATapInLookModeInspectsAPlayerWhoseFigureWearsTheSame)
{
    Game.Press(Key::B);
    const uint32_t crid = Game.Join("<b>Selin").Link.SelfCrid;
    // The name at the end picks the second player, who is put 3 units away from her place and
    // dressed with a body and a right-hand item.
    Game.OnServer(
        [](Server::Player& her) {
            her.GoTo(her.Scene, her.X + 3, her.Z);
            AtTheArtisan::Dress(her, {160003, 280003});
        },
        "<b>Selin");
    Game.Wait(2);
    // Find's result is read through at once, so she must have reached the client by now; the wait
    // above is for that.
    const Ref<Game::ZelkAvatar> her = *Game.Client->Others.Find(crid);
    const auto figure = Items::ZelkEquipVisual::For(her);
    EXPECT_EQ(figure->PartAt(Items::ZelkDressPos::Body), "Shen_003");
    EXPECT_EQ(figure->PartAt(Items::ZelkDressPos::RightHand), "WuQi_003");

    auto& window = *ZelkW5InspectWin::Instance;
    // Aims one unit above her feet, so that the tap meets the figure and not the ground.
    const Engine::Vec3 seen = Game.Client->cam->WorldToScreen(her->MyNode().WorldPosition() + Engine::Vec3{0, 1, 0});
    Game.Press(Key::N);
    EXPECT_TRUE(window.Model.Looking());
    Game.Press(Key::Escape);
    EXPECT_FALSE(window.Model.Looking() || Game.Modules().PlayerInfo->LookCursorActive) << "who pressed it by accident gets out";
    Game.Press(Key::N);
    Game.Click(Engine::Vec2{seen.X, seen.Y});
    Game.Until("the window", [&] { return window.Win->IsShown(); });
    Game.Wait(1);
    // The tag in her name has to stand at the very start as plain letters.
    EXPECT_EQ(Game.Read("W5Incele/text_XingMing").find("<"), 0u);
    EXPECT_EQ(window.CellState(Items::ZelkDressPos::RightHand), "dolu");
    // Nothing was put in her left hand, so that cell shows its outline instead of an item.
    EXPECT_TRUE(window.SilhouetteShown(Items::ZelkDressPos::LeftHand));
    Game.Point(Game.See("W5Incele/Yuva_5"));
    Game.Until("the tooltip", [] { return ZelkW5ItemTip::ShownText().starts_with("Ayaz Asası"); });

    // One Escape has to end the window, its tooltip and the module's inspection together.
    Game.Press(Key::Escape);
    EXPECT_FALSE(window.Win->IsShown() || ZelkW5ItemTip::IsShown() || Game.Modules().PlayerInfo->InspectOpen);
}

TEST_F(Services, AnInspectionEndsWithoutAnAnswerAndTheTapHookWithTheWindows)
{
    Social::ZelkPlayerInfo& module = *Game.Modules().PlayerInfo;
    std::string why;
    // Nobody answers for this id. The inspection is still open after 7.5 seconds and gone after
    // 8.5, so its time limit lies between the two.
    ASSERT_TRUE(Taken(module.InspectPlayer(5, 999999), why));
    Game.Wait(7.5f);
    EXPECT_TRUE(module.InspectOpen);
    Game.Wait(1);
    EXPECT_FALSE(module.InspectOpen);

    ASSERT_TRUE(ZelkGameClient::LookTap);
    // LookTap is static and would outlive the windows it serves, so it has to be cleared when they
    // are destroyed. This comes last, as no window is left to use afterwards.
    ZelkW5Windows::Instance->MyNode().DestroyNow();
    EXPECT_FALSE(ZelkGameClient::LookTap);
}

TEST_F(Services, AClickOnTheGroundEndsLookingAtPlayers)
{
    ZelkW5InspectWin& window = *ZelkW5InspectWin::Instance;
    window.BeginLook();
    const auto& hero = Game.Client->Self;
    // A point on the ground beside the hero. The click there has to end the look mode and still
    // make the hero walk, so it isn't swallowed.
    const Engine::Vec3 ahead = hero->MyNode().WorldPosition() + Engine::Vec3{3, 0, 3};
    const Engine::Vec3 seen = Game.Client->cam->WorldToScreen(ahead);
    Game.Click(Engine::Vec2{seen.X, seen.Y});
    EXPECT_FALSE(window.Model.Looking());
    EXPECT_TRUE(hero->Moving());
}

TEST_F(Services, TheOwnFigureChangesWithWhatIsPutOnAndTakenOff)
{
    const auto figure = Items::ZelkEquipVisual::For(Game.Client->Self);
    // The parts seen before dressing are the measure: taking the mail off must bring back exactly
    // these.
    const std::vector<std::string> bare = figure->VisibleParts();
    Shop.Use(Things::Mail);
    EXPECT_EQ(figure->PartAt(Items::ZelkDressPos::Body), "Shen_003");
    EXPECT_EQ(figure->MissingBones, 0);
    std::string why;
    ASSERT_TRUE(Taken(Has().Unequip(Items::ZelkDressPos::Body), why)) << why;
    Game.Wait(1);
    EXPECT_EQ(figure->VisibleParts(), bare);
}

TEST_F(Services, AMonstersDropShinesAndIsPickedUp)
{
    constexpr int32_t fang = 440001;
    const auto ground = Items::ZelkGroundItems::Instance;
    Game.Command(".mob 12001");
    Game.Command(".kill");
    Game.Until("the drop", [&] { return !ground->Items.empty(); });
    // Waited for separately, because the effect may come later than the item itself.
    Game.Until("its shine", [&] { return ground->DropFxSpawned > 0; });
    std::string why;
    ASSERT_TRUE(Taken(ground->PickUp(ground->Items.begin()->second), why)) << why;
    Game.Until("the fang", [] { return Has().CountInBag(fang) == 1; });
}

}
