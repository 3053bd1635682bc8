/*
 * Server commands and events raised by hand are turned into notices, and the tests compare the
 * texts that end up in ZelkUiNotify. There are two ways of reading them: LastTold looks at the
 * newest entry of Recent, while a subscription to Posted gathers what comes during a stretch of
 * play. The first suits events that must be told, the second shows that nothing was said. The
 * client's modules are reached through the running PlayedGame.
 */
#include "Features/Combat/ZelkPk.h"
#include "Features/Contest/ZelkRepute.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/Social/ZelkMail.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Game/Units/ZelkAvatar.h"
#include "Protocol/Game/Items/ItemMessages.h"
#include "Server/Items/Bag.h"
#include "Stage/PlayedGame.h"

#include <gtest/gtest.h>

using namespace Zelk;
namespace ItemMessages = Protocol::Game::ItemMessages;
namespace UiPanel = Protocol::Game::UiPanel;

namespace {

// Needs at least one notice in Recent. When nothing new was posted it returns the older text
// again, so it can't tell silence from the same words repeated.
std::string LastTold() { return UI::ZelkUiNotify::Recent().back().Text; }

}

TEST(Tidings, WhatArrivesIsToldAndWhatOnlyMovesIsNot)
{
    PlayedGame game;
    const auto chat = [&] {
        // Half a second lets the command reach the server and its answer come back as a chat
        // notice.
        game.Wait(0.5f);
        EXPECT_EQ(UI::ZelkUiNotify::Recent().back().Kind, UI::ZelkUiNotify::Kind::Chat);
        return LastTold();
    };
    game.Command(".item 440001 3");
    EXPECT_NE(chat().find("3 × [Kurt Dişi] aldın, toplam: 3"), std::string::npos) << chat();
    game.Command(".item 440001 2");
    EXPECT_NE(chat().find("2 × [Kurt Dişi] aldın, toplam: 5"), std::string::npos) << chat();

    std::string told;
    const auto heard = UI::ZelkUiNotify::Posted.Subscribe([&](const auto& notice) { told += notice.Text + "\n"; });
    auto& inventory = *Items::ZelkInventory::Instance;
    // Two are split off the stack of five. The total in the bag stays five, so there is nothing to
    // tell. A refusal counts as true here, hence the ASSERT_FALSE.
    ASSERT_FALSE(inventory.Split(inventory.FirstInBag(440001), 2));
    game.Settle();
    game.Wait(0.5f);
    // The exchange also empties the string, so that the next check sees just its own stretch.
    EXPECT_EQ(std::exchange(told, {}), "") << "a stack in two";
    game.OnServer([](Server::Player& player) {
        for (const Server::Item& item : Server::Bag::In(player.Who, UiPanel::Item1))
            player.SendAll(ItemMessages::UpdateOneItem(item));
    });
    game.Wait(0.5f);
    EXPECT_EQ(std::exchange(told, {}), "") << "taken away and sent anew";
}

TEST(Tidings, WhatHappensWithoutAClickIsTold)
{
    PlayedGame game;
    const auto& modules = game.Modules();
    game.Wait(0.2f);
    const struct {
        std::function<void()> Happens;
        const char* Told;
    } cases[] = {
        {[&] { modules.Guild->MemberOnline.Raise(7, true, "Bora"); }, "Veldranından Bora çevrimiçi."},
        {[&] { modules.Guild->InviteAnswered.Raise(false, 7); }, "Veldran davetin kabul edilmedi."},
        {[&] { modules.Guild->InviteAnswered.Raise(true, 7); },
         "Davetin kabul edildi. Başvurular arasında onaylanınca Veldranına katılmış olur."},
        {[&] { modules.Repute->ReputeChanged.Raise(10, 25, 15, 0); }, "15 itibar kazandın."},
        {[&] {
             Game::ZelkPk::Instance->ValueUpdates++;
             Game::ZelkPk::Instance->ValueChanged.Raise(game.Client->Self->crid, 12, 1);
         },
         "Artık 12 suç puanın var."},
        {[&] {
             modules.AutoPath->Started.Raise({});
             // The reason passed along here does not reach the player, who reads a general
             // sentence instead.
             modules.AutoPath->Failed.Raise({}, "geçit sahneyi değiştirmedi");
         },
         "Yolculuğun burada bitti: hedefe ulaşılamıyor."},
    };
    for (const auto& c : cases) {
        // No frame runs between the event and the check, so the listeners have to post their
        // notice while the event is being raised.
        c.Happens();
        EXPECT_EQ(LastTold(), c.Told);
    }
}

TEST(Tidings, EachStayHearsOfItsOwnLettersAndCrimes)
{
    PlayedGame game;
    game.Wait(0.2f);
    auto& pk = *Game::ZelkPk::Instance;
    const std::string before = LastTold();
    pk.ValueUpdates++;
    pk.ValueChanged.Raise(game.Client->Self->crid + 1, 500, 4);    // somebody else's
    // His own id is not enough for a notice: 60 with 2 stays untold, while 12 with 1 is told in
    // the loop below.
    pk.ValueChanged.Raise(game.Client->Self->crid, 60, 2);         // as at entering
    EXPECT_EQ(LastTold(), before);

    // The second round passes only if the listeners work again after leaving and entering, and if
    // the same number of letters is told anew. The reference pk is kept across both stays, whereas
    // the mail module is fetched again each time.
    for (int stay = 0; stay < 2; stay++) {
        game.Modules().Mail->Inbox.resize(95);
        game.Modules().Mail->ListChanged.Raise();
        EXPECT_NE(LastTold().find("95"), std::string::npos) << LastTold();
        pk.ValueUpdates++;
        pk.ValueChanged.Raise(game.Client->Self->crid, 12, 1);
        EXPECT_EQ(LastTold(), "Artık 12 suç puanın var.");
        game.Leave();
        game.Enter();
    }
}
