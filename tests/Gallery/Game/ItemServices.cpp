/*
 * Stages what is done with items: tooltips, chests, the lottery, stones, the artisan's services,
 * looking at another player, and loot. AtTheArtisan prepares the bag and the talk, and the
 * functions here use items, ask for services and click in the windows that follow. WorkOn() is the
 * shared path for the services that take items from the bag.
 */
#include "Features/Social/ZelkPlayerInfo.h"
#include "Features/ZelkSystemSet.h"
#include "Gallery/GamePage.h"
#include "Stage/AtTheArtisan.h"
#include "UI/Items/ZelkW5InspectWin.h"

namespace {

using namespace Server::Artisan;
using Zelk::Engine::Key;

void Tooltip(PlayedGame& game, int32_t kind)
{
    AtTheArtisan shop(game);
    game.Point(shop.CellOf(kind));
    game.Wait(0.5f);
}

void Chest(PlayedGame& game)
{
    // The artisan is a temporary and is gone at the end of this statement; the clicks after it go
    // through the game alone.
    AtTheArtisan(game).Use(AtTheArtisan::Chest);
    game.Click("NUISuperBoxDlg/BN_START");
    game.Wait(1);
}

void Lottery(PlayedGame& game)
{
    AtTheArtisan(game).Ask(AskLottery);
    game.Click("UINewSuperBox/BN_Start");
    game.Wait(1);
}

void Stones(PlayedGame& game)
{
    AtTheArtisan shop(game);
    shop.Use(AtTheArtisan::SevenWayStone);
    game.Click("Bn_Record_1");
    game.Wait(1);
    // The first visit leaves a record and is closed with Escape. The stone is then used again, so
    // that the last item goes into a newly opened window.
    game.Press(Key::Escape);
    shop.Use(AtTheArtisan::SevenWayStone);
    shop.Use(AtTheArtisan::Stone);
}

void WorkOn(PlayedGame& game, Text service, std::initializer_list<int32_t> kinds)
{
    AtTheArtisan shop(game);
    // This item is given before the service is asked for, because the inherit page uses kind
    // 423203 as its second item.
    game.Command(".item 423203 1");
    shop.Ask(service);
    // The order of the list counts: the sword, where there is one, goes in before what is to act
    // with it.
    for (const int32_t kind : kinds)
        shop.Use(kind);
}

void WarFlag(PlayedGame& game)
{
    WorkOn(game, AskWarFlag, {AtTheArtisan::Flag});
    game.Click("BN_FEED");
    game.Wait(1);
}

void Inspect(PlayedGame& game)
{
    // The id is taken from Selin's own session, since it is needed below to tell the window whom
    // to look at.
    const uint32_t other = game.Join("Selin").Link.SelfCrid;
    // She is dressed on the server; the wait after it lets the new clothes reach this client
    // before the look begins.
    game.OnServer([](Server::Player& her) { AtTheArtisan::Dress(her, {160003, 280003, 290002, 310003, 320002}); }, "Selin");
    game.Wait(1);
    Zelk::UI::ZelkW5InspectWin::Instance->BeginLook();
    Zelk::UI::ZelkW5InspectWin::Instance->LookClickUnit(other);
    game.Wait(1);
    game.Point(game.See("W5Incele/Yuva_8"));
    game.Wait(1);
}

/// Each class in the plain and in the splendid look.
void Looks(PlayedGame& game)
{
    // Five classes in two grades make ten players. As x grows by one for each, they stand from -5
    // to 4 beside the place where they entered, in one row.
    float x = -5;
    for (const uint8_t profession : {9, 12, 2, 5, 0})
        for (const uint32_t grade : {1u, 3u}) {
            const std::string name = Zelk::Base::Format("Yolcu{0}x{1}", profession, grade);
            game.Join(name, profession);
            // The lambda borrows x and grade by reference, so it counts on OnServer() having run
            // it before the loop goes on.
            game.OnServer(
                [&](Server::Player& player) {
                    player.GoTo(player.Scene, player.X + x++, player.Z - 3);
                    // The grade is added to the base kinds: 1 gives 150001 and 280001, 3 gives
                    // 150003 and 280003.
                    AtTheArtisan::Dress(player, {150000 + grade, 280000 + grade});
                },
                name);
        }
    game.Wait(1);
}

void Drop(PlayedGame& game)
{
    game.Command(".mob 12001");
    game.Command(".kill");
    game.Wait(0.5f);
}

const Gallery::GamePage pages[] = {
    {"game-items-looks", Looks},
    {"game-items-drop", Drop},
    {"game-items-tip-weapon", [](PlayedGame& game) { Tooltip(game, AtTheArtisan::Sword); }},
    {"game-items-tip-armour", [](PlayedGame& game) { Tooltip(game, AtTheArtisan::Mail); }},
    {"game-items-chest", Chest},
    {"game-items-lottery", Lottery},
    {"game-items-stones", Stones},
    {"game-items-unbind", [](PlayedGame& game) { WorkOn(game, AskUnbind, {AtTheArtisan::Sword}); }},
    {"game-items-impart", [](PlayedGame& game) { WorkOn(game, AskImpart, {AtTheArtisan::Sword, AtTheArtisan::DiscountCard}); }},
    {"game-items-inherit", [](PlayedGame& game) { WorkOn(game, AskInherit, {AtTheArtisan::Sword, 423203}); }},
    {"game-items-warflag", WarFlag},
    {"game-items-inspect", Inspect}};

}
