/*
 * Treats the input first as quest text, which is split into steps and formatted, and then as the
 * payload of five messages to the daily task and first flag modules. The two halves share nothing
 * but the input.
 */
#include "Features/Quests/ZelkDailyTask.h"
#include "Features/Quests/ZelkFirstFlags.h"
#include "Features/Quests/ZelkQuest.h"
#include "Features/Quests/ZelkQuestText.h"
#include "Fuzz/Fuzz.h"
#include "Protocol/Game/World/DailyTaskMessages.h"
#include "TestData/ModuleLink.h"

using namespace Zelk::Quests;
using namespace Zelk::Protocol::Game;

std::vector<std::string> Fuzz::Seeds()
{
    return {
        "|$myname? [&NPC12&END] &<0001(5,10.5,20,1)&>~Kill &2255000000&001&199/$CI7?! ~\\n&<0001（&001，&002，&003）&>",
        DailyTaskMessages::MasterTaskInfo(97, 4).Data,
        TaskMessages::Single({.Id = 15001, .Placeholders = {1, 2}}, TaskEvent::Accept, 0).Data,
    };
}

/// The input as the text of a quest, and as the payload of each message of the quests' modules.
void Fuzz::Run(std::string_view input)
{
    // One placeholder is negative, so the formatting meets that as well.
    const ZelkQuest quest{.Id = ZelkQuestText::TreasureQuestId, .Placeholders = {3, -1}};
    std::vector<ZelkQuestText::Link> links;
    // Each step is formatted twice, plainly without its extended text and then whole with links.
    for (const std::string& step : ZelkQuestText::SplitSteps(input)) {
        ZelkQuestText::Format(ZelkQuestText::RemoveExtendText(step), &quest);
        ZelkQuestText::FormatLinked(step, &quest, links, {});
    }

    TestData::ModuleLink server;
    ZelkDailyTask circles(server.Link);
    ZelkFirstFlags flags(server.Link);
    // The second parameter comes from the length, which leaves all bytes for the payload: 23 bytes
    // give 3.
    const auto kind = uint16_t(input.size() % 5);
    for (const auto& [cmd, para1] : {std::pair<uint16_t, uint16_t>{13178, 0}, {13201, 0}, {13245, 1}, {13364, 1}, {13860, 0}})
        server.Say(cmd, {para1, kind}, std::string(input));
    circles.Master().ToString();
}
