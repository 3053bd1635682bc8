/*
 * Gives one quest its name, steps, current text and goal out of the state that Apply copies from
 * the server's entry. The cue is the common source: CueRaw chooses the text, RawSteps splits it,
 * CurrentRawStep picks by the Flow and Done bits, and the display and goal methods format or
 * search that step.
 */
#include "Features/Quests/ZelkQuest.h"

#include "Base/Format.h"
#include "Base/Listed.h"
#include "Features/Quests/ZelkQuestText.h"
#include "Features/Quests/ZelkQuests.h"
#include "Game/Texts/ForFingers.h"
#include "Game/Texts/ZelkTexts.h"

namespace Zelk::Quests {

using namespace Game;

namespace {

constexpr const char* CompleteText = "Tamamlandı";

// The member pointer lets Cue and Story share one rule: a non-empty text of the program's own
// wins, then the client's by id, and an id below 0 or without a text gives an empty string.
std::string OwnOrClientText(const ZelkQuestDef* def, std::string ZelkQuestDef::* own, int32_t textId)
{
    if (def && !(def->*own).empty())
        return ForFingers(def->*own);
    return textId < 0 ? std::string() : ZelkTexts::TryGet(uint32_t(textId)).value_or("");
}

}

const Base::Regex& ZelkQuest::GoalNpc() { return ZelkQuestText::Npc(); }
const Base::Regex& ZelkQuest::GoalLoc() { return ZelkQuestText::Loc(); }
const ZelkQuestDef* ZelkQuest::Def() const { return ZelkQuests::Def(Id); }

std::string ZelkQuest::Name() const
{
    if (const ZelkQuestDef* def = Def(); def && !def->Name.empty())
        return def->Name;
    return NameId < 0 ? std::string() : ZelkTexts::Get(uint32_t(NameId));
}

std::string ZelkQuest::CueRaw() const { return OwnOrClientText(Def(), &ZelkQuestDef::Cue, CueId); }
std::string ZelkQuest::RawStory() const { return OwnOrClientText(Def(), &ZelkQuestDef::Story, StoryId); }
std::vector<std::string> ZelkQuest::RawSteps() const { return ZelkQuestText::SplitSteps(CueRaw()); }

std::vector<std::string> ZelkQuest::Steps() const
{
    std::vector<std::string> steps = RawSteps();
    for (std::string& step : steps)
        step = ZelkQuestText::Format(step, this);
    return steps;
}

// The lowest step that is open and not done: Flow 3 with Done 1 gives step 1, since bit 0 is done
// and bit 1 only open.
int32_t ZelkQuest::CurrentStep() const
{
    for (int32_t step = 0; step < MaxSteps; step++)
        if (StepOpen(step) && !StepDone(step))
            return step;
    return -1;
}

std::string ZelkQuest::CurrentRawStep() const
{
    const std::vector<std::string> steps = RawSteps();
    const int32_t current = CurrentStep();
    return current >= 0 && current < std::ssize(steps) ? steps[size_t(current)] : steps.back();
}

std::string ZelkQuest::CurrentStepText() const { return Complete ? CompleteText : ZelkQuestText::Format(CurrentRawStep(), this); }

std::string ZelkQuest::CurrentStepTraceText() const
{
    return Complete ? CompleteText : ZelkQuestText::Format(ZelkQuestText::RemoveExtendText(CurrentRawStep()), this);
}

// The first position link that can be read wins; the NPC is the first one named in the step, 0 if
// none, wherever it stands beside that link.
std::optional<ZelkQuestGoal> ZelkQuest::TryGetGoal() const
{
    const std::string step = ZelkQuestText::Treasure(CurrentRawStep(), this);
    for (const Base::Regex::Match& code : GoalLoc().FindAll(step))
        if (const auto link = ZelkQuestText::ReadPosition(code))
            return ZelkQuestGoal{ZelkQuestText::FirstNpc(step).value_or(0), link->Scene, link->X, link->Z, link->Type};
    return std::nullopt;
}

// IsNew is left alone, so an update doesn't mark a quest as unseen again.
void ZelkQuest::Apply(const Protocol::Game::TaskListEntry& entry)
{
    Raw = entry;
    Id = entry.Id;
    NameId = entry.NameId;
    CueId = entry.CueId;
    StoryId = entry.StoryId;
    Complete = entry.Complete;
    Flow = entry.Flow;
    Done = entry.Done;
    Value = entry.Value;
    Trace = entry.CueTrace;
    CanDel = entry.CanDel;
    Money = entry.Money;
    Exp = entry.Exp;
    Placeholders = entry.Placeholders;
    TextFlags = entry.TextFlags;
}

std::string ZelkQuest::ToString() const
{
    // CurrentStep counts from 0, and its -1 for none shows as step 0.
    const std::string state = Complete ? "bitti" : Base::Format("adım {0}/{1}", CurrentStep() + 1, StepCount());
    return Base::Format("{0} '{1}' {2} değer {3} [{4}]", Id, Name(), state, Value, Base::Listed(Placeholders, {}, ","));
}

}
