#include "Gallery/GamePage.h"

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

const Gallery::GamePage bag("game-items-bag", FillBag);
const Gallery::GamePage legacyBag("game-items-bag-legacy", FillBag, {.LegacyHud = true});

}
