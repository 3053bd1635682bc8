/*
 * Sends one message made from arbitrary bytes to the tasks, corps and battle modules after they
 * have been given valid state. Run then asks the modules and their rule functions for the values
 * that windows show. The States array serves twice: as the state injected first, and as part of
 * the seeds.
 */
#include "Features/Season/LastStandRules.h"
#include "Features/Season/ZelkTalvorBattle.h"
#include "Features/Season/ZelkTalvorCorps.h"
#include "Features/Season/ZelkTalvorTasks.h"
#include "Fuzz/Fuzz.h"
#include "Fuzz/Messages.h"

using namespace Zelk;
using namespace Zelk::Talvor;
using namespace Zelk::Protocol::Game;

namespace {

const SPackMessage States[] = {
    TalvorTaskMessages::Board(0, 0, 0, {.Chests = {{60, 1}}, .ServerNowUnix = 5, .DayEndUnix = 9, .Tasks = {{1, 1, 2, 0, 10}}}),
    TalvorTaskMessages::Calendar(0, 0, 0, {.ServerNowUnix = 5, .Length = 30, .Today = 3, .DayEndUnix = 9}),
    TalvorCorpsMessages::Info(0, 0, 0, {.ServerNowUnix = 5, .Tiers = {{1, 300}}, .Board = {{.Slot = 1}}, .Top = {{1, 2, "A"}}}),
    TalvorMessages::BattleState(0, {.Phase = 1, .Radius = 400, .TargetRadius = 200, .PhaseEndUnix = 60}),
};

}

std::vector<std::string> Fuzz::Seeds()
{
    std::vector<SPackMessage> messages = {TalvorTaskMessages::Progress(1, 1, 10, 10), TalvorCorpsMessages::Progress(1, 1, 2, 5),
                                          TalvorCorpsMessages::Progress(3, 1, 0, 300), TalvorMessages::Flag(2, 1, 7, 1, 2),
                                          TalvorMessages::Reward("ct:1", 1, 2, 3, {{4, 5, true}})};
    messages.insert(messages.end(), std::begin(States), std::end(States));
    return Inputs(messages);
}

/// A number, three parameters and a payload, to modules that hold a state already; then what windows would ask of them.
void Fuzz::Run(std::string_view input)
{
    const SPackMessage m = ToMessage(input);
    TestData::ModuleLink server;
    ZelkTalvorTasks tasks(server.Link);
    ZelkTalvorCorps corps(server.Link);
    ZelkTalvorBattle battle(server.Link);
    battle.SceneHook = [] { return 57; };
    for (TalvorModule* const module : std::initializer_list<TalvorModule*>{&tasks, &corps, &battle}) {
        // Every module gets all four states, including those meant for its neighbours. They come
        // before m so that m changes existing state, and Tick then runs on the outcome.
        for (const SPackMessage& state : States)
            module->Inject(state);
        module->Inject(m);
        module->Tick(0);
    }
    // Each time is halved before the addition because a message can set ends so far off that the
    // full sum would overflow. Two halves can't: even two largest values give at most the largest
    // value.
    TalvorTaskRules::Left(tasks.DayLeft() / 2 + corps.WeekLeft() / 2, "d");
    tasks.Pending();
    corps.ClaimableTiers();
    // The battle state is passed as a raw pointer that the battle module goes on owning.
    LastStandRules::Clock(LastStandRules::Countdown(battle.State.get(), battle.ServerNow()).Seconds);
    // A NaN or an infinity raises no error by itself, so abort turns it into a crash that the
    // fuzzer reports.
    if (!std::isfinite(LastStandRules::DistanceIn(battle.State.get(), battle.ServerNowExact(), {})))
        std::abort();
}
