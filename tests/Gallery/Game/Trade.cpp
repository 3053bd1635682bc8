/*
 * Plays the shop, depot, player trade, mall, stall, prize and pet windows, many in both the
 * current and the legacy interface. Stock first gives the player goods and money on the server and
 * hands back the herbs as the client knows them; the depot, trade and stall functions then work
 * with that item. Steps that can be refused go through Must, which throws and so ends the play at
 * once. Page wraps the functions to clear hints and notices after the last step.
 */
#include "Features/Items/ZelkInventory.h"
#include "Features/Trade/ZelkDepot.h"
#include "Features/Trade/ZelkGifts.h"
#include "Features/Trade/ZelkStall.h"
#include "Features/Trade/ZelkTrade.h"
#include "Features/ZelkSystemSet.h"
#include "Gallery/GamePage.h"
#include "Game/Client/ZelkGameClient.h"
#include "Server/Core/GameWorld.h"
#include "Server/Items/Bag.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Trade/ZelkMallUi.h"
#include "UI/Trade/ZelkTradeUi.h"
#include "UI/Trade/ZelkW5DepotUi.h"
#include "UI/Trade/ZelkW5MarketUi.h"
#include "UI/Trade/ZelkW5OnlinePrizeUi.h"
#include "UI/Trade/ZelkW5StallUi.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"
#include "UI/ZelkGameUi.h"

using namespace Zelk;
using Gallery::Must;
using UI::ZelkW5StallUi;

namespace {

// Both have company, since the trade needs another player to be found by name.
const PlayOptions Adult{.Level = 20, .Company = true}, Legacy{.Level = 20, .LegacyHud = true, .Company = true};

// Gives one piece of three kinds, twelve of 424865, and money. The settling has to come before the
// lookup: the goods are given on the server, while the item returned is looked up in the client's
// inventory.
Items::ItemPtr Stock(PlayedGame& game)
{
    game.OnServer([](Server::Player& player) {
        for (const uint32_t kind : {150003, 280003, 430001, 424865})
            Server::Bag::Give(player, kind, kind == 424865 ? 12 : 1);
        Server::Bag::PayFree(player, 1234567);
    });
    game.Settle();
    return Items::ZelkInventory::Instance->FirstInBag(424865);
}

void Smith(PlayedGame& game)
{
    game.Command(".shop 514 0");
    game.Wait(1);
}

void Depot(PlayedGame& game)
{
    const auto herbs = Stock(game);
    game.Command(".depo");
    Must(game.Modules().Depot->Deposit(herbs));
    game.Wait(1);
}

// Goes through a trade in its order: ask, wait until the other side has offered something, lay the
// herbs and money, then lock. Waiting for the offer also means that the picture shows goods on
// both sides.
void Trade(PlayedGame& game)
{
    const auto herbs = Stock(game);
    Economy::ZelkTrade& trade = *game.Modules().Trade;
    Must(trade.Request(trade.Link.FindPlayer("Tarkan")));
    game.Until("the trade", [&] { return !trade.PeerOffer.empty(); });
    Must(trade.AddItem(herbs));
    Must(trade.SetMoney(12345));
    Must(trade.Lock());
    game.Wait(1);
}

void Mall(PlayedGame& game)
{
    game.Ui->Mall->Toggle();
    game.Wait(1.5f);
}

void Browse(PlayedGame& game)
{
    Stock(game);
    game.Wait(2);
    Must(game.Modules().Stall->Browse(0));
    game.Wait(1);
}

// Serves both interfaces. The current stall window need not exist, as in the legacy one, and then
// the herbs are not placed and the rented stall is shown as it is.
void Sell(PlayedGame& game)
{
    const auto herbs = Stock(game);
    Must(game.Modules().Stall->Rent(1));
    game.Wait(1);
    if (ZelkW5StallUi::Instance)
        ZelkW5StallUi::Instance->Seller.Place(herbs, 0);
    game.Wait(1);
}

void OfferHerbs(PlayedGame& game)
{
    const auto herbs = Stock(game);
    Must(game.Modules().Stall->Rent(1));
    game.Wait(1);
    // Finds the cell by the item's own place in the bag, so it works wherever the herbs came to
    // lie. Using the item while the stall is rented brings up the price input, which Store
    // confirms with its first click.
    game.Ui->Items->FindCell(herbs->Panel, herbs->X, herbs->Y)->UseOrEquip();
    game.Wait(0.5f);
}

// Goes on from the price input: confirms it, starts the stall, closes it again, and raises the
// request for the window shown after that. The wait of 4 seconds lies between closing and that
// request.
void Store(PlayedGame& game)
{
    OfferHerbs(game);
    game.Click("StallSellInput/BTNOK");
    game.Click("BTNSTART");
    game.Wait(1);
    Must(game.Modules().Stall->Close());
    game.Wait(4);
    game.Modules().Stall->BakWindowRequested.Raise();
    game.Wait(1);
}

// The command comes before the depot is opened, so the window opens with it already in effect. The
// pointer is then left over the money for the picture.
void DepotMenu(PlayedGame& game)
{
    game.Command(".vip 2");
    Depot(game);
    game.Click("W5Depo_Pencere/Sifre");
    game.Point(*UI::ZelkW5DepotUi::Instance->MoneyZone);
    game.Wait(0.5f);
}

// The category has to be chosen before the try-on button is clicked, since the click applies to
// what the mall shows then.
void Fashion(PlayedGame& game)
{
    Mall(game);
    game.Click("Kategori6");
    game.Wait(0.2f);
    game.Click("W5Market_Pencere/DENE");
    game.Wait(1);
}

void Prize(PlayedGame& game)
{
    Must(game.Modules().Gift->OpenPrize());
    game.Wait(1);
    game.Click("U5OdulRozet/Daire");
    game.Wait(0.5f);
}

void Pet(PlayedGame& game)
{
    game.Command(".vippet add");
    game.Command(".vippet grow 2500");
    game.Click("VipEvcilDugmesi");
    game.Wait(0.5f);
}

/// Without the hints and notices of a first login, which would lie over the windows.
struct Page : Gallery::GamePage {
    // Wraps the given function in a second one and passes that on. The function is captured by
    // value because it runs long after this constructor has returned.
    Page(std::string_view name, std::function<void(PlayedGame&)> play, const PlayOptions& options)
        : GamePage(
              name,
              [play](PlayedGame& game) {
                  play(game);
                  // Hides the hints only after the play, as its steps may raise new ones. The
                  // extra frame lets the game run once without them.
                  UI::ZelkW5GuideBalloon::Hide();
                  UI::ZelkW5GuideBalloon::HideOther();
                  UI::ZelkMsgBallUi::ClearFloating();
                  game.Frame();
              },
              options)
    {}
};

// The short functions chain their steps with commas, which run from left to right just as separate
// statements would.
const Page pages[] = {
    {"game-trade-shop", Smith, Adult},
    {"game-trade-shop-legacy", Smith, Legacy},
    {"game-trade-depot", Depot, Adult},
    {"game-trade-depot-legacy", Depot, Legacy},
    {"game-trade-depot-money", [](PlayedGame& game) { Depot(game), game.Click("W5Depo_Pencere/Yatir"), game.Wait(0.5f); }, Adult},
    {"game-trade-depot-password",
     [](PlayedGame& game) { Depot(game), UI::ZelkW5DepotUi::Instance->ShowChange(), game.Wait(0.5f); }, Adult},
    {"game-trade-depot-menu", DepotMenu, Adult},
    {"game-trade-players", Trade, Adult},
    {"game-trade-players-legacy", Trade, Legacy},
    {"game-trade-players-money", [](PlayedGame& game) { Trade(game), game.Ui->Trade->OpenMoney(), game.Wait(0.5f); }, Adult},
    {"game-trade-players-request", [](PlayedGame& game) { game.Ui->Trade->TestRequest(1, "Ayla"), game.Wait(0.5f); }, Adult},
    {"game-trade-mall", Mall, Adult},
    {"game-trade-mall-legacy", Mall, Legacy},
    {"game-trade-mall-fashion", Fashion, Adult},
    {"game-trade-mall-confirm",
     [](PlayedGame& game) {
         // The click opens the purchase, and the call then moves the window on to its step 2,
         // which is the one pictured.
         Mall(game), game.Click("W5Market_Pencere/AL"), UI::ZelkW5MarketUi::Instance->Step(2), game.Wait(0.5f);
     },
     Adult},
    {"game-trade-stall-sign", [](PlayedGame& game) { game.Command(".tp 239 124"), game.Wait(3); }, Adult},
    {"game-trade-stall-buy", Browse, Adult},
    {"game-trade-stall-buy-legacy", Browse, Legacy},
    {"game-trade-stall-price", [](PlayedGame& game) { Browse(game), game.Click("W5Tezgah_Alici/H0"), game.Wait(0.5f); }, Adult},
    {"game-trade-stall-sell", Sell, Adult},
    {"game-trade-stall-sell-legacy", Sell, Legacy},
    {"game-trade-stall-sell-price", OfferHerbs, Adult},
    {"game-trade-stall-store", Store, Adult},
    {"game-trade-prize-badge", [](PlayedGame& game) { UI::ZelkW5OnlinePrizeUi::Instance->TestTimer(0), game.Wait(0.3f); }, Adult},
    {"game-trade-prize", Prize, Adult},
    {"game-trade-pet", Pet, Adult},
};

}
