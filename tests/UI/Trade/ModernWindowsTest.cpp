/*
 * Plays the modern trading windows with simulated clicks, keys and taps in a running game, then
 * checks what the windows, the client modules and the notices show. The fixture hands out herbs
 * and a fixed purse on the server and waits until the client has them, while the phone tests set
 * up games of their own. A test opens a window by command, key or module call, acts on it, and
 * lets the server's answer arrive before it judges. Fresh windows disregard quick input, so the
 * pauses of about 0.6 seconds are part of the flow.
 */
#include "Engine/Core/Input.h"
#include "Engine/Core/Scene.h"
#include "Engine/Render/Light.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkEquipVisual.h"
#include "Features/Items/ZelkGroundItems.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Trade/ZelkGifts.h"
#include "Features/Trade/ZelkVip.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Protocol/Game/Items/DepotMessages.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "Server/Items/Bag.h"
#include "Server/Items/Points.h"
#include "Stage/PlayedGame.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Trade/ZelkMallUi.h"
#include "UI/Trade/ZelkShopUi.h"
#include "UI/Trade/ZelkW5DepotUi.h"
#include "UI/Trade/ZelkW5MarketUi.h"
#include "UI/Trade/ZelkW5OnlinePrizeUi.h"
#include "UI/Trade/ZelkW5StallUi.h"
#include "UI/Trade/ZelkW5VipPetUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5MoneyRow.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

#include <gtest/gtest.h>

using namespace Zelk;
using Engine::Key;
using Items::ZelkInventory;

namespace {

// FullPurse is in copper. 10,000 copper make one gold and 100 make one silver, so the depot shows
// these 50,000 as 5/0/0.
constexpr int32_t HealingHerb = 424865, FullPurse = 50000;

class ModernTrade : public testing::Test {
protected:
    ModernTrade()
    {
        // The server pays the gap between the wanted purse and the present one, so tests start
        // with exactly 50,000 whatever a new player owns. The signed type lets that gap be
        // negative when he owns more.
        Game.OnServer([](Server::Player& player) {
            Server::Bag::Give(player, HealingHerb, 5);
            Server::Bag::PayFree(player, FullPurse - int64_t(player.Who.FreeMoney));
        });
        Game.Until("the herbs", [] { return Has().FirstInBag(HealingHerb) && Has().FreeMoney == FullPurse; });
    }

    static ZelkInventory& Has() { return *ZelkInventory::Instance; }
    // Button 1 is the right one, and a right click sends the herbs to whichever window is open.
    // The same helper therefore fills a stall and, in the test of the depot's tabs, a depot tab.
    // The herbs must be in the bag when it is called.
    void OfferHerbs()
    {
        Game.Wait(0.6f);
        const auto herbs = Has().FirstInBag(HealingHerb);
        Game.Click(*Game.Ui->Items->FindCell(herbs->Panel, herbs->X, herbs->Y)->Rect(), 1);
    }
    // Leaves the player with an open stall on place 1. The order is fixed: the place must be
    // rented before goods are accepted, and the price box confirmed before the start button.
    // ClickPriceOk takes the proposed price as it stands, which is 10,000 copper in the tests that
    // read it back.
    void OpenStall()
    {
        Economy::ZelkStall& module = *Game.Modules().Stall;
        EXPECT_TRUE(Taken(module.Rent(1), Why)) << Why;
        OfferHerbs();
        UI::ZelkW5StallUi::Instance->ClickPriceOk();
        Game.Click("W5Tezgah_Satici/BTNSTART");
        Game.Until("it is open", [&] { return module.Mode == Economy::ZelkStallMode::Open; });
    }

    PlayedGame Game{{.Level = 20, .Company = true}};
    std::string Why;
};

TEST_F(ModernTrade, APriceKeepsWithinItsLimitsAndFollowsItsGood)
{
    UI::ZelkW5StallUi& stall = *UI::ZelkW5StallUi::Instance;
    EXPECT_TRUE(Taken(Game.Modules().Stall->Rent(1), Why)) << Why;
    OfferHerbs();
    ASSERT_TRUE(stall.PriceShown());
    // The view ends with the currency, whether points may be chosen, and whether the fields can be
    // written. It begins with money and writable fields; the click on the points field turns that
    // into points and read-only.
    EXPECT_TRUE(stall.PriceView().ends_with("|para|puan-etkin|yazilir")) << stall.PriceView();
    // The open chat is a rival for the keyboard: if the click on the money caption didn't bring
    // the focus to the first price field, the 7 would land in the chat line.
    Game.Ui->Chat->Open();
    Game.Click("StallSellInput/edtPoint");
    EXPECT_TRUE(stall.PriceView().ends_with("|puan|puan-etkin|salt-okunur")) << stall.PriceView();
    Game.Click("StallSellInput/lblMoney");
    Game.Type("7");
    EXPECT_EQ(stall.FieldText(0), "7");
    EXPECT_FALSE(Game.Ui->Chat->Typing());
    // The fields are gold, silver and copper. Gold stops at 199,999 and silver at 99, an empty
    // field may stay empty, and a negative number becomes 0. The last kept values form the price
    // that the next check multiplies, so the order matters.
    for (const auto& [field, typed, kept] : {std::tuple(0, "250000", "199999"), {1, "150", "99"}, {2, "", ""}, {2, "-5", "0"}}) {
        stall.TypePrice(size_t(field), typed);
        EXPECT_EQ(stall.FieldText(size_t(field)), kept);
    }
    // One piece now costs 199,999 x 10,000 + 99 x 100 = 1,999,999,900 copper, and five cost
    // 9,999,999,500, which is 999,999 gold and 95 silver. A 32-bit sum would have wrapped at
    // 4,294,967,296.
    EXPECT_NE(stall.PriceView().find("999999"), std::string::npos) << "five pieces are more than 32 bits: " << stall.PriceView();

    // With points chosen and none entered the price is zero, so OK is refused and the box stays.
    // The refusal brings a message box, which has to go before the next clicks can reach the price
    // box.
    Game.Click("StallSellInput/chkPoint");
    Game.Click("StallSellInput/BTNOK");
    EXPECT_TRUE(stall.PriceShown()) << "nothing is given away";
    UI::ZelkMsgBallUi::HideBox();
    Game.Click("StallSellInput/chkMoney");
    Game.Click("StallSellInput/chkPoint");
    Game.Click("StallSellInput/edtPoint");    // which has the focus by now: the cursor would stand before its "0"
    Game.Type("40");
    Game.Press(Key::Return);
    ASSERT_TRUE(stall.Seller.At(0));
    EXPECT_EQ(std::pair(stall.Seller.At(0)->Money, stall.Seller.At(0)->Point), std::pair(0, 40));

    // The move to cell 7 opens the price box again. Escape gives up the pricing, and as the bag
    // has room the herbs leave the stall altogether. A second Escape must not close the sell
    // window.
    Game.Drag(*stall.SellCells[0]->Rect(), *stall.SellCells[7]->Rect());
    EXPECT_TRUE(stall.PriceShown() && stall.Seller.At(7)) << "a moved good is priced anew";
    Game.Press(Key::Escape);
    EXPECT_TRUE(stall.Seller.List.empty());
    Game.Press(Key::Escape);
    EXPECT_TRUE(stall.SellShown());

    OfferHerbs();
    // The tab drops out, and of the thirteen letters that remain the first ten are kept. Those ten
    // take 15 bytes in UTF-8, so letters and bytes mustn't be confused here.
    stall.SetStallName("Çarşı\tAğasının");
    EXPECT_EQ(stall.StallName(), "ÇarşıAğası");
    Game.Leave();
    Game.Enter();
    // The player left with a price box open and a good laid out, and neither may survive into the
    // next session. Instance is read anew, so nothing leans on the reference taken before leaving.
    EXPECT_FALSE(UI::ZelkW5StallUi::Instance->SellShown() || UI::ZelkW5StallUi::Instance->PriceShown());
    EXPECT_TRUE(UI::ZelkW5StallUi::Instance->Seller.List.empty());
}

TEST_F(ModernTrade, AGoodStaysAtItsPriceWhenAPressOnItRolls)
{
    UI::ZelkW5StallUi& stall = *UI::ZelkW5StallUi::Instance;
    EXPECT_TRUE(Taken(Game.Modules().Stall->Rent(1), Why)) << Why;
    OfferHerbs();
    stall.ClickPriceOk();
    ASSERT_TRUE(stall.Seller.At(0));
    const SelfTests::Hands::Spot cell(stall.SellCells[0]->Rect());
    // Slipping 15 sideways between press and release counts neither as a move nor as a removal:
    // the good stays in cell 0, no new price is asked for, and the proposed 10,000 copper remain.
    Game.Play(SelfTests::Hands::Drag(cell, cell.Screen + Engine::Vec2{15, 0}));
    ASSERT_TRUE(stall.Seller.At(0));
    EXPECT_EQ(stall.Seller.At(0)->Money, 10'000);
}

TEST_F(ModernTrade, AGoodThatFindsNoRoomInTheBagKeepsItsPlaceAndPrice)
{
    UI::ZelkW5StallUi& stall = *UI::ZelkW5StallUi::Instance;
    Economy::ZelkStall& module = *Game.Modules().Stall;
    OpenStall();
    EXPECT_TRUE(Taken(module.Reprepare(), Why)) << Why;
    Game.Until("it is prepared again", [&] { return module.Mode == Economy::ZelkStallMode::Preparing && stall.Seller.At(0); });
    Game.Command(Base::Format(".item 150001 {0}", Has().FreeBagCells()));
    ASSERT_EQ(Has().FreeBagCells(), 0);

    Game.Drag(*stall.SellCells[0]->Rect(), *stall.SellCells[7]->Rect());
    ASSERT_TRUE(stall.PriceShown() && stall.Seller.At(7));
    // With room in the bag Escape would send the herbs there, as the first test shows. Here they
    // have nowhere to go, so the move is taken back: cell 0 again, still priced, still 10,000.
    Game.Press(Key::Escape);
    ASSERT_TRUE(stall.Seller.At(0));
    EXPECT_TRUE(stall.Seller.At(0)->Priced);
    EXPECT_EQ(stall.Seller.At(0)->Money, 10'000);
}

TEST_F(ModernTrade, AnItemWithoutAPriceComesBackToTheHandThatLaidItIntoTheStall)
{
    UI::ZelkW5StallUi& stall = *UI::ZelkW5StallUi::Instance;
    EXPECT_TRUE(Taken(Game.Modules().Stall->Rent(1), Why)) << Why;
    Game.Wait(0.6f);
    const auto herbs = Has().FirstInBag(HealingHerb);
    // A left click picks the herbs up and the next one lays them into cell 3, unlike the right
    // click of OfferHerbs. Escape returns a good the way it came, so it must hang on the cursor
    // again and not lie in the bag.
    Game.Click(*Game.Ui->Items->FindCell(herbs->Panel, herbs->X, herbs->Y)->Rect());
    Game.Click(*stall.SellCells[3]->Rect());
    Game.Settle();
    ASSERT_TRUE(stall.PriceShown() && stall.Seller.At(3));
    Game.Press(Key::Escape);
    Game.Settle();
    EXPECT_EQ(UI::ZelkCursorItem::Held(), herbs);
    EXPECT_TRUE(stall.Seller.List.empty());
}

TEST_F(ModernTrade, AnOpenStallShowsTheNameThatTheGameGaveIt)
{
    UI::ZelkW5StallUi& stall = *UI::ZelkW5StallUi::Instance;
    Economy::ZelkStall& module = *Game.Modules().Stall;
    OpenStall();
    // One field serves two states. While the stall is open it shows the name that came from the
    // game; once the stall is being prepared again it is the player's to fill in and reads empty.
    ASSERT_TRUE(module.ClickOwnStall(module.MyIndex));
    Game.Until("its window", [&] { return stall.SellShown(); });
    EXPECT_EQ(Game.Read("W5Tezgah_Satici/editStallName"), "Alp Tezgâhı");
    EXPECT_TRUE(Taken(module.Reprepare(), Why)) << Why;
    Game.Until("it is prepared again", [&] { return module.Mode == Economy::ZelkStallMode::Preparing; });
    Game.Wait(0.6f);
    EXPECT_EQ(Game.Read("W5Tezgah_Satici/editStallName"), "");
}

TEST_F(ModernTrade, AStallPushedAsideByAnotherWindowFreesTheItems)
{
    Game.Until("a stall", [&] { return Game.Modules().Stall->Place(0).HasOwner(); });
    EXPECT_TRUE(Taken(Game.Modules().Stall->Browse(0), Why)) << Why;
    Game.Until("its window", [] { return UI::ZelkW5StallUi::Instance->BuyShown(); });
    // The depot closes the buy window without a click on its close button. Window and module each
    // keep a flag of their own, and both must fall, or the module would go on as if goods were
    // being browsed.
    Game.Command(".depo");
    EXPECT_FALSE(UI::ZelkW5StallUi::Instance->BuyShown());
    EXPECT_FALSE(Game.Modules().Stall->BuyDialogOpen);
}

TEST(Depot, AllTheGoldThatItTakesStandsBesideItsCaption)
{
    for (const bool phone : {false, true}) {
        PlayedGame game({.Phone = phone});
        game.Command(".depo");
        // 20,000,000,000 copper are 2,000,000 gold: more than 32 bits hold before the division,
        // and seven digits to draw after it. The message goes straight to the client, so nobody
        // has to own such a sum.
        game.OnServer([](Server::Player& player) { player.Send(Protocol::Game::DepotMessages::MoneyInit(20'000'000'000, 0)); });
        game.Wait(2);
        const auto letters = [&](const char* text) {
            return SelfTests::Judges::InkOnScreen(*game.See(text).MyNode().Find<UI::Label>());
        };
        EXPECT_EQ(game.Read("ParaSatiri/Altin"), "2000000");
        EXPECT_LT(letters("ParaSatiri/Ad").Right() + 3, letters("ParaSatiri/Altin").X) << (phone ? "on a phone" : "");
    }
}

TEST_F(ModernTrade, TheDepotsMoneyBoxOffersNoMoreThanThereIs)
{
    UI::ZelkW5DepotUi& depot = *UI::ZelkW5DepotUi::Instance;
    Game.Command(".depo");
    Game.Wait(0.6f);
    Game.Click("W5Depo_Pencere/Yatir");
    EXPECT_EQ(depot.MoneyBoxView(), "yatir|YATIR|GİRİLEN ALTIN|GİRİLEN PUAN|0/0/0|0");
    Game.Type("3");
    EXPECT_TRUE(depot.MoneyBoxView().ends_with("|3/0/0|0")) << "the keys write, they use no quick places";
    depot.TypeMoney(0, "0");
    depot.TypeMoney(1, "150");
    depot.TypeMoney(3, "999999999");
    EXPECT_TRUE(depot.MoneyBoxView().ends_with("|0/99/0|" + std::to_string(Game.Modules().Depot->PlayerPoints())));
    // 9 gold and the 99 silver left from before would make 99,900 copper, but the purse holds
    // 50,000. The deposit is cut down to that and appears in the depot as 5/0/0, with the 7 points
    // beside it.
    depot.TypeMoney(0, "9");
    depot.TypeMoney(3, "7");
    Game.Press(Engine::Key::Return);
    EXPECT_FALSE(Game.Ui->Chat->Typing());
    Game.Wait(0.6f);
    EXPECT_EQ(depot.LastCall, "DepositMoney(50000,7)");
    EXPECT_EQ(depot.MoneyView(), "5/0/0|7");
    UI::ZelkMsgBallUi::HideBox();

    Game.Point(*depot.MoneyZone);
    EXPECT_EQ(depot.TipShown(), UI::ZelkW5MoneyRow::MoneyTipText(5, 0, 0));
    EXPECT_GT(depot.TipBox->WorldCorners()[0].Y, depot.MoneyZone->WorldCorners()[2].Y) << "it would cover the points";

    Game.Click("W5Depo_Pencere/Cek");
    EXPECT_TRUE(UI::ZelkW5EscOrder::TopModalOpen());
    Game.Press(Key::Escape);
    EXPECT_EQ(depot.DialogKind(), "");
    EXPECT_TRUE(depot.Open());
    EXPECT_TRUE(UI::ZelkW5EscOrder::DepotWin.IsOpen()) << "windows beside the bag ask for it";

    Game.Wait(0.6f);
    Game.Click("W5Depo_Pencere/Yatir");
    Game.Type("5");
    Game.Press(Key::Return);
    EXPECT_EQ(UI::ZelkUiNotify::Recent().back().TextKey, "W5.DEPO.BOUND_MONEY") << "all free money lies in there by now";
}

TEST_F(ModernTrade, AMerchantSaysThatTheBagIsFull)
{
    Game.Command(".shop");
    const auto potion = *Game.Ui->Shop->RowAt(1);
    Game.OnServer([&](Server::Player& player) {
        // The potions are taken away first because a pile already begun could hold more of them
        // even with no cell free. The loop then gives single pieces until Give hands over none.
        Server::Bag::Take(player, uint32_t(potion.ItemId), 1000);
        while (Server::Bag::Give(player, 150001, 1) > 0) {}
    });
    Game.Until("a full bag", [&] { return Has().CanPutItemNum(potion.ItemId) == 0; });
    Game.Wait(1);    // what has come is told
    Game.Click(*Game.Ui->Shop->GoodsCells[1]->Rect());
    Game.Wait(0.6f);
    ASSERT_TRUE(UI::ZelkW5Modal::IsOpen()) << "potions are bought by the number";
    Game.Press(Key::Return);
    EXPECT_EQ(UI::ZelkUiNotify::Recent().back().TextKey, "1821:D.46");
}

TEST_F(ModernTrade, TheDepotsTabsAreBoughtOneAfterTheOther)
{
    // Pay takes points off and a negative sum adds them, so this sets the account to exactly
    // 150,000. The third tab costs 60,000, which leaves the 90,000 checked below.
    Game.OnServer([](Server::Player& player) { Server::Points::Pay(player, Server::Points::Of(player) - 150'000); });
    Game.Command(".depo");
    Game.Wait(0.6f);
    Game.Click(Game.SeeText("DEPO3"));
    Game.SeeText("Üçüncü sekme 60000 puan karşılığında açılsın mı?");
    Game.Click(*Engine::Ui::Box::Of(UI::ZelkMsgBallUi::BoxButton(true)->MyNode()));
    Game.Settle();
    EXPECT_EQ(Game.Modules().Depot->PlayerPoints(), 90'000);
    Game.Click(Game.SeeText("DEPO3"));
    OfferHerbs();
    Game.Settle();
    EXPECT_EQ(Game.Modules().Depot->Tab(2).size(), 1u);

    // The next session must still know both the purchase and the contents. Tabs count from zero,
    // so DEPO3 is Tab(2). DEPO4 asks with a price of its own, as buying one tab doesn't open the
    // next.
    Game.Leave();
    Game.Enter();
    Game.Command(".depo");
    Game.Wait(0.6f);
    EXPECT_EQ(Game.Modules().Depot->Tab(2).size(), 1u);
    Game.Click(Game.SeeText("DEPO4"));
    Game.SeeText("Dördüncü sekme 90000 puan karşılığında açılsın mı?");
}

TEST_F(ModernTrade, TheDepotsWordOnMoneyIsEnough)
{
    Game.OnServer([](Server::Player& player) {
        // The message alone brings the figures, 777 for the player and 49,223 for the depot.
        // Nothing moves on the server, so the client can have the 777 from nowhere else.
        player.Send(Protocol::Game::DepotMessages::MoneySuccess(/*deposited*/ 1, 777, 0, FullPurse - 777, 0));
    });
    Game.Settle();
    EXPECT_EQ(Has().FreeMoney, 777);
}

TEST_F(ModernTrade, TheMallLeavesNeitherLightNorTooltipBehind)
{
    UI::ZelkW5MarketUi& market = *UI::ZelkW5MarketUi::Instance;
    const auto lights = [] {
        return std::ranges::count(Engine::FindAll<Engine::Light>(), "W5Market_Isik",
                                  [](const auto& c) { return c->MyNode().Name; });
    };
    Game.Ui->Mall->Toggle();
    Game.Wait(1);
    EXPECT_EQ(lights(), 1);
    Game.Point(Game.See("W5Market_Pencere/Kart/Simge"));
    EXPECT_TRUE(UI::ZelkW5ItemTip::IsShown());
    // The pointer still rests on the icon when Escape comes, so the tooltip has to go because its
    // window does, not because the pointer left.
    Game.Press(Key::Escape);
    Game.Wait(1);
    EXPECT_FALSE(market.Shown() || UI::ZelkW5ItemTip::IsShown());
    EXPECT_EQ(market.KeenShown(), "");
    EXPECT_EQ(lights(), 0);
}

TEST_F(ModernTrade, EnterForWhatCoversAMallsCountBuysNothing)
{
    const UI::ZelkW5MarketUi& market = *UI::ZelkW5MarketUi::Instance;
    Game.Ui->Mall->Toggle();
    Game.Wait(1);
    const auto goods = market.Cards[0].goods.value();
    const int32_t before = Has().CountInBag(goods.ItemId());
    Game.Click(*market.Cards[0].buy->Rect());
    Game.Click("W5Market_Onay/Arti");
    UI::ZelkNoticeOut::Show(UI::ZelkUiNotify::Kind::Modal, "test", "The server closes soon.", "1");
    Game.Wait(0.5f);
    ASSERT_TRUE(UI::ZelkMsgBallUi::ModalOpen());

    Game.Press(Key::Return);
    Game.Settle();
    EXPECT_FALSE(UI::ZelkMsgBallUi::ModalOpen() || Game.Ui->Chat->Typing());
    // An invitation from another player covers the count next, and Return may not pass through it
    // to the purchase either. The ticket must be kept, since Withdraw on it takes the invitation
    // away again. After that the same key buys the two pieces that the plus button set.
    UI::ZelkW5Ticket invitation =
        UI::ZelkW5Modal::Show(UI::ZelkW5Windows::Instance->Scaled,
                              UI::ZelkW5Modal::FromOthers(Engine::Ui::Markup::Plain("Be my friend?"), [] {}, [] {}));
    Game.Wait(0.5f);
    Game.Press(Key::Return);
    Game.Settle();
    EXPECT_EQ(Has().CountInBag(goods.ItemId()), before);
    invitation.Withdraw();
    Game.Wait(0.5f);
    Game.Press(Key::Return);
    Game.Settle();
    EXPECT_EQ(Has().CountInBag(goods.ItemId()), before + 2);
}

TEST_F(ModernTrade, ADoubleClickPaysForNothingThatItHasBroughtUp)
{
    Shop::ZelkGameShop& mall = *Game.Modules().Shop;
    const auto purse = [&] { return Has().FreeMoney + mall.Balance(mall.Tab(1).at(0).Coin); };
    // Plays a double click whose first half opens a question. The box is shown once to note where
    // its answer button lies, then closed. The first click lands on that spot without a box, ask
    // opens the box again, and the second click hits the button at once. That must cost nothing,
    // while a click 0.6 seconds later must buy.
    const auto clickBeforeAndAfter = [&](const char* answer, const std::function<void()>& ask) {
        SCOPED_TRACE(answer);
        ask();
        Game.Wait(0.1f);
        const SelfTests::Hands::Spot there(answer);
        Game.Press(Key::Escape);
        Game.Wait(1);
        const int64_t before = purse();
        Game.Play(SelfTests::Hands::Click(there));
        ask();
        Game.Play(SelfTests::Hands::Click(there));
        Game.Settle();
        EXPECT_EQ(purse(), before);
        Game.Wait(0.6f);
        Game.Click(answer);
        Game.Settle();
        EXPECT_LT(purse(), before);
    };

    UI::ZelkW5StallUi& stall = *UI::ZelkW5StallUi::Instance;
    Game.Until("a stall", [&] { return Game.Modules().Stall->Place(0).HasOwner(); });
    EXPECT_TRUE(Taken(Game.Modules().Stall->Browse(0), Why)) << Why;
    Game.Until("its window", [&] { return stall.BuyShown(); });
    clickBeforeAndAfter("StallSellInput/BTNOK", [&] { stall.CellClick(*stall.BuyCells[0], /*right*/ false); });
    Game.Ui->Mall->Toggle();
    Game.Until("the mall", [&] { return mall.IsOpen(); });
    clickBeforeAndAfter("W5Market_Onay/Onayla", [&] { UI::ZelkW5MarketUi::Instance->Ask(mall.Tab(1).at(0)); });
}

TEST_F(ModernTrade, EnterForWhatCoversAStallsPriceBuysNothing)
{
    UI::ZelkW5StallUi& stall = *UI::ZelkW5StallUi::Instance;
    Game.Until("a stall", [&] { return Game.Modules().Stall->Place(0).HasOwner(); });
    EXPECT_TRUE(Taken(Game.Modules().Stall->Browse(0), Why)) << Why;
    Game.Until("its window", [&] { return stall.BuyShown(); });
    Game.Wait(0.6f);
    const int64_t money = Has().FreeMoney;
    Game.Click(*stall.BuyCells[0]->Rect());
    ASSERT_TRUE(stall.PriceShown());
    UI::ZelkNoticeOut::Show(UI::ZelkUiNotify::Kind::Modal, "test", "The server closes soon.", "1");
    Game.Wait(0.5f);
    Game.Press(Key::Return);
    EXPECT_FALSE(UI::ZelkMsgBallUi::ModalOpen() || Game.Ui->Chat->Typing());
    UI::ZelkW5Ticket invitation = UI::ZelkW5Modal::Show(
        stall.Scaled, UI::ZelkW5Modal::FromOthers(Engine::Ui::Markup::Plain("Be my friend?"), [] {}, [] {}));
    Game.Wait(0.5f);
    Game.Press(Key::Return);
    Game.Settle();
    // Return neither answers a question that comes from somebody else nor passes through it, so
    // the ticket is still open and the price box still waits below.
    EXPECT_TRUE(invitation.Open());
    ASSERT_TRUE(stall.PriceShown());
    EXPECT_EQ(Has().FreeMoney, money);

    invitation.Withdraw();
    Game.Wait(0.5f);
    Game.Press(Key::Return);
    Game.Settle();
    EXPECT_FALSE(stall.PriceShown());
    EXPECT_LT(Has().FreeMoney, money);
}

TEST(MallOnAPhone, ADressIsTriedBoughtAndWornByFingersAlone)
{
    constexpr int32_t dress = 630002, body = 17;
    PlayedGame game({.Level = 20, .Phone = true, .Screen = Engine::Vec2{1600, 720}});
    const UI::ZelkW5MarketUi& market = *UI::ZelkW5MarketUi::Instance;
    const auto tap = [&](const SelfTests::Hands::Spot& at) {
        game.Play(SelfTests::Hands::Tap(at));
        game.Wait(0.6f);
        game.Settle();
    };
    game.Ui->Mall->Toggle();
    game.Wait(1);
    tap(game.SeeText("MODA"));
    const Engine::Ui::Box& fit = game.See("W5Market_Pencere/DENE");
    tap(fit);
    EXPECT_EQ(market.Tries.at(body), dress);
    // The buy button is looked up as a sibling of the try-on button, so both belong to the same
    // card. A search by name alone might hit the button of another card.
    tap(*Engine::Ui::Box::Of(*fit.MyNode().Parent()->FindChild("AL")));
    // Starting from 1, plus, plus and minus give 2, 3 and 2. The two dresses bought this way are
    // needed below: one to put on and one to replace it.
    for (const auto& [sign, count] : {std::pair("Arti", 2), {"Arti", 3}, {"Eksi", 2}}) {
        tap(std::string("W5Market_Onay/") + sign);
        EXPECT_EQ(market.ConfirmCount(), count) << sign;
    }
    tap("W5Market_Onay/Onayla");
    tap("W5Market_Pencere/Kapat");
    EXPECT_EQ(ZelkInventory::Instance->CountInBag(dress), 2);

    game.Press(Key::B);
    game.Wait(1);
    for (int i = 0; i < 2; i++) {    // the second takes the place of the first
        const auto bought = ZelkInventory::Instance->FirstInBag(dress);
        tap(*game.Ui->Items->FindCell(bought->Panel, bought->X, bought->Y)->Rect());
        tap(game.SeeText("Kullan"));
        ASSERT_TRUE(ZelkInventory::Instance->Equipped(body));
        // Erid tells the two equal dresses apart. The bag holds one after both rounds, first 2 - 1
        // and then 1 - 1 + 1, because the dress that was worn comes back.
        EXPECT_EQ(ZelkInventory::Instance->Equipped(body)->Erid, bought->Erid);
        EXPECT_EQ(ZelkInventory::Instance->CountInBag(dress), 1);
    }
    EXPECT_EQ(Items::ZelkEquipVisual::For(game.Client->Self)->PartAt(Items::ZelkDressPos::Body), "Shen_004");
}

TEST(ShopOnAPhone, ASecondTapOnTheCountsAnswerChoosesNothingElse)
{
    PlayedGame game({.Phone = true, .Screen = Engine::Vec2{1600, 720}});
    game.Command(".shop");
    game.Wait(0.6f);
    const auto& goods = game.Ui->Shop->GoodsCells;
    game.Play(SelfTests::Hands::Tap(*goods[3]->Rect()));
    game.Wait(0.6f);
    ASSERT_TRUE(UI::ZelkW5Modal::IsOpen());
    // The place is worked out while the button is still there, because the first tap closes the
    // box it belongs to.
    const Engine::Vec2 ok =
        UI::ZelkW5Mobil::ScreenRect(UI::ZelkW5Modal::Current->ok->Rect(), UI::ZelkW5Modal::Current->ok->Rect()->CanvasCamera())
            .Center();
    game.Play(SelfTests::Hands::Tap(ok));
    // The second tap proves something only if a shop cell now lies where the answer was, so that
    // is made sure of first.
    const auto below = Engine::Ui::EventSystem::Current()->TopHit(ok).Node;
    ASSERT_TRUE(below && below->FindAbove<UI::ZelkShopCell>()) << "the question that follows hangs higher";
    game.Play(SelfTests::Hands::Tap(ok));
    ASSERT_TRUE(UI::ZelkMsgBallUi::AnswerPending(true));
    game.Settle();
    EXPECT_FALSE(UI::ZelkMsgBallUi::Asks() || UI::ZelkW5Modal::IsOpen());
}

TEST(ShopOnAPhone, ASecondTapOnAnAnswerBuysNothingBelowIt)
{
    PlayedGame game({.Level = 20, .Phone = true, .Screen = Engine::Vec2{1600, 720}});
    const ZelkInventory& has = *ZelkInventory::Instance;
    const auto tap = [&](const SelfTests::Hands::Spot& at) { game.Play(SelfTests::Hands::Tap(at)); };
    game.Command(Base::Format(".item {0} 5", HealingHerb));
    game.Command(".shop 514 0");
    game.Wait(0.6f);
    tap("EsyalariSat");    // in this mode goods are bought without a question
    game.Wait(0.6f);
    const auto herbs = has.FirstInBag(HealingHerb);
    tap(*game.Ui->Items->FindCell(herbs->Panel, herbs->X, herbs->Y)->Rect());
    game.Wait(0.6f);
    ASSERT_TRUE(UI::ZelkMsgBallUi::ModalOpen());
    const Engine::Vec2 ok = game.Ui->ScreenCenter(Engine::Ui::Box::Of(UI::ZelkMsgBallUi::BoxButton(true)->MyNode()));
    tap(ok);
    const auto below = Engine::Ui::EventSystem::Current()->TopHit(ok).Node;
    const auto good = below ? below->FindAbove<UI::ZelkShopCell>() : nullptr;
    ASSERT_TRUE(good && good->row);
    // The first tap comes right after the answer and must buy nothing. By the second, more than
    // half a second has passed and one piece is bought, which shows that the cell was there to be
    // hit.
    for (const int32_t bought : {0, 1}) {
        tap(ok);
        game.Wait(0.5f);
        game.Settle();
        EXPECT_EQ(has.CountInBag(good->row->ItemId), bought);
    }
    EXPECT_EQ(has.CountInBag(HealingHerb), 0);
}

TEST_F(ModernTrade, ADraggedPrizeStaysUntilItIsShownAgain)
{
    UI::ZelkW5OnlinePrizeUi& prize = *UI::ZelkW5OnlinePrizeUi::Instance;
    prize.FirstOpen();
    Game.Settle();
    Game.Click("U5OdulRozet/Daire");
    Game.Wait(0.5f);
    EXPECT_EQ(prize.CellIcons(), 2);
    const Engine::Vec2 home = prize.ItemRect()->Position();
    // The drag has to move the window by more than 100, so that its return home can't be mistaken
    // for never having moved.
    Game.Drag(Game.See("lb_getPrizeTime"), Game.See("VipEvcilDugmesi"));
    Game.Wait(0.5f);
    EXPECT_GT(prize.ItemRect()->Position().Y, home.Y + 100);
    Game.Click("bn_up");
    Game.Click("U5OdulRozet/Daire");
    EXPECT_EQ(prize.ItemRect()->Position(), home);
}

TEST_F(ModernTrade, AGrownPetSellsSuppliesAnywhere)
{
    Game.Command(".item 660600 1");
    ASSERT_TRUE(Taken(Has().Use(Has().FirstInBag(660600)), Why)) << Why;
    Game.Settle();
    Game.Command(".vippet grow 2500");
    Game.Click("VipEvcilDugmesi");
    Game.Wait(0.5f);
    Game.Click("Satir3/BtnUse");
    Game.Until("its shop", [&] { return Game.Ui->Shop->Open(); });
    const auto goods = *Game.Ui->Shop->RowAt(0);
    const int32_t before = Has().CountInBag(goods.ItemId);
    Game.Command(".money 10000");
    Game.Ui->Shop->SendCount(goods, 1);
    Game.Until("the goods", [&] { return Has().CountInBag(goods.ItemId) == before + 1; });
    EXPECT_TRUE(UI::ZelkW5VipPetUi::Instance->RowUsable(3));
}

TEST_F(ModernTrade, ASecondPetDoesntTakeTheGrownOnesPlace)
{
    for (int pet = 0; pet < 2; pet++) {
        Game.Command(".item 660600 1");
        // The result is dropped because the second use may be refused. What counts is checked
        // after the loop: one of the two items is still in the bag, and the pet in place is still
        // above level 1.
        Has().Use(Has().FirstInBag(660600)).Drop();
        Game.Settle();
        Game.Command(".vippet grow 2500");
    }
    EXPECT_TRUE(Has().FirstInBag(660600));
    EXPECT_GT(Game.Modules().VipPet->Pet()->Level, 1);
}

TEST_F(ModernTrade, GameMastersSetPrivilegesAndGifts)
{
    const Vip::ZelkVip& vip = *Game.Modules().Vip;
    const Gifts::ZelkGifts& gifts = *Game.Modules().Gift;
    int expiries = 0;
    const auto expired = Game.Modules().Vip->Expired.Subscribe([&] { expiries++; });
    // Each step pairs a command with what must hold after it, and the order is part of the test.
    // The level set first is what .vip 0 lets expire, .vip clear needs the card of the step
    // before, and the 60 offline minutes go into an emptied pool from which 100 are then taken.
    // One day is 86,400 seconds, give or take 300.
    const std::pair<const char*, std::function<bool()>> steps[] = {
        {".vip 3 1", [&] { return vip.Level == 3 && std::abs(vip.SecondsLeft() - 86400) < 300; }},
        {".vip 0", [&] { return vip.Level == 1 && expiries == 1; }},
        {".vip card 1 60", [&] { return vip.ActiveCard() == 1 && vip.CardMinutes[1] == 60; }},
        {".vip clear", [&] { return !vip.HasAnyCard(); }},
        {".hediye sifirla", [&] { return gifts.OfflineKnown && gifts.OfflinePool == 0; }},
        {".hediye cevrimdisi 60", [&] { return gifts.OfflinePoolMinutes() == 60; }},
        {".hediye sihir 100", [&] { return gifts.OfflinePool == 60 * gifts.OfflinePerMinute() - 100; }},
        {".hediye ver 454 2", [&] { return gifts.BoxHint; }},
        {".loot 16018", [] { return Items::ZelkGroundItems::Instance->Spawned > 0; }},
        {".clear", [] { return Has().CountInBag(HealingHerb) == 0; }}};
    // The state is checked beforehand too, so a command without effect can't pass because its
    // result already held.
    for (const auto& [command, holds] : steps) {
        EXPECT_FALSE(holds()) << "before " << command;
        Game.Command(command);
        EXPECT_TRUE(holds()) << command;
    }
}

}
