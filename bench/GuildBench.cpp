/*
 * Times the guild window with 200 members: redrawn after one member has come or gone, and merely
 * updated while nothing changes. Both benchmarks get the window from OpenWith200, which opens it
 * by key and fills the list behind it directly.
 */
#include "Features/ZelkSystemSet.h"
#include "Stage/PlayedGame.h"
#include "UI/Social/ZelkW5GuildUi.h"

#include <benchmark/benchmark.h>

using namespace Zelk;
using UI::ZelkW5GuildUi;

namespace {

ZelkW5GuildUi& OpenWith200(PlayedGame& game)
{
    game.Settle();
    game.Press(Engine::Key::G);
    game.Settle();
    auto& members = game.Modules().Guild->Members;
    // Members who are already there count towards the 200, and n is the index of the next one.
    while (members.size() < 200) {
        const auto n = uint32_t(members.size());
        members.push_back({.LastLeaveTime = 1'700'000'000 + n * 5000,
                           .RoleId = 100 + n,
                           .Activity = n,
                           .HallType = 5,
                           .Level = uint8_t(n % 60),
                           .Online = n % 3 == 0,
                           .Name = Base::Format("Çağrı{0}", n * 7919 % 1000)});
    }
    ZelkW5GuildUi::Instance->Redraw();
    game.Wait(1);
    return *ZelkW5GuildUi::Instance;
}

/// Somebody has come or gone, so that most rows show another member than before.
void GuildRosterOf200(benchmark::State& state)
{
    PlayedGame game({.Company = true});
    ZelkW5GuildUi& window = OpenWith200(game);
    for (auto _ : state) {
        window.G()->Members.back().Online ^= true;
        window.Redraw();
    }
}
BENCHMARK(GuildRosterOf200)->Unit(benchmark::kMicrosecond)->Iterations(500);

// The money log is open as well, and nothing is altered between the updates, so this is what the
// open window costs when idle.
void GuildWindowUnchanged(benchmark::State& state)
{
    PlayedGame game({.Company = true});
    ZelkW5GuildUi& window = OpenWith200(game);
    window.OpenMoneyLog();
    game.Settle();
    for (auto _ : state)
        window.Update();
}
BENCHMARK(GuildWindowUnchanged)->Unit(benchmark::kMicrosecond)->Iterations(100000);

}
