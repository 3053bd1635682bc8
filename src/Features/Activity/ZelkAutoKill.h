#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::AutoKill {

/// Server auto-hunt. Not built yet.
class ZelkAutoKill : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    bool Running = false, Pending = false;
    bool RunningWithoutPearl = false;
    int32_t CurrentKind() const { return 0; }
    int32_t PearlLeftSeconds() const { return -1; }
    bool Start(std::string&) { return false; }
    bool Stop(std::string&) { return false; }

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
