#pragma once

#include "Systems/ZelkModule.h"

namespace Zelk::Quests {

/// Circle tasks. Not built yet.
class ZelkDailyTask : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
