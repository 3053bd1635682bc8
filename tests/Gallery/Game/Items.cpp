/*
 * Stages the bag, filled and open, and the character with items put on and others on the ground;
 * the bag page also runs in the legacy HUD.
 */
#include "Gallery/GamePage.h"
#include "Server/Core/Player.h"
#include "Server/Items/GroundItem.h"

namespace {

void FillBag(PlayedGame& game)
{
    for (const char* what : {"150001 1", "160002 1", "280002 1", "290001 1", "300001 1", "310001 1", "412000 35", "412100 12",
                             "430001 3", "440001 7"})
        game.Command(std::string(".item ") + what);
    game.Press(Zelk::Engine::Key::B);
    game.Wait(1);
    game.Point(game.See("H1_0"));
}

void WearAndStrew(PlayedGame& game)
{
    game.OnServer([](Server::Player& player) {
        // The step is added before use, so the three items lie at -0.5, 1 and 2.5 from the player.
        float x = player.X - 2;
        for (const uint32_t kind : {150003u, 412000u, 430001u}) {
            Server::Item item;
            item.ExcelId = kind;
            player.World.Add<Server::GroundItem>(player.Scene, x += 1.5f, player.Z - 2, item);
        }
    });
    FillBag(game);
    // The cells can be clicked only now, as FillBag() has just opened the bag.
    for (const char* cell : {"H0_0", "H2_0", "H5_0", "H6_0"})
        game.Click(cell, 1);
    game.Wait(2);
}

const Gallery::GamePage worn("game-items-worn", WearAndStrew);
const Gallery::GamePage bag("game-items-bag", FillBag);
const Gallery::GamePage legacyBag("game-items-bag-legacy", FillBag, {.LegacyHud = true});

}
