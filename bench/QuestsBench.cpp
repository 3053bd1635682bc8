/*
 * Times the quest window and the quest tracker in a played game that has been handed a made-up
 * task list. GiveQuests comes before each measured loop, so that the list has arrived when the
 * clock starts. The log benchmarks toggle, redraw, tick and update the canvases by hand, which
 * keeps whole game frames out of the time. One of them repeats an opening, the other pays for the
 * very first.
 */
#include "Engine/Ui/Canvas.h"
#include "Game/Client/ZelkGameClient.h"
#include "Stage/PlayedGame.h"
#include "UI/Quests/QuestGame.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/Quests/ZelkW5QuestWin.h"
#include "UI/ZelkGameUi.h"

#include <benchmark/benchmark.h>

using namespace Zelk;

namespace {

void GiveQuests(PlayedGame& game, int32_t count, int32_t traced)
{
    Net::TaskListEvent list;
    // Ids count up from 100 and the first `traced` tasks are marked: with 200 and 5, ids 100 to
    // 299 arrive and 100 to 104 are traced.
    for (int32_t i = 0; i < count; i++)
        list.Tasks.push_back({.Id = 100 + i,
                              .NameId = 25020030 + i % 4,
                              .CueId = 27020030,
                              .SceneType = i % 8,
                              .Money = 100,
                              .Exp = 100,
                              .StoryId = 26020030,
                              .Flow = 1,
                              .CueTrace = i < traced,
                              .Placeholders = {2}});
    game.Client->InjectNet(list);
    game.Wait(0.1f);
}

/// From the key to the picture's vertices. Its rows were made by an opening before.
void QuestLogOf200Opens(benchmark::State& state)
{
    PlayedGame game;
    GiveQuests(game, 200, 5);
    UI::ZelkQuestUi& log = *game.Ui->Quests;
    auto& window = *UI::ZelkW5Windows::Instance->Find<UI::ZelkW5QuestWin>();
    log.Toggle();
    game.Wait(0.5f);
    for (auto _ : state) {
        // Toggle flips the window, so it has to be closed again outside the time. Without this the
        // timed call would close it.
        state.PauseTiming();
        log.Toggle();
        game.Wait(0.5f);
        state.ResumeTiming();
        log.Toggle();
        log.Redraw();
        window.Tick();
        Engine::Ui::Canvas::UpdateAll();
    }
}
BENCHMARK(QuestLogOf200Opens)->Unit(benchmark::kMillisecond)->Iterations(20);

void QuestLogOf200OpensFirst(benchmark::State& state)
{
    PlayedGame game;
    GiveQuests(game, 200, 5);
    for (auto _ : state) {
        game.Ui->Quests->Toggle();
        game.Ui->Quests->Redraw();
        UI::ZelkW5Windows::Instance->Find<UI::ZelkW5QuestWin>()->Tick();
        Engine::Ui::Canvas::UpdateAll();
    }
}
// A single iteration, because a second Toggle would close the window instead of opening it.
BENCHMARK(QuestLogOf200OpensFirst)->Unit(benchmark::kMillisecond)->Iterations(1);

void QuestTrackerAtRest(benchmark::State& state)
{
    PlayedGame game;
    GiveQuests(game, 20, 20);
    UI::ZelkQuestTrace& trace = QuestGame::Tracker(game);
    for (auto _ : state) {
        trace.Update();
        trace.LateUpdate();
    }
}
BENCHMARK(QuestTrackerAtRest)->Iterations(100000);

}
