/*
 * Times the season window and the collection page of the character window in a game whose pass is
 * active. WithPass brings the game into that state by chat commands, and each benchmark calls it
 * before its loop. The loops then call the windows' own methods instead of running game frames, so
 * the rest of the game stays out of the time.
 */
#include "Features/Season/ZelkTalvorSeason.h"
#include "Stage/PlayedGame.h"
#include "UI/Character/ZelkW5CharWin.h"
#include "UI/Character/ZelkW5CollectionPanel.h"
#include "UI/Season/ZelkW5SeasonWin.h"
#include "UI/Season/ZelkW5TalvorCollectionUi.h"
#include "UI/Season/ZelkW5TalvorPlatUi.h"
#include "UI/Season/ZelkW5TalvorSeasonUi.h"
#include "UI/Season/ZelkW5TierLane.h"
#include "UI/W5Kit/ZelkW5TabBar.h"

#include <benchmark/benchmark.h>

using namespace Zelk::UI;

namespace {

ZelkW5SeasonWin& WithPass(PlayedGame& game)
{
    game.Command(".kart xp 12340");
    game.Command(".plat ver");
    // The commands take effect later, so the code waits until the season reports the pass as
    // active. The half second after it lets the windows catch up before they are handed out.
    game.Until("the pass", [] { return Zelk::Talvor::ZelkTalvorSeason::Get()->PlatActive(); });
    game.Wait(0.5f);
    return *ZelkW5TalvorSeasonUi::Instance->Win;
}

/// With both paths of all fifty tiers.
void SeasonCardOpens(benchmark::State& state)
{
    PlayedGame game;
    ZelkW5SeasonWin& window = WithPass(game);
    for (auto _ : state) {
        // Hiding is timed too, and it is what lets the next round open the window anew.
        window.Open();
        window.Hide();
    }
}
BENCHMARK(SeasonCardOpens)->Unit(benchmark::kMillisecond)->Iterations(100);

/// A frame of the open window and of the three hosts behind it.
void SeasonCardUnchanged(benchmark::State& state)
{
    PlayedGame game;
    ZelkW5SeasonWin& window = WithPass(game);
    window.Open();
    game.Wait(1);
    for (auto _ : state) {
        // The three hosts come first, then the window, and the lane's LateUpdate last, as late
        // updates follow updates in a frame.
        ZelkW5TalvorSeasonUi::Instance->Update();
        ZelkW5TalvorPlatUi::Instance->Update();
        ZelkW5TalvorCollectionUi::Instance->Update();
        window.Update();
        window.Lane->LateUpdate();
    }
}
BENCHMARK(SeasonCardUnchanged)->Unit(benchmark::kMillisecond)->Iterations(5000);

void CollectionOpens(benchmark::State& state)
{
    PlayedGame game;
    WithPass(game);
    // The key has to open the character window first, since the loop relies on
    // ZelkW5CharWin::Current().
    game.Press(Zelk::Engine::Key::C);
    game.Wait(0.5f);
    for (auto _ : state) {
        ZelkW5CharWin::Current()->ShowCollection();
        ZelkW5CharWin::Current()->Collection->Update();
        // Going back to the character tab gives the next ShowCollection a page to change to. The
        // time covers both ways.
        ZelkW5CharWin::Current()->Tabs->Select(ZelkW5CharWin::TabCharacter);
    }
}
BENCHMARK(CollectionOpens)->Unit(benchmark::kMillisecond)->Iterations(100);

}
