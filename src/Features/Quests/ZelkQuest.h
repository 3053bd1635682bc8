#pragma once

#include "Protocol/Game/World/TaskMessages.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace Zelk::Base {
class Regex;
}

namespace Zelk::Quests {

/// A quest's texts as this program has them. They hold over those of the client's data.
struct ZelkQuestDef {
    int32_t Id = 0;
    std::string Name, Cue, Story;
    int32_t Money = 0;
    int32_t Exp = 0;
};

/// Where a step of a quest leads.
struct ZelkQuestGoal {
    uint32_t Npc = 0;    // the text id of its name; 0: none
    int32_t Scene = -1;
    float X = 0;
    float Z = 0;
    int32_t Type = -1;    // of the link; ZelkQuestText::LinkTypeMonster for a place of monsters
};

/// A quest of the player, as the server last told it.
struct ZelkQuest {
    static constexpr int32_t MaxSteps = 8;

    int32_t Id = 0;
    int32_t NameId = -1;    // text ids; below 0: none
    int32_t CueId = -1;
    int32_t StoryId = -1;
    bool Complete = false;
    uint8_t Flow = 0;    // a bit for each step that was reached,
    uint8_t Done = 0;    // and for each that is done
    int32_t Value = 0;
    bool Trace = false;
    bool CanDel = false;
    int32_t Money = 0;
    int32_t Exp = 0;
    std::vector<int32_t> Placeholders = {};
    bool IsNew = false;        // until the player has looked at it in the log
    uint32_t TextFlags = 0;    // a bit for each placeholder that is a text id
    std::optional<Protocol::Game::TaskListEntry> Raw = {};

    static const Base::Regex& GoalNpc();
    static const Base::Regex& GoalLoc();

    int32_t SceneType() const { return Raw ? Raw->SceneType : -1; }
    int32_t TaskType() const { return Raw ? Raw->TaskType : -1; }
    const ZelkQuestDef* Def() const;
    std::string Name() const;
    std::string CueRaw() const;
    std::string RawStory() const;

    std::vector<std::string> RawSteps() const;
    std::vector<std::string> Steps() const;
    int32_t StepCount() const { return int32_t(RawSteps().size()); }
    bool StepOpen(int32_t step) const { return step >= 0 && step < MaxSteps && (Flow >> step & 1); }
    bool StepDone(int32_t step) const { return step >= 0 && step < MaxSteps && (Done >> step & 1); }
    int32_t CurrentStep() const;           // -1: none
    std::string CurrentRawStep() const;    // the last one when there is no current step
    std::string CurrentStepText() const;
    std::string CurrentStepTraceText() const;
    std::optional<ZelkQuestGoal> TryGetGoal() const;

    void Apply(const Protocol::Game::TaskListEntry& entry);
    std::string ToString() const;
};

}
