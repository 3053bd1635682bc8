/*
 * Feeds arbitrary bytes to the season event module and to the code that turns its state into
 * window contents. Seeds supplies well-formed messages to start from. Run decodes an input into
 * one message, has the module take it before and after a valid list, and then Show reads the
 * resulting state as a window would.
 */
#include "Base/TextTable.h"
#include "Features/Season/ZelkTalvorEvents.h"
#include "Fuzz/Fuzz.h"
#include "Fuzz/Messages.h"
#include "UI/Season/ZelkW5EventsTexts.h"
#include "UI/Season/ZelkW5EventsWin.h"
#include "UI/Season/ZelkW5MatchModel.h"

using namespace Zelk;
using namespace Zelk::Protocol::Game;
using namespace TalvorMessages;

namespace {

constexpr int64_t Now = 1'800'000'000;
const TalvorEventsInfo List{Now,
                            {{1, 1, 1, 0, 2, Now - 60, Now + 60}, {2, 2, 1, 0, 3, Now + 60}},
                            {{5, 600, 1, 20}},
                            {1, 2, Now, Now + 9},
                            {{1, 1, 200, Now, Now + 9, true}}};

/// All that windows would make of it.
void Show(const Talvor::ZelkTalvorEvents& events)
{
    // Build gets the module's state as the messages left it, so each item, session and countdown
    // below may rest on numbers taken from the input.
    for (const UI::EvItem& item : UI::ZelkW5EventsModel::Build({.Info = events.Info,
                                                                .ServerNow = events.ServerNow(),
                                                                .Queue = events.Queue,
                                                                .CooldownLeft = events.CooldownLeft()})) {
        UI::ZelkW5EventsTexts::Facts(item, &events);
        UI::ZelkW5EventsTexts::Sessions(item, events.WallNow());
        UI::ZelkW5EventsWin::Countdown(item, events.WallNow());
    }
    // LastMatch is null while no match is known, so it has to be tested before Build dereferences
    // it.
    if (events.LastMatch)
        UI::ZelkW5MatchModel::ReregLeftOf(UI::ZelkW5MatchModel::Build({.S = *events.LastMatch, .ArrivedAt = 0}), Now, 1);
}

}

std::vector<std::string> Fuzz::Seeds()
{
    std::vector<std::string> seeds =
        Inputs({Events(1, List), QueueState(9, 1, {.Extra = 5}), Ready(1, 30, false, Now), Announce(3, 1, 5),
                ActivityCounts(0, 1, Now, {{1, 2, 3}}), Dungeons(0, 1, Now, {{80}}),
                MatchSummary(0, 0, TalvorMatchSummary{2, 1, 1, Now, Now, Now, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, {{3, 4}}}),
                Reward("a", 1, 2, 3, {{4, 5}}), BattleState(1, {})});
    seeds.push_back("[ER_BATTLE_INFO]\nbattle_Game_Score_Arr=(1,2,3,4,5,6,7)\n");
    return seeds;
}

/// As a number, three parameters and a payload: to a module that has no list yet, and again after one.
void Fuzz::Run(std::string_view input)
{
    // This parser takes configuration text and not a message, so it gets the raw input; the last
    // seed is meant for it.
    UI::ZelkW5MatchModel::ParseCampScores(Base::ConfigText(input));
    const SPackMessage m = ToMessage(input);
    TestData::ModuleLink server;
    Talvor::ZelkTalvorEvents events(server.Link);
    for (const SPackMessage& each : {m, Events(0, List), m}) {
        events.Inject(each);
        events.Tick(0);
    }
    Show(events);
    // Both readers run on m whatever its command is, so their payload handling doesn't depend on
    // what the module did with the message.
    ParseBattleState(m);
    ParseReward(m);
}
