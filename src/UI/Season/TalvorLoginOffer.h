#pragma once

#include <string>

namespace Zelk::Talvor {
class ZelkTalvorTasks;
struct TalvorRewardDef;
}

namespace Zelk::UI {

/// What the login calendar offers now: today's reward, after that the one of the pass, and at last a look at tomorrow's.
struct TalvorLoginOffer {
    bool Pass = false;         // the reward of the pass is next
    bool Claimable = false;    // whichever is next
    bool Done = false;         // today's is claimed, and no other follows
    std::string Caption, ButtonText;
    const Talvor::TalvorRewardDef* Reward = nullptr;

    static TalvorLoginOffer Of(const Talvor::ZelkTalvorTasks& m);
};

}
