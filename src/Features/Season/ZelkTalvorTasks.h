#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Talvor {

/// Season task board and login calendar. Not built yet.
class ZelkTalvorTasks : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
