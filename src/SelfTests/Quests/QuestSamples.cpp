#include "SelfTests/Quests/QuestSamples.h"

#include "Base/TextTable.h"
#include "Engine/Assets/Assets.h"
#include "Features/Quests/ZelkQuest.h"

namespace Zelk::SelfTests::QuestSamples {

std::vector<Sample> Named()
{
    std::vector<Sample> samples;
    if (const auto file = Engine::Assets::Load<Engine::Assets::TextFile>("ZelkUI/gorev"))
        for (const Base::TextRow& row : Base::TextTable(file->Text))
            if (const auto id = row.Int(0); id && row.Count() >= 3 && !row.Text(1).empty())
                samples.push_back({*id, std::string(row.Text(1)), std::string(row.Text(2))});
    return samples;
}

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

}
