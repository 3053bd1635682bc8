#pragma once

#include "Game/Modules/ZelkModule.h"

#include <set>
#include <unordered_map>

namespace Zelk::Skills {

/// Asks the server for the states of the target and of the team, for each at most once a second. ZelkSkillStates takes the
/// answers.
class ZelkStateQuery : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    int32_t Sent = 0;

    bool Query(uint32_t crid);
    void TargetChanged(uint32_t crid, bool funcNpc);
    void TeamSlots(const std::vector<uint32_t>& crids);    // follows the states of exactly these
    void RequerySlots();

protected:
    void OnEvent(const Net::NetEvent&) override {}

private:
    std::unordered_map<uint32_t, double> _asked;    // when
    std::set<uint32_t> _slots;
};

}
