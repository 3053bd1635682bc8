#pragma once

#include "Game/Modules/ZelkModule.h"

#include <string>

namespace Zelk::Quests {

/// Circle tasks. Not built yet.
class ZelkDailyTask : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    static inline std::string ClientRoot;    // of the legacy client's data; empty until the game client sets it

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
