/*
 * Reads the client's quest table and turns its rows into samples, then plays the server's part: it
 * builds task entries and injects them as events, so that a scenario can have a quest followed or
 * dropped without a real one.
 */
#include "SelfTests/Quests/QuestSamples.h"

#include "Base/TextTable.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Quests/ZelkQuest.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Scenario.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Quests/ZelkQuestTrace.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests::QuestSamples {

std::vector<Sample> Named()
{
    std::vector<Sample> samples;
    // Without the file the list is empty. Rows without a number, a name or a third column are left
    // out.
    if (const auto file = Engine::Assets::Load<Engine::Assets::TextFile>("ZelkUI/gorev"))
        for (const Base::TextRow& row : Base::TextTable(file->Text))
            if (const auto id = row.Int(0); id && row.Count() >= 3 && !row.Text(1).empty())
                samples.push_back({*id, std::string(row.Text(1)), std::string(row.Text(2))});
    return samples;
}

// Tried on a quest of its own, so the player's quests stay as they are.
bool Sample::LeadsSomewhere() const
{
    Quests::ZelkQuest quest;
    quest.Apply(Followed(Id));
    return quest.TryGetGoal().has_value();
}

TaskListEntry Followed(int32_t id)
{
    TaskListEntry entry;
    entry.Id = id;
    entry.CueTrace = true;
    entry.Flow = 1;
    return entry;
}

int32_t FollowWithLink(const Scenario& scenario)
{
    constexpr int32_t mostTries = 10;
    constexpr uint8_t secondStep = 2;
    const auto& trace = scenario.client->ui->MainHud->QuestTrace;
    int32_t tries = 0;
    for (const Sample& quest : Named()) {
        // The text before the first "!~" is step one, so this cuts out step two: "a!~b!~c" gives
        // "!~b". Without a second mark it runs to the end.
        const size_t next = quest.Cue.find("!~");
        const std::string step = next == quest.Cue.npos ? "" : quest.Cue.substr(next, quest.Cue.find("!~", next + 1) - next);
        if (step.find("&<0014(") == step.npos || tries++ == mostTries)
            continue;
        TaskListEntry entry = Followed(quest.Id);
        entry.Flow = secondStep;
        entry.Placeholders.assign(4, 0);
        scenario.Inject(Net::TaskListEvent{.Type = 1, .Tasks = {entry}});
        // No frame passes within this function, so the tracker is ticked by hand before its links
        // are read.
        trace->Tick();
        if (!trace->Text->Layout().Links.empty())
            return quest.Id;
        // A quest that didn't do is taken back before the next. The one returned stays followed
        // until the caller forgets it.
        Forget(scenario, quest.Id);
    }
    return -1;
}

void Forget(const Scenario& scenario, int32_t id)
{
    TaskListEntry gone;
    gone.Id = id;
    gone.IsDel = true;
    scenario.Inject(Net::TaskListEvent{.Para3 = 1, .Tasks = {gone}});
}

}
