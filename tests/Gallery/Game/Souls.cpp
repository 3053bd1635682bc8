/*
 * Plays the soul windows, from awakening, refining and hatching to the star chart with its augury
 * and shop. An AtTheStargazer is made first from the game and the name of a scene, and the
 * following uses and clicks go through it. Longer pages build on shorter steps: RefineOnce starts
 * with LayPair, and the shop starts with Augury, which starts with OpenChart.
 */
#include "Gallery/GamePage.h"
#include "Stage/AtTheStargazer.h"
#include "UI/Character/ZelkStarChartUi.h"
#include "UI/Forge/ZelkJiLianUi.h"
#include "UI/Kit/ZelkMsgBallUi.h"

namespace {

using Zelk::UI::ZelkMsgBallUi;

// Serves both the current and the legacy interface, so it finds nothing by the name of a control.
// The window is opened before the items are used on it.
void Awakening(PlayedGame& game)
{
    AtTheStargazer at(game, "uyandir");
    game.Ui->JiLian->Toggle();
    at.Wait();
    for (const int32_t kind : {495001, 490003, 490002})
        at.Use(kind);
    game.Wait(14);
}

// Opens the panel first, then uses the same kind twice to lay both halves of the pair.
void LayPair(AtTheStargazer& at)
{
    at.OpenPanel(31);
    at.Use(490003);
    at.Use(490003);
}

// The click raises a question, which is answered with yes before the wait. The item used last is
// laid after that first refining, so the callers go on from a panel that is filled again.
void RefineOnce(AtTheStargazer& at)
{
    LayPair(at);
    at.Click("Bn_OK");
    ZelkMsgBallUi::AnswerPending(true);
    at.Wait();
    at.Use(490090);
}

void Hatching(PlayedGame& game)
{
    AtTheStargazer at(game, "torba");
    at.Use(660200);
    ZelkMsgBallUi::AnswerPending(true);
    at.Wait();
    at.Use(495002);
    at.Click("bn_copy");
    // Uses the same kind eight times before the hatching is started.
    for (int i = 0; i < 8; i++)
        at.Use(495001);
    at.Click("BN_Start_hatch");
    game.Wait(2);
    game.Point(game.See("W5QianKun/Birth_Icon_3"));
}

// Returns the stage, so that the caller goes on with the one that opened the chart instead of
// making a second.
AtTheStargazer OpenChart(PlayedGame& game)
{
    AtTheStargazer at(game, "yildiz");
    game.Ui->StarChart->Toggle();
    game.Wait(3);
    return at;
}

void Augury(PlayedGame& game)
{
    AtTheStargazer at = OpenChart(game);
    at.Click("BTNZhanxin");
    at.Click("BTNHeZhanBu");
}

const Gallery::GamePage awakening("game-souls-awakening", Awakening);
const Gallery::GamePage legacyAwakening("game-souls-awakening-legacy", Awakening, {.LegacyHud = true});

const Gallery::GamePage refining("game-souls-refining", [](PlayedGame& game) {
    AtTheStargazer at(game, "arit");
    game.Wait(5);
    LayPair(at);
});

const Gallery::GamePage preview("game-souls-refining-preview", [](PlayedGame& game) {
    AtTheStargazer at(game, "arit");
    RefineOnce(at);
    at.Click("BN_SHENGXINGYULAN");
});

const Gallery::GamePage star("game-souls-refining-star", [](PlayedGame& game) {
    AtTheStargazer at(game, "arit");
    RefineOnce(at);
    at.Click("Bn_OK");
});

const Gallery::GamePage hatching("game-souls-hatching", Hatching);

const Gallery::GamePage chart("game-souls-chart", [](PlayedGame& game) {
    AtTheStargazer at = OpenChart(game);
    game.OnServer([](Server::Player& player) { player.SetLevel(60); });    // which opens more of the chart
    // Clicks GRID1_ICON1 to GRID1_ICON5 in rising order, after the level has been raised.
    for (int cell = 1; cell <= 5; cell++)
        at.Click("GRID1_ICON" + std::to_string(cell), 1);
    game.Point(game.See("BTNLight1"));
});

const Gallery::GamePage augury("game-souls-augury", Augury);

// The stage made inside Augury is gone once it returns, so the last click goes through the game
// itself.
const Gallery::GamePage shop("game-souls-shop", [](PlayedGame& game) {
    Augury(game);
    game.Click("BTNHeShop");
});

const Gallery::GamePage legacyChart("game-souls-chart-legacy", [](PlayedGame& game) { OpenChart(game).Click("H95_0_0", 1); },
                                    {.LegacyHud = true});

const Gallery::GamePage legacyAugury("game-souls-augury-legacy",
                                     [](PlayedGame& game) {
                                         AtTheStargazer at = OpenChart(game);
                                         at.Click("YildizPenceresi/Kehanet");
                                         at.Click("Hepsine bak");
                                     },
                                     {.LegacyHud = true});

}
