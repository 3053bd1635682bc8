#pragma once

#include "Protocol/Game/World/TaskMessages.h"

#include <optional>
#include <string>
#include <vector>

namespace Zelk::SelfTests {
class Scenario;
}

/// Quests that the client brings texts for, in the order of their table, for scenarios that need some.
namespace Zelk::SelfTests::QuestSamples {

using Protocol::Game::TaskListEntry;

struct Sample {
    int32_t Id = 0;
    std::string Name, Cue;    // the cue has the steps with their links

    bool LeadsSomewhere() const;    // its first step has a place to go to
};
std::vector<Sample> Named();

TaskListEntry Followed(int32_t id);    // as the server tells of one whose first step is open

/// Lets the player follow a quest whose second step has a link in the tracker; -1: there is none.
int32_t FollowWithLink(const Scenario& scenario);
void Forget(const Scenario& scenario, int32_t id);

}
