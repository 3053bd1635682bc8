/*
 * Shows the game as it stands after entering with company, without playing any step.
 */
#include "Gallery/GamePage.h"

namespace {

const Gallery::GamePage village("game-village", [](PlayedGame&) {}, {.Company = true});

}
