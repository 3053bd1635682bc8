#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Character {

/// Stances of players. Not built yet.
class ZelkStance : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    // False, with the reason, when it can't be now.
    bool Jump(std::string&) { return false; }
    bool ToggleSit(std::string&) { return false; }
    bool ToggleRun(std::string&) { return false; }

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
