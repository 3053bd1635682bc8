/*
 * Plays buying, selling, storing, swapping, renting stalls and claiming rewards, from the hand on
 * the screen to the server's answer. Tests of the Trade fixture run twice, with modern and with
 * legacy windows, and differ mainly in the paths they click; the others build a game of their own.
 * Where two sides are needed, a second client joins and is driven through its modules instead of
 * its windows. Client state changes when messages arrive, so steps wait for their result before
 * the next one relies on it.
 */
#include "Engine/Core/Input.h"
#include "Engine/Core/SceneSearch.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/InputField.h"
#include "Features/Forge/ZelkRepair.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItemDb.h"
#include "Features/Trade/ZelkDepot.h"
#include "Features/Trade/ZelkGameShop.h"
#include "Features/Trade/ZelkGifts.h"
#include "Features/Trade/ZelkStall.h"
#include "Features/Trade/ZelkStallVisual.h"
#include "Features/Trade/ZelkTrade.h"
#include "Features/Trade/ZelkVip.h"
#include "Features/Trade/ZelkVipPet.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkCharacterPreview.h"
#include "Game/Units/ZelkLabel.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Hands.h"
#include "Server/Core/Company.h"
#include "Server/Items/Bag.h"
#include "Server/Items/Points.h"
#include "Server/Travel/Riding.h"
#include "Stage/PlayedGame.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Trade/ZelkDepotPasswordUi.h"
#include "UI/Trade/ZelkDepotUi.h"
#include "UI/Trade/ZelkMallUi.h"
#include "UI/Trade/ZelkShopUi.h"
#include "UI/Trade/ZelkStallClick.h"
#include "UI/Trade/ZelkStallSellUi.h"
#include "UI/Trade/ZelkStallUi.h"
#include "UI/Trade/ZelkTradeUi.h"
#include "UI/Trade/ZelkW5DepotUi.h"
#include "UI/Trade/ZelkW5MarketUi.h"
#include "UI/Trade/ZelkW5OnlinePrizeUi.h"
#include "UI/Trade/ZelkW5VipPetUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/ZelkGameUi.h"

#include <gtest/gtest.h>

using namespace Zelk;
using Items::ZelkInventory;
using UI::ZelkMsgBallUi;

namespace {

constexpr int32_t Herb = 424865, Sword = 150001, Purse = 50000;

/// Each test plays with the windows of the second generation, and with the legacy ones.
class Trade : public testing::TestWithParam<bool> {
protected:
    // Both kinds of money start at the same known sum, so a test can tell which purse was used:
    // merchants take from and pay into Money, while stalls, depot and trades move FreeMoney.
    Trade()
    {
        Game.OnServer([](Server::Player& player) {
            Server::Bag::Give(player, Herb, 12);
            Server::Bag::Give(player, Sword, 1);
            Server::Bag::Pay(player, Purse - int64_t(player.Who.Money));
            Server::Bag::PayFree(player, Purse - int64_t(player.Who.FreeMoney));
        });
        Game.Until("the items", [] { return Has().FirstInBag(Sword) && Has().FreeMoney == Purse; });
    }

    static ZelkInventory& Has() { return *ZelkInventory::Instance; }
    static bool Legacy() { return GetParam(); }

    // Takes one path for each generation of windows and uses the one of this run. An empty path
    // means that the other generation has no such button, so those calls are guarded by Legacy().
    void Click(std::string_view modern, std::string_view legacy, int button = 0)
    {
        Game.Wait(0.6f);    // windows have opened, and requests are no longer held back
        Game.Click(Legacy() ? legacy : modern, button);
        Game.Settle();
    }
    // What the right click does follows from the window that is open: it sells at a merchant,
    // stores in a depot, offers in a trade and lays out in a stall. An item of that kind must be
    // in the bag.
    void RightClickInBag(int32_t kind)
    {
        Game.Wait(0.6f);
        const auto item = Has().FirstInBag(kind);
        Game.Click(*Game.Ui->Items->FindCell(item->Panel, item->X, item->Y)->Rect(), 1);
        Game.Settle();
    }
    // A failing ASSERT leaves this helper and not the calling test, which then goes on to its own
    // checks without an answer having been given.
    void Yes()
    {
        ASSERT_TRUE(ZelkMsgBallUi::AnswerPending(true));
        Game.Wait(0.6f);
        Game.Settle();
    }

    // GetParam is already valid while the members are being built, so the game starts with the
    // windows of this run and is there when the constructor's body uses it.
    PlayedGame Game{{.Level = 20, .LegacyHud = GetParam(), .Company = true}};
    std::string Why;
};

TEST_P(Trade, BuysSellsBuysBackAndRepairsAtTheSmith)
{
    Game.Command(".shop 514 0");
    // This is a copy, so the price is still at hand after the purchase, when exactly that much
    // must be missing from Money.
    const auto goods = *Game.Ui->Shop->RowAt(0);
    const int32_t before = Has().CountInBag(goods.ItemId);
    Game.Wait(0.6f);
    Game.Click(*Game.Ui->Shop->GoodsCells[0]->Rect());
    Yes();
    EXPECT_EQ(Has().CountInBag(goods.ItemId), before + 1);
    EXPECT_EQ(Has().Money, Purse - goods.UnitPrice);

    RightClickInBag(Herb);
    Yes();
    EXPECT_EQ(Has().CountInBag(Herb), 0);
    Click("W5Dukkan/Sekme1", "buyback_btn");
    Game.Click(*Game.Ui->Shop->BuyBackCells[0]->Rect());
    Yes();
    EXPECT_EQ(Has().CountInBag(Herb), 12);

    Game.Command(".wear 300");
    // The estimate is taken before the repair, since afterwards nothing is left to reckon with.
    // The cost that comes back for the repair must be the same figure.
    const int64_t estimate = Game.Modules().Repair->Estimate(Repair::ZelkRepairKind::All);
    Click("TumunuOnar", "TumunuOnar");
    Yes();
    EXPECT_FALSE(Has().FirstInBag(Sword)->NeedsRepair());
    EXPECT_EQ(Game.Modules().Repair->LastRepair.value().Cost(), estimate);

    const int32_t errors = Has().TradeErrors;
    // Three sales go out without waiting for an answer, and the sword is named twice though the
    // fixture hands out one. The results are dropped; what matters is that the count of trade
    // errors stays where it was.
    for (const int32_t kind : {Herb, Sword, Sword})
        Has().ShopSell(Has().FirstInBag(kind)).Drop();
    Game.Wait(1);
    EXPECT_EQ(Has().TradeErrors, errors);
}

/// What the tip and the question say is what the server takes: it reckons for itself.
TEST_P(Trade, CriminalsPayAFifthMoreAndGetAFifthLess)
{
    Game.Command(".pk set 150");
    Game.Command(".shop 505");
    UI::ZelkShopUi& shop = *Game.Ui->Shop;
    // Multiplying before dividing loses less in whole numbers: 7 copper give 42 / 5 = 8, while 7 /
    // 5 * 6 would give 6.
    const int64_t price = shop.RowAt(0)->UnitPrice * 6 / 5;
    ASSERT_LT(price, 100) << "in copper alone";
    Game.Wait(0.6f);
    Game.Point(*shop.GoodsCells[0]->Rect());
    Game.Wait(0.6f);
    const std::string tip = Legacy() ? Game.Read("MalIpucu") : UI::ZelkW5ItemTip::ShownText();
    EXPECT_NE((" " + tip).find(std::to_string(price) + " Bakır"), std::string::npos) << price << " isn't in " << tip;
    Game.Click(*shop.GoodsCells[0]->Rect());
    const std::string question = Engine::FindAny<ZelkMsgBallUi>()->LastModal();
    EXPECT_NE(question.find(std::to_string(price) + " Bakır"), std::string::npos) << price << " isn't in " << question;
    Yes();
    EXPECT_EQ(Has().Money, Purse - price);

    // SellValue is asked while the player is a criminal, so the deduction is in it already and the
    // purse must grow by just that.
    const int64_t before = Has().Money, worth = UI::ZelkShopUi::SellValue(Has().FirstInBag(Herb));
    RightClickInBag(Herb);
    Yes();
    EXPECT_EQ(Has().Money, before + worth);
}

TEST_P(Trade, ATotalBeyond32BitsIsRefused)
{
    Game.Command(".shop");
    auto dear = *Game.Ui->Shop->RowAt(0);
    // The copied row gets a higher price: 2,200,000 x 1,000 = 2,200,000,000. That is beyond
    // 2,147,483,647, the most a signed 32-bit number holds, though an unsigned one could still
    // take it. Buys stays 0, so the refusal comes before a purchase is counted.
    dear.UnitPrice = 2'200'000;
    Game.Ui->Shop->SendCount(dear, 1000);
    EXPECT_EQ(Has().Buys, 0);
    EXPECT_EQ(UI::ZelkUiNotify::Recent().back().TextKey, "26806:D.45");
}

TEST_P(Trade, TheDepotKeepsItemsAndMoneyBehindItsPassword)
{
    Economy::ZelkDepot& depot = *Game.Modules().Depot;
    Game.Command(".depo");
    Click("W5Depo_Pencere/Sekme1", "PAGE_2");
    RightClickInBag(Herb);
    Game.Ui->Depot->MoveMoney(true, 12345);
    EXPECT_FALSE(Taken(depot.SetPassword("şifre"), Why)) << "it could never be typed again";
    ASSERT_TRUE(Taken(depot.SetPassword("Gz-7x q"), Why));
    Game.Settle();
    // Here Taken tells that the client let the request go out; it is the server that turns down
    // the empty old password. The next change names the right old one and succeeds, which shows
    // that this attempt altered nothing.
    EXPECT_TRUE(Taken(depot.ChangePassword("", "yeni", "yeni"), Why)) << "the server refuses it";
    Game.Settle();
    ASSERT_TRUE(Taken(depot.ChangePassword("Gz-7x q", "Kx9!", "Kx9!"), Why));
    Game.Settle();
    Game.Ui->Depot->CloseWindow();

    Game.Command(".depo");
    // The password from before the change is tried first and must leave the depot shut. Each
    // generation has its own field and button for it, so the two ways part here and meet again
    // below.
    if (Legacy()) {
        Game.Ui->DepotPassword->Type("Gz-7x q");
        Game.Ui->DepotPassword->Confirm();
    } else {
        UI::ZelkW5DepotUi::Instance->DialogFields().at(0)->SetText("Gz-7x q");
        UI::ZelkW5DepotUi::Instance->ClickDialogOk();
    }
    Game.Settle();
    EXPECT_FALSE(depot.IsOpen());
    Click("MesajKutusu/Tamam", "MesajKutusu/Tamam");
    // Typing without a click shows that closing the notice gives the focus back to the password
    // field.
    Game.Type("Kx9!");    // at once, as the notice asks for
    Game.Press(Engine::Key::Return);
    Game.Settle();
    ASSERT_TRUE(Game.Ui->Depot->Open());
    EXPECT_EQ(depot.DepotMoney, 12345);
    EXPECT_EQ(Has().FreeMoney, Purse - 12345);
    EXPECT_TRUE(Taken(depot.ClearPassword("Kx9!"), Why)) << Why;
    Game.Settle();
    EXPECT_FALSE(depot.HasPassword);
    // What was typed as a password must not turn up in the game's log.
    EXPECT_EQ(Game.Log().find("Kx9!"), std::string::npos);

    // The click alone changes nothing. The yes to the question adds one row of eight, from 32
    // places to 40.
    Click("W5Depo_Pencere/Genislet", "BTN_AddLine");
    EXPECT_EQ(depot.Slots, 32) << "a row is paid for good, so not without a question";
    Yes();
    EXPECT_EQ(depot.Slots, 40);

    Click("W5Depo_Pencere/D0_0", "DepotDlg/D0_0", 1);
    EXPECT_EQ(Has().CountInBag(Herb), 12);
    EXPECT_EQ(depot.IsOpen(), Legacy()) << "taking something out ends the first visit's guide";

    Game.Command(".depo");
    ASSERT_TRUE(Game.Ui->Depot->Open());
    Game.OnServer([](Server::Player& player) { player.GoTo(1, 456, 763); });
    Game.Until("the window closes with the scene", [&] { return !Game.Ui->Depot->Open(); });
}

TEST_P(Trade, TwoPlayersSwapOnlyOnceBothHaveConfirmed)
{
    Economy::ZelkTrade &mine = *Game.Modules().Trade, &theirs = *Game.Join("Bora", 2, 20).Trade;
    Game.Until("they see each other", [&] { return theirs.Link.FindPlayer("Alp") != 0; });
    const int64_t theirMoney = theirs.Items.FreeMoney;
    enum Step { Offered, Locked, Confirmed, Done };
    // The trade goes one step further in each round before the other side ends it. Done has to
    // come last, because it gives the herbs away and the rounds before it need them.
    for (const Step last : {Offered, Locked, Confirmed, Done}) {
        SCOPED_TRACE(last);
        // The same request sent again too soon counts as a double click, so a new round waits for
        // more than two seconds.
        Game.Wait(2.1f);
        EXPECT_TRUE(Taken(theirs.Request(mine.Link.SelfCrid), Why)) << Why;
        Game.Until("the question", [&] { return Game.Ui->Trade->AskOpen(); });
        Click("TicaretIstegi/Tamam", "TicaretIstegi/Tamam");
        RightClickInBag(Herb);
        Click("btnSelfMoney", "btnSelfMoney");
        // The 150 silver are cut to 99, and the 1 typed after the click replaces the 7 in the gold
        // field. That makes 10,000 + 9,900 = 19,900 copper, the sum the other side must see.
        Game.Ui->Trade->SetMoneyBoxFields("7", "150", "");
        Click("ParaKutusu/Altin", "ParaKutusu/Altin");
        Game.Type("1");
        Click("ParaKutusu/Tamam", "ParaKutusu/Tamam");
        Game.Until("the offer", [&] { return theirs.PeerMoney == 19900 && theirs.PeerOffer.size() == 1; });
        if (last >= Locked) {
            EXPECT_TRUE(Taken(theirs.Lock(), Why)) << Why;
            Click("btnSelfLock", "btnSelfLock");
        }
        if (last >= Confirmed)
            Click("btnSelfOk", "btnSelfOk");
        Game.Wait(0.2f);
        // In the round named Confirmed this player has already said yes when the other cancels,
        // and still nothing may move. Herbs and money change hands with the second yes.
        EXPECT_TRUE(last == Done ? Taken(theirs.Confirm(), Why) : Taken(theirs.Cancel(), Why)) << Why;
        Game.Until("the end", [&] { return !Game.Ui->Trade->Open() && !theirs.IsOpen(); });
        Game.Settle();
        EXPECT_EQ(Has().CountInBag(Herb), last == Done ? 0 : 12);
        EXPECT_EQ(theirs.Items.FreeMoney - theirMoney, last == Done ? 19900 : 0);
    }
    EXPECT_EQ(theirs.Items.CountInBag(Herb), 12);

    Game.Wait(2.1f);
    EXPECT_TRUE(Taken(theirs.Request(mine.Link.SelfCrid), Why)) << Why;
    Game.Settle();
    // Brings about both states at once: one player's request still waits for an answer while a
    // trade with another, who accepts by himself, is running. Leaving in this state must clear the
    // question as well as the mark on the offered sword.
    EXPECT_TRUE(Taken(mine.Request(mine.Link.FindPlayer("Tarkan")), Why)) << Why;
    Game.Until("a trade, and a question", [&] { return mine.IsOpen() && Game.Ui->Trade->AskOpen(); });
    EXPECT_TRUE(Taken(mine.AddItem(Has().FirstInBag(Sword)), Why)) << Why;
    Game.Leave();
    Game.Enter();
    EXPECT_FALSE(Game.Ui->Trade->AskOpen());
    EXPECT_FALSE(ZelkInventory::IsOffered(*Has().FirstInBag(Sword)));
}

TEST_P(Trade, WhoTradesCanSayYesToTheNextOneAfterwards)
{
    Economy::ZelkTrade &mine = *Game.Modules().Trade, &bora = *Game.Join("Bora", 2, 20).Trade,
                       &ceren = *Game.Join("Ceren", 2, 20).Trade;
    // Both requests wait side by side. Answering the first mustn't throw the second away, as that
    // one is accepted after the first trade has ended.
    for (Economy::ZelkTrade* const asker : {&bora, &ceren}) {
        Game.Until("he is seen", [&] { return asker->Link.FindPlayer("Alp") != 0; });
        EXPECT_TRUE(Taken(asker->Request(mine.Link.SelfCrid), Why)) << Why;
        Game.Until("the question", [&] { return mine.IsPending(asker->Link.SelfCrid); });
    }
    Click("TicaretIstegi/Tamam", "TicaretIstegi/Tamam");
    Game.Until("the trade with the first", [&] { return mine.PeerCrid == bora.Link.SelfCrid; });
    Game.Wait(1);
    // A yes during a running trade brings a notice and leaves the request in place, so the same
    // question can be answered once the trade is over.
    Game.Ui->Trade->AcceptPending();
    EXPECT_TRUE(UI::ZelkUiNotify::Find("Ticaret sürerken bu yapılamaz."));
    EXPECT_TRUE(Taken(bora.Cancel(), Why)) << Why;
    Game.Until("its end", [&] { return mine.IsIdle(); });
    Click("TicaretIstegi/Tamam", "TicaretIstegi/Tamam");
    Game.Until("the trade with the second", [&] { return mine.PeerCrid == ceren.Link.SelfCrid; });
}

TEST_P(Trade, ADoubleClickSaysYesToOneOfTwo)
{
    for (const uint32_t nobody : {900'001, 900'002})    // so that no trade begins between the clicks, as on a slow line
        Game.Ui->Trade->TestRequest(nobody, "Er");
    Game.Wait(1);
    // Two quick clicks on the same button may answer one request; the other must still be on show
    // afterwards.
    Game.Play(SelfTests::Hands::DoubleClick("TicaretIstegi/Tamam"));
    EXPECT_EQ(Game.Ui->Trade->AskShownFor(), 900'002u);
}

TEST_P(Trade, ADoubleClickLocksAndCompletes)
{
    Economy::ZelkTrade &mine = *Game.Modules().Trade, &theirs = *Game.Join("Bora", 2, 20).Trade;
    Game.Until("they see each other", [&] { return theirs.Link.FindPlayer("Alp") != 0; });
    EXPECT_TRUE(Taken(theirs.Request(mine.Link.SelfCrid), Why)) << Why;
    Game.Until("the question", [&] { return Game.Ui->Trade->AskOpen(); });
    Click("TicaretIstegi/Tamam", "TicaretIstegi/Tamam");
    Game.Until("the trade", [&] { return theirs.IsOpen(); });
    // The partner locks first, so that the player's own lock is the last thing needed before the
    // confirm button. The partner doesn't confirm, which keeps the trade from completing while the
    // flags are read.
    EXPECT_TRUE(Taken(theirs.Lock(), Why)) << Why;
    for (const auto& [button, isDone] : {std::pair("btnSelfLock", &mine.MyLocked), {"btnSelfOk", &mine.MyConfirmed}}) {
        Game.Wait(0.6f);
        // The second click must not take back what the first did: a button that toggled would
        // leave the flag false.
        for (int click = 0; click < 2; click++) {
            Game.Click(button);
            Game.Settle();
        }
        EXPECT_TRUE(*isDone) << button;
    }
}

TEST_P(Trade, WhatOneGivesMakesRoomForWhatHeGets)
{
    Economy::ZelkTrade& trade = *Game.Modules().Trade;
    // The bag is filled to the last cell, so the herb can come in only if the cell of the sword
    // that goes out counts as free. The partner offers, locks and confirms by himself, which is
    // why the steps below wait for him.
    Game.OnServer([](Server::Player& player) {
        while (Server::Bag::Give(player, Sword, 1) > 0) {}
    });
    Game.Until("a full bag", [] { return !Has().FreeBagCell(); });
    Game.Until("Tarkan", [&] { return trade.Link.FindPlayer("Tarkan") != 0; });
    EXPECT_TRUE(Taken(trade.Request(trade.Link.FindPlayer("Tarkan")), Why)) << Why;
    Game.Until("his herb", [&] { return trade.PeerOffer.size() == 1; });
    EXPECT_TRUE(Taken(trade.AddItem(Has().FirstInBag(Sword)), Why)) << Why;
    EXPECT_TRUE(Taken(trade.Lock(), Why)) << Why;
    Game.Until("his lock", [&] { return trade.PeerLocked; });
    EXPECT_TRUE(Taken(trade.Confirm(), Why)) << Why;
    Game.Until("the end", [&] { return trade.LastResult >= 0; });
    EXPECT_EQ(trade.LastResult, Protocol::Game::TradeResultCode::Done);
}

TEST(TradeOnAPhone, IsDoneByFingersAlone)
{
    PlayedGame game({.Level = 20, .Phone = true, .Screen = Engine::Vec2{1600, 720}});
    game.Command(".item 424865 12");
    Economy::ZelkTrade& theirs = *game.Join("Bora", 2, 20).Trade;
    game.Command(".tp 271 131");    // nobody else is there
    game.OnServer([](Server::Player& bora) { bora.PutAt(274, 132); }, "Bora");
    game.Until("they see each other", [&] { return theirs.Link.FindPlayer("Alp") != 0; });
    game.Wait(1);
    const auto tap = [&](const SelfTests::Hands::Spot& at) {
        game.Play(SelfTests::Hands::Tap(at));
        game.Wait(0.6f);
        game.Settle();
    };
    if (UI::ZelkW5Hud::Instance->MobileMenuOpen())    // a guide points into it
        UI::ZelkW5Hud::Instance->ToggleMobileMenu();
    const Engine::Vec3 place = game.Client->Others.At(theirs.Link.SelfCrid)->MyNode().WorldPosition();
    // The node's position is raised by one, from the feet to the waist, before the camera turns it
    // into a place on the screen, so the finger meets the figure and not the ground at its feet.
    const Engine::Vec3 waist = game.Client->cam->WorldToScreen(place + Engine::Vec3{0, 1, 0});
    tap(Engine::Vec2{waist.X, waist.Y});
    tap("OyuncuHedef/Etkilesim");
    tap(game.SeeText("Ticaret"));
    std::string why;
    ASSERT_TRUE(Taken(theirs.Accept(), why)) << why;
    game.Until("the trade", [&] { return game.Ui->Trade->Open(); });
    game.Wait(1);

    const auto herb = ZelkInventory::Instance->FirstInBag(Herb);
    tap(*game.Ui->Items->FindCell(herb->Panel, herb->X, herb->Y)->Rect());
    // With fingers there is no right click: a tap on the item opens a menu, and the action in it
    // lays the item into the trade.
    tap("M2EsyaMenusu/Islem");
    tap("btnSelfLock");
    ASSERT_TRUE(Taken(theirs.Lock(), why)) << why;
    game.Settle();
    tap("btnSelfOk");
    ASSERT_TRUE(Taken(theirs.Confirm(), why)) << why;
    game.Until("the swap", [&] { return theirs.Items.CountInBag(Herb) == 12; });
}

TEST(TradeOnAPhone, TakesAwayTheTooltipOfWhatIsWorn)
{
    PlayedGame game({.Level = 20, .Phone = true, .Screen = Engine::Vec2{1600, 720}});
    const int32_t hand = Items::ZelkItemDb::Get(Sword)->DressPos;
    Economy::ZelkTrade &mine = *game.Modules().Trade, &theirs = *game.Join("Bora", 2, 20).Trade;
    game.Until("he sees him", [&] { return mine.Link.FindPlayer("Bora") != 0; });
    game.Command(Base::Format(".item {0} 1", Sword));
    ZelkInventory& has = *ZelkInventory::Instance;
    std::string why;
    EXPECT_TRUE(Taken(has.EquipByRightClick(has.FirstInBag(Sword)), why)) << why;
    game.Until("the sword worn", [&] { return has.Equipped(hand) != nullptr; });
    if (UI::ZelkW5Hud::Instance->MobileMenuOpen())    // a guide points into it
        UI::ZelkW5Hud::Instance->ToggleMobileMenu();
    game.Press(Engine::Key::C);
    game.Wait(1);
    // The request goes out before the tooltip is opened, so the other's yes is the one thing
    // missing. The trade window then comes up while the tooltip is showing, which the test makes
    // sure of first.
    EXPECT_TRUE(Taken(mine.Request(mine.Link.FindPlayer("Bora")), why)) << why;
    game.Settle();
    game.Play(SelfTests::Hands::Tap(game.Ui->Items->FindCell(Items::ZelkPanels::Equipment, hand, 0)->Rect()));
    game.Wait(1);
    ASSERT_TRUE(UI::ZelkW5ItemTip::IsShown());
    EXPECT_TRUE(Taken(theirs.Accept(), why)) << why;
    game.Until("the trade", [&] { return game.Ui->Trade->Open(); });
    game.Wait(1);
    EXPECT_FALSE(UI::ZelkW5ItemTip::IsShown());
}

TEST_P(Trade, WhoAsksABeginnerIsToldThatHeHearsNothing)
{
    Game.Join("Bora", 2, Economy::ZelkTrade::RequestMinLevel - 1);
    Economy::ZelkTrade& mine = *Game.Modules().Trade;
    Game.Until("he sees him", [&] { return mine.Link.FindPlayer("Bora") != 0; });
    // The request is accepted even so, and a notice tells the player that the other won't hear it.
    // The number of such notices is kept, so that one more would be noticed after the other has
    // grown up.
    EXPECT_TRUE(Taken(mine.Request(mine.Link.FindPlayer("Bora")), Why));
    const auto timesTold = [] {
        return std::ranges::count(UI::ZelkUiNotify::Recent(), "TOO_YOUNG:T", &UI::ZelkUiNotify::Entry::TextKey);
    };
    const auto before = timesTold();
    EXPECT_GT(before, 0);

    Game.OnServer([](Server::Player& player) { player.SetLevel(Economy::ZelkTrade::RequestMinLevel); }, "Bora");
    Game.Wait(2.1f);    // the same request again is a double click
    EXPECT_TRUE(Taken(mine.Request(mine.Link.FindPlayer("Bora")), Why));
    EXPECT_EQ(timesTold(), before) << "he has grown up";
}

TEST_P(Trade, BuysAtAStallAndSellsFromItsOwn)
{
    Economy::ZelkStall& stall = *Game.Modules().Stall;
    UI::ZelkStallClick& world = *Game.Ui->StallClick;
    // A sign shows at a taken place, while bodies are drawn for free places too. One sign and as
    // many bodies as places mean that the scene is complete.
    Game.Until("the sign", [&] { return world.visual->ShownCount() == 1 && world.visual->BodyCount() == stall.Places.size(); });
    ASSERT_TRUE(world.TryStall(stall.Places[0].X, stall.Places[0].Z));
    Game.Until("the goods", [&] { return stall.BuyDialogOpen; });
    // The modern window asks for a yes in the price box, while the legacy one buys at the click
    // itself. The good costs 30 either way.
    Click("W5Tezgah_Alici/H0", "StallPlayerBuyDlg/M0_0");
    if (!Legacy())
        Click("StallSellInput/BTNOK", "");
    EXPECT_EQ(Has().FreeMoney, Purse - 30);
    Click("W5Tezgah_Alici/btnClose", "StallPlayerBuyDlg/btnClose");

    ASSERT_TRUE(world.TryStall(stall.Places[1].X, stall.Places[1].Z));
    Yes();
    Game.Until("the place", [&] { return stall.MyIndex == 1; });
    // Lays out the sword and the herbs, then opens the stall. The modern windows bring up a price
    // box for each good, hence the extra click that the legacy run doesn't need.
    const auto offerBoth = [&] {
        UI::ZelkStallSellUi::Instance->SetPrice(10000);
        for (const int32_t kind : {Sword, Herb}) {
            RightClickInBag(kind);
            if (!Legacy())
                Click("StallSellInput/BTNOK", "");
        }
        Click("BTNSTART", "Tezgâhı aç");
        ASSERT_EQ(stall.Mode, Economy::ZelkStallMode::Open);
    };
    offerBoth();
    // Editing an open stall in the legacy window gives its goods back to the bag, so they have to
    // be laid out a second time before a customer can find them.
    if (Legacy()) {
        Click("", "Düzenle");
        ASSERT_TRUE(stall.MyGoods().empty() && Has().FirstInBag(Sword)) << "where nobody would see it";
        offerBoth();
    }

    Economy::ZelkStall& customer = *Game.Join("Bora").Stall;
    Game.OnServer(
        [&](Server::Player& player) {
            Server::Bag::PayFree(player, Purse);
            player.PutAt(stall.Places[1].X + 3, stall.Places[1].Z);
        },
        "Bora");
    Game.Until("he sees the stall", [&] { return customer.Place(1).HasOwner(); });
    ASSERT_TRUE(Taken(customer.Browse(1), Why)) << Why;
    Game.Until("its goods", [&] { return customer.BuyDialogOpen; });
    EXPECT_TRUE(Taken(
        customer.Buy(*std::ranges::find(customer.Browsing, Sword, [](const auto& good) { return good.Item->ExcelId; })), Why))
        << Why;
    Game.Until("the sale", [&] { return stall.SellLog.size() == 1; });
    // 50,000 less the 30 for the purchase plus 10,000 for the sword make 59,970.
    EXPECT_EQ(Has().FreeMoney, Purse - 30 + 10000);

    constexpr uint32_t filler = Sword;
    // With a full bag, closing the stall can't hand back the unsold herbs, so they go into the
    // store instead. The wait for more than 20 pieces keeps the count from being read before the
    // filling shows on the client.
    Game.OnServer([](Server::Player& player) {
        while (Server::Bag::Give(player, filler, 1) > 0) {}
    });
    const int32_t least = 20;
    Game.Until("a full bag", [&] { return Has().CountInBag(filler) > least; });
    const int32_t many = Has().CountInBag(filler);
    EXPECT_TRUE(Taken(stall.Close(), Why)) << Why;
    Game.Until("the rest in the store", [&] { return stall.BakItems().size() == 1 && stall.MyGoods().empty(); });
    Game.OnServer([](Server::Player& player) { Server::Bag::Take(player, filler, 1); });
    Game.Until("room", [&] { return Has().CountInBag(filler) < many; });
    stall.TakeFromBak();
    // The 17 are the 12 herbs that lay in the stall and the 5 that came with the purchase at the
    // first one.
    Game.Until("and in the bag", [&] { return Has().CountInBag(Herb) == 17 && stall.BakItems().empty(); });
}

TEST(LegacyStall, ADoubleClickBuysOneGood)
{
    PlayedGame game({.Level = 20, .LegacyHud = true, .Company = true});
    game.OnServer([](Server::Player& player) { Server::Bag::PayFree(player, Purse); });
    Economy::ZelkStall& stall = *game.Modules().Stall;
    game.Until("the taken place", [&] { return stall.Place(0).HasOwner(); });
    ASSERT_TRUE(game.Ui->StallClick->TryStall(stall.Places[0].X, stall.Places[0].Z));
    game.Until("the goods", [&] { return stall.BuyDialogOpen; });
    game.Wait(0.6f);
    const size_t goods = stall.Browsing.size();
    // The list closes up after a sale, so both clicks find a good in the first cell. One may be
    // gone afterwards, not two.
    for (int click = 0; click < 2; click++) {
        game.Click("StallPlayerBuyDlg/M0_0");
        game.Wait(0.15f);    // by then the next one has moved up
    }
    game.Settle();
    EXPECT_EQ(stall.Browsing.size(), goods - 1);
}

TEST_P(Trade, AStallsAwningDoesNotCutThroughItsSign)
{
    const Economy::ZelkStallVisual& world = *Game.Ui->StallClick->visual;
    Game.Until("the taken place", [&] { return world.ShownCount() == 1 && world.BodyHalfSize(0); });
    Game.Settle();
    for (const char* part : {"Ad", "Zemin", "YuanBao"}) {
        const auto renderer = world.Shown(0)->FindDeep(part)->Find<Engine::Renderer>();
        // With a depth test of Always these parts are drawn whatever stands in front of them, so
        // the awning's geometry can't hide a piece of the sign. The material keeps the setting as
        // a float, hence the cast.
        EXPECT_EQ(renderer->Materials().at(0)->Float("_ZTest"), float(Engine::Compare::Always)) << part;
    }
}

TEST_P(Trade, WhoRevivesInTheSameSceneSeesItsStallsAgain)
{
    Economy::ZelkStall& stall = *Game.Modules().Stall;
    Game.Until("the taken place", [&] { return stall.Place(0).HasOwner(); });
    Game.Wait(1);
    // The target is the spot where he already stands, so he arrives in a scene that hasn't
    // changed. The client must know the owner of the place afterwards all the same.
    Game.OnServer([](Server::Player& player) { player.GoTo(player.Scene, player.X, player.Z); });
    Game.Settle();
    Game.Settle();    // what he asks for on arriving
    EXPECT_TRUE(stall.Place(0).HasOwner());
}

/// Who strolls past a stall would be meant in its place. Its keeper stays.
void SendStrollersAway(const Server::Player& player, const Economy::ZelkStallPlace& place)
{
    // Company is moved 40 to the side, and players who aren't company stay where they are. The
    // keeper is recognised by his number, which the place holds as a signed value, hence the cast.
    for (Server::Player* const other : player.World.Players())
        if (Server::IsCompany(*other) && int32_t(other->Crid) != place.Owner)
            other->PutAt(place.X + 40, place.Z);
}

TEST_P(Trade, APetLeavesTheStallUnderItToThePointer)
{
    const UI::ZelkStallClick& world = *Game.Ui->StallClick;
    const Economy::ZelkStallPlace& place = Game.Modules().Stall->Places.at(1);
    Game.OnServer([&](Server::Player& player) {
        Server::Riding::Hand(player, Server::Riding::FoxCub, Server::Riding::PetPlace);
        player.PutAt(place.X + 1.5f, place.Z);
        SendStrollersAway(player, place);
    });
    Engine::Ref<Game::ZelkNpc> pet;
    Game.Until("the pet", [&] {
        for (const auto& [crid, node] : Game.Client->Npcs)
            if (const auto npc = node->Find<Game::ZelkNpc>(); npc->isPet)
                pet = npc;
        return bool(pet);
    });
    Game.Wait(2);
    const Engine::Vec3 seen = Game.Client->cam->WorldToScreen(pet->MyNode().WorldPosition());
    UI::ZelkStallClick::PointerOverride = Engine::Vec2{seen.X, seen.Y};
    // The same figure is judged twice at the same spot. As a pet it lets the pointer through to
    // the stall; as an ordinary npc it covers the stall, and -1 means that no place is hovered.
    // The second round shows that it really stood in the way.
    for (const bool isPet : {true, false}) {
        pet->isPet = isPet;
        Game.Wait(0.3f);
        EXPECT_EQ(world.HoverIndex, isPet ? place.Index : -1);
    }
    // The override is static, so it would go on steering the pointer in the tests that follow.
    UI::ZelkStallClick::PointerOverride.reset();
}

TEST_P(Trade, WhoPointsAtAnAwningMeansItsStall)
{
    const UI::ZelkStallClick& world = *Game.Ui->StallClick;
    const Economy::ZelkStallPlace& place = Game.Modules().Stall->Places.at(1);
    Game.OnServer([&](Server::Player& player) {
        player.PutAt(place.X + 3, place.Z);
        SendStrollersAway(player, place);
    });
    Game.Until("its body", [&] { return bool(world.visual->BodyOf(1)); });
    Game.Wait(2);
    constexpr float awning = 2;
    // Aims two above the foot of the body, so the pointer meets the stall's upper part and not the
    // ground that it stands on.
    const Engine::Vec3 seen =
        Game.Client->cam->WorldToScreen(world.visual->BodyOf(1)->WorldPosition() + Engine::Vec3{0, awning, 0});
    UI::ZelkStallClick::PointerOverride = Engine::Vec2{seen.X, seen.Y};
    Game.Wait(0.3f);
    EXPECT_EQ(world.HoverIndex, 1);
    UI::ZelkStallClick::PointerOverride.reset();
}

/// It hangs high above the stall, and the ground behind it is far away.
class Stall : public testing::TestWithParam<std::tuple<int, bool>> {};
// This makes four runs: at the stall and 18 metres away, with a mouse and with a finger.
INSTANTIATE_TEST_SUITE_P(MetresAwayOnAPhone, Stall, testing::Combine(testing::Values(0, 18), testing::Bool()));

TEST_P(Stall, AClickOnItsSignOpensItOrWalksThere)
{
    const auto [away, isPhone] = GetParam();
    PlayedGame game({.Level = 20, .Phone = isPhone, .Company = true, .Screen = Engine::Vec2{1600, 720}});
    const UI::ZelkStallClick& world = *game.Ui->StallClick;
    const Economy::ZelkStall& stall = *game.Modules().Stall;
    game.Until("the taken place", [&] { return world.visual->ShownCount() == 1; });
    if (away > 0) {
        const Engine::Vec3 place = world.visual->Shown(0)->WorldPosition();
        game.Command(Base::Format(".tp {0:0} {1:0}", place.X + float(away), place.Z));
    }
    game.OnServer([&](Server::Player& player) { SendStrollersAway(player, stall.Places.at(0)); });
    game.Wait(1);
    const Engine::Vec3 sign = game.Client->cam->WorldToScreen(world.visual->Shown(0)->FindDeep("Zemin")->WorldPosition());
    if (UI::ZelkW5Hud::Instance->MobileMenuOpen())    // a guide points into it
        UI::ZelkW5Hud::Instance->ToggleMobileMenu();
    Engine::Vec2 at{sign.X, sign.Y};
    while (Game::ZelkLabel::At(game.Client->cam, at))    // a finger on somebody's name means him
        at.X -= 5;
    ASSERT_GE(world.SignAt(at), 0);
    game.Play(isPhone ? SelfTests::Hands::Tap(at) : SelfTests::Hands::Click(at));
    // From afar the click sends the player walking until a stall is in click range, and no goods
    // open on arrival. Up close the same click opens them.
    if (away > 0) {
        game.Until("the way there", [&] { return stall.InClickRange(stall.Nearest(stall.SelfPos())->Index); });
        game.Until("the end of the walk", [&] { return !game.Client->OnTheWay(); });
        game.Settle();
        EXPECT_FALSE(stall.BuyDialogOpen);
    } else {
        game.Until("its goods", [&] { return stall.BuyDialogOpen; });
    }
}

TEST(StallKeeper, LeavesItsSignToThePointer)
{
    PlayedGame game({.Level = 20});
    Economy::ZelkStall& keeper = *game.Join("Bora").Stall;
    const UI::ZelkStallClick& world = *game.Ui->StallClick;
    const Economy::ZelkStallPlace& place = game.Modules().Stall->Places.at(1);
    game.OnServer([&](Server::Player& player) { player.PutAt(place.X, place.Z - 5); });
    keeper.RentConfirmed(1);
    game.Until("the taken place", [&] { return world.visual->ShownCount() == 1; });
    game.Wait(1);
    const Engine::Vec3 sign = world.visual->Shown(1)->FindDeep("Zemin")->WorldPosition();
    const Engine::Vec3 seen = game.Client->cam->WorldToScreen(sign);
    const Engine::Ray ray = game.Client->cam->ScreenRay({seen.X, seen.Y});
    constexpr float waist = 1;
    // Solves the ray for the height of the keeper's waist: distance = (ground + 1 - origin height)
    // / vertical direction. With ground 0, a camera at 11 and a direction of -0.5 that is (0 + 1 -
    // 11) / -0.5 = 20. There the ray through the sign meets him too, so both lie under one
    // pointer. The ray must not be level, or there is no such distance.
    const Engine::Vec3 behind = ray.At((game.Client->HeightAt(place.X, place.Z) + waist - ray.Origin.Y) / ray.Direction.Y);
    game.OnServer([&](Server::Player& player) { player.PutAt(behind.X, behind.Z); }, "Bora");
    game.Until("him behind the sign", [&] { return bool(game.Client->PickPlayer({seen.X, seen.Y})); });

    // The keeper can be picked at this very spot, as the wait above has shown. A request for his
    // goods therefore means that the sign went before the figure.
    game.Click({seen.X, seen.Y});
    game.Until("a look at his goods", [&] { return world.ArrivedSends == 1; });
}

TEST_P(Trade, AStallOfAnUnknownKindStandsThereAllTheSame)
{
    Economy::ZelkStall& stall = *Game.Modules().Stall;
    const Economy::ZelkStallVisual& world = *Game.Ui->StallClick->visual;
    // Counts the meshes under the sign's node at place 0. There are none while the stall has a
    // model of its own; a kind without a model gets some there in place of a body.
    const auto partsOfTheFirst = [&] { return world.Shown(0)->All<Engine::MeshRenderer>().size(); };
    Game.Until("the taken place", [&] { return world.ShownCount() == 1 && world.BodyOf(0); });
    EXPECT_EQ(partsOfTheFirst(), 0u) << "it has a model";

    constexpr uint32_t unknown = 9;
    stall.Places[0].HoxId = unknown;
    // Taking the map away removes the signs and giving it back has them made again, so the changed
    // kind is read afresh. Changing HoxId alone isn't relied on to redraw a stall that already
    // stands.
    Game.Client->MapLoaded = false;
    Game.Until("nothing", [&] { return world.ShownCount() == 0; });
    Game.Client->MapLoaded = true;
    Game.Until("it again", [&] { return world.ShownCount() == 1; });
    EXPECT_FALSE(world.BodyOf(0));
    EXPECT_GT(partsOfTheFirst(), 0u);
}

TEST_P(Trade, TheMallSellsForEachOfItsCurrencies)
{
    Shop::ZelkGameShop& mall = *Game.Modules().Shop;
    if (!Legacy()) {
        Game.Press(Engine::Key::C);    // both windows show the one figure
        Game.Wait(1);
    }
    Game.Press(Engine::Key::P);
    Game.Until("the mall", [&] { return mall.IsOpen(); });
    // The coin belongs to the good, so goods.Coin tells which balance has to fall by three times
    // the price. The balance and the count are read before buying for that comparison.
    for (const int32_t tab : {1, 10, 11}) {
        SCOPED_TRACE(tab);
        const auto goods = mall.Tab(tab).at(0);
        const int64_t balance = mall.Balance(goods.Coin), held = Has().CountInBag(goods.ItemId());
        if (const auto& market = UI::ZelkW5MarketUi::Instance; !Legacy()) {
            Click("Kategori" + std::to_string(tab), "");
            Game.Click(*market->Cards[0].buy->Rect());
            // Two steps up from 1 give the same 3 that the legacy window is told directly.
            market->Step(2);
        } else {
            Game.Ui->Mall->ShowTab(tab);
            Click("", "Vitrin/Mal0");
            Game.Ui->Mall->SetCount(3);
        }
        Click("W5Market_Onay/Onayla", "Satın al");
        EXPECT_EQ(Has().CountInBag(goods.ItemId()), held + 3);
        EXPECT_EQ(mall.Balance(goods.Coin), balance - 3 * goods.Price);
    }
    if (const auto& market = UI::ZelkW5MarketUi::Instance; !Legacy()) {
        const auto goods = mall.Tab(1).at(0);
        // A negative payment adds points, enough for 100 pieces. The 250 entered below is cut to
        // 100, so the purchase can be paid for and goes out.
        Game.OnServer([&](Server::Player& player) { Server::Points::Pay(player, -100 * goods.Price); });
        market->Ask(goods);
        Click("W5Market_Onay/Kutu", "");
        Game.Type("5");
        EXPECT_EQ(market->ConfirmCount(), 5) << "the 1 that was there is replaced";
        market->TestSetCount("250");
        market->ConfirmBuy();
        // This is read before Settle: the question has closed and the answer hasn't come yet, so
        // the purchase is still pending.
        EXPECT_TRUE(!market->ConfirmOpen() && mall.BuyPending()) << "100 are sold at once";
        Game.Settle();
        Click("Kategori6", "");
        Click("W5Market_Pencere/DENE", "");
        EXPECT_EQ(market->Tries.size(), 1u);
        EXPECT_TRUE(market->RoomShown());
        EXPECT_TRUE(Zelk::Game::ZelkCharacterPreview::Instance->Model());
    }
}

INSTANTIATE_TEST_SUITE_P(Windows, Trade, testing::Bool(), [](const auto& run) { return run.param ? "Legacy" : "Modern"; });

TEST(LegacyMall, SellsOnceAtADoubleClick)
{
    PlayedGame game({.Level = 20, .LegacyHud = true});
    Shop::ZelkGameShop& mall = *game.Modules().Shop;
    game.Press(Engine::Key::P);
    game.Until("the mall", [&] { return mall.IsOpen(); });
    game.Wait(1.5f);
    game.Click("Vitrin/Mal0");
    game.Wait(1.5f);
    const auto goods = game.Ui->Mall->Selected.value();
    const int64_t balance = mall.Balance(goods.Coin);
    // The button's place is taken once, so both clicks hit the same spot even if the window
    // changes after the sale.
    const SelfTests::Hands::Spot buy("Satın al");
    for (int press = 0; press < 2; press++) {
        game.Play(SelfTests::Hands::Click(buy));
        game.Settle();    // the answer comes in between
        game.Wait(0.1f);
    }
    EXPECT_EQ(mall.Balance(goods.Coin), balance - goods.Price);
}

TEST(LegacyStall, SellsNothingToTheDoubleClickThatOpensIt)
{
    PlayedGame game({.Level = 20, .LegacyHud = true, .Company = true});
    Economy::ZelkStall& module = *game.Modules().Stall;
    game.Command(".money 100000");
    game.Until("a stall", [&] { return module.Place(0).HasOwner(); });
    const auto open = [&] {
        std::string why;
        EXPECT_TRUE(Taken(module.Browse(0), why)) << why;
        game.Until("its wares", [&] { return game.Ui->Stall->Open() && game.Ui->Stall->Cells[0]->good; });
    };
    open();
    const SelfTests::Hands::Spot ware(game.Ui->Stall->Cells[0]->Rect());
    const size_t wares = module.Browsing.size();
    game.Ui->Stall->CloseWindow();
    game.Wait(1);
    game.Play(SelfTests::Hands::Click(ware));
    open();
    // The click before open() met the same spot with the window closed, so the first one here is
    // the second half of a double click and sells nothing. The next comes half a second later and
    // sells one ware.
    for (const size_t left : {wares, wares - 1}) {
        game.Play(SelfTests::Hands::Click(ware));
        game.Settle();
        EXPECT_EQ(module.Browsing.size(), left);
        game.Wait(0.5f);
    }
}

TEST(LegacyStall, SellsNothingThatHasJustMovedUnderAClick)
{
    PlayedGame game({.Level = 20, .LegacyHud = true, .Company = true});
    Economy::ZelkStall& module = *game.Modules().Stall;
    game.Command(".money 100000");
    game.Until("a stall", [&] { return module.Place(0).HasOwner(); });
    std::string why;
    ASSERT_TRUE(Taken(module.Browse(0), why)) << why;
    game.Until("its wares", [&] { return game.Ui->Stall->Open() && game.Ui->Stall->Cells[0]->good; });
    game.Wait(0.6f);
    const SelfTests::Hands::Spot ware(game.Ui->Stall->Cells[0]->Rect());
    const SelfTests::Hands::Spot next(game.Ui->Stall->Cells[1]->Rect());
    // After a sale the wares behind it move up, so another one now lies in the second cell. A
    // click there after 0.2 seconds is disregarded, and one after 0.6 seconds buys. The count in
    // left is taken after the first sale, so the difference is 0 and then 1.
    for (const float pause : {0.2f, 0.6f}) {
        game.Play(SelfTests::Hands::Click(ware));
        game.Settle();
        const size_t left = module.Browsing.size();
        game.Wait(pause);
        game.Play(SelfTests::Hands::Click(next));
        game.Settle();
        EXPECT_EQ(left - module.Browsing.size(), pause > 0.5f ? 1u : 0) << "another ware has just come there";
        // Without this pause the first click of the next round would itself come too soon after a
        // sale.
        game.Wait(0.6f);
    }
}

TEST(Mall, NamesEachListOfDressesAfterThoseWhoWearThem)
{
    PlayedGame game;
    for (const auto& [dress, list] : {std::pair(630001, "Dövüşçü Kostümleri"),
                                      {630002, "Muhafız Kostümleri"},
                                      {630003, "Şifacı Kostümleri"},
                                      {630004, "Gök Büyücüsü Kostümleri"},
                                      {630005, "Kızıl Büyücü Kostümleri"}}) {
        const int32_t wearers = Shop::ZelkGameShop::SuitProfessionOf(dress);
        // The profession serves as an index into the text ids, so a negative answer has to stop
        // the test before it is used.
        ASSERT_GE(wearers, 0) << dress;
        EXPECT_EQ(Game::ZelkTexts::Get(Shop::ZelkGameShop::SuitListTextIds[size_t(wearers)]), list);
    }
}

TEST(Rewards, CardPetPrizeAndGiftsReachThePlayer)
{
    PlayedGame game({.Level = 20});
    auto& modules = game.Modules();
    std::string why;
    game.Command(".item 610228 1");
    ASSERT_TRUE(Taken(modules.Vip->UseCardItem(610228), why)) << why;
    game.Until("the card", [&] { return modules.Vip->HasAnyCard() && modules.Vip->CanRemoteDepot(); });

    game.Command(".vippet add");
    game.Click("VipEvcilDugmesi");
    game.Wait(0.5f);
    game.Click("Satir0/BtnUse");
    game.Settle();
    // With the pet handed over, row 0 is spent, and row 1 can be used.
    EXPECT_FALSE(UI::ZelkW5VipPetUi::Instance->RowUsable(0));
    EXPECT_TRUE(modules.VipPet->Returns.empty()) << "the pet itself is the answer";
    EXPECT_TRUE(UI::ZelkW5VipPetUi::Instance->RowUsable(1));
    game.Click("VipVetDlg/BtnClose");

    Gifts::ZelkGifts& gifts = *modules.Gift;
    EXPECT_TRUE(Taken(gifts.OpenPrize(), why)) << why;
    game.Settle();
    game.Click("U5OdulRozet/Daire");
    EXPECT_FALSE(UI::ZelkW5OnlinePrizeUi::Instance->ClaimActive());
    // The first prize can't be claimed at once, but can after 61 seconds. Claiming it brings five
    // herbs and moves on to the next prize, whose PrizeMinutes is 5.
    game.Wait(61);
    game.Click("bn_lingqu");
    game.Until("the prize", [&] { return ZelkInventory::Instance->CountInBag(Herb) == 5 && gifts.PrizeMinutes == 5; });
    game.Wait(1);
    EXPECT_TRUE(UI::ZelkUiNotify::Find("toplam: 5")) << "the next prize, which is shown already, isn't his";

    EXPECT_TRUE(Taken(gifts.RequestBox(), why)) << why;
    EXPECT_TRUE(Taken(gifts.QueryOffline(), why)) << why;
    EXPECT_TRUE(Taken(gifts.TakeDailyGift(), why)) << why;
    EXPECT_TRUE(Taken(gifts.TakeDailyPay(), why)) << why;
    game.Settle();
    EXPECT_EQ(gifts.ClaimAll(), 1);
    game.Settle();
    EXPECT_TRUE(gifts.BoxPending().empty());
    EXPECT_EQ(gifts.OfflinePoolMinutes(), 480);
    EXPECT_NEAR(double(gifts.LastPay), 6848, 1);
    ZelkInventory& bag = *ZelkInventory::Instance;
    ASSERT_EQ(bag.CountInBag(gifts.DailyGiftItem), 1);
    // The potions are counted just before the gift is opened, so the three that come out of it can
    // be told from those already there. The gift itself must be used up.
    const int32_t potions = bag.CountInBag(412001);
    EXPECT_TRUE(Taken(bag.Use(bag.FirstInBag(gifts.DailyGiftItem)), why)) << why;
    game.Settle();
    EXPECT_EQ(bag.CountInBag(gifts.DailyGiftItem), 0);
    EXPECT_EQ(bag.CountInBag(412001), potions + 3) << "what is in it";

    game.Leave();
    game.Enter();
    // Progress lasts from one session to the next: the second prize is on show again, not the
    // first.
    game.Until("the prize that he waited for", [&] { return gifts.PrizeMinutes == 5; });
    EXPECT_TRUE(UI::ZelkW5OnlinePrizeUi::Instance->Open());
}

TEST(Rewards, WhoUsesAThingReadsWhyNothingHappens)
{
    PlayedGame game({.Level = 20});
    const struct {
        int32_t Thing;
        const char* Told;
    } cases[] = {{590208, "kâtibin defterinde"}, {590471, "Aile penceresinde"}, {Herb, "bir işe yaramıyor"}};
    for (const auto& [thing, told] : cases) {
        game.Command(Base::Format(".item {0} 1", thing));
        game.Until("the thing", [&, id = thing] { return ZelkInventory::Instance->CountInBag(id) == 1; });
        // Use must refuse each of these things, and a piece of the notice is enough to tell the
        // three reasons apart.
        EXPECT_FALSE(ZelkInventory::Instance->Use(ZelkInventory::Instance->FirstInBag(thing)));
        game.Settle();
        EXPECT_TRUE(UI::ZelkUiNotify::Find(told)) << thing;
    }
}

}
