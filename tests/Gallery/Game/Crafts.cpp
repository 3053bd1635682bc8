/*
 * Takes the player to a craftsman, asks for a service and lays out what it needs, leaving the
 * window for the picture. AtTheSmith carries the visit, and its calls follow one order: Take, Ask,
 * then Put or Click. Gems and Curse serve both HUDs.
 */
#include "Server/Forge/Crafts.h"
#include "Features/Forge/ZelkPharmacy.h"
#include "Gallery/GamePage.h"
#include "Stage/AtTheSmith.h"

namespace {

using namespace Server::Crafts;
using Zelk::Craft::ZelkPharmacy;

constexpr int32_t Stone = 582540, HolyWater = 440532;

void Gems(PlayedGame& game)
{
    AtTheSmith master(game, SoulMaster);
    master.Take("gem");
    master.Ask({AskGems});
    // The same stone three times fills three places.
    master.Put({Stone, Stone, Stone});
}

void Curse(PlayedGame& game)
{
    AtTheSmith master(game, SoulMaster);
    master.Take("curse");
    master.Ask({AskCurse});
    master.Put({AtTheSmith::Helm, HolyWater});
}

void CurseQuestion(PlayedGame& game)
{
    // The visit ends with Curse, where master is local, so the button is clicked through the game
    // by its path.
    Curse(game);
    game.Click("LanetPenceresi/Tamam");
}

void Recipes(PlayedGame& game)
{
    AtTheSmith mistress(game, Craftswoman);
    mistress.Take("recipes");
    mistress.Ask({AskRecipes});
    mistress.Click("COMMON_COMPUOD/Y5_0");
}

/// The choice of a profession after some buttons, and then perhaps the window of production.
auto Profession(std::vector<const char*> buttons, bool produce = false)
{
    // The buttons are captured by copy because the steps run later; the names themselves are
    // literals and outlive the call. An empty list leaves the choice untouched.
    return [=](PlayedGame& game) {
        // A static switch shared with the rest of the program, turned on for these steps and off
        // again at the end.
        ZelkPharmacy::Ported = true;
        AtTheSmith mistress(game, Craftswoman);
        mistress.Take("produce");
        mistress.Ask({AskProfession});
        for (const char* button : buttons)
            mistress.Click(button);
        // Production follows the chosen buttons, as in the page that presses ZHUYU_BTN and
        // STUDY_BTN before the key O.
        if (produce) {
            game.Press(Zelk::Engine::Key::O);
            game.Wait(0.5f);
            mistress.Click("UretimPenceresi/Üret");
        }
        ZelkPharmacy::Ported = false;
    };
}

const PlayOptions legacy{.LegacyHud = true};
const Gallery::GamePage pages[] = {
    {"game-crafts-gems", Gems},
    {"game-crafts-curse", Curse},
    {"game-crafts-curse-question", CurseQuestion},
    {"game-crafts-recipes", Recipes},
    {"game-crafts-professions", Profession({})},
    {"game-crafts-professions-jeweller", Profession({"ZHUYU_BTN"})},
    {"game-crafts-production", Profession({"ZHUYU_BTN", "STUDY_BTN"}, /*produce*/ true)},
    {"game-crafts-legacy-gems", Gems, legacy},
    {"game-crafts-legacy-curse", Curse, legacy},
};

}
