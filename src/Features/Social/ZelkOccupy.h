#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Social {

/// Territory occupation. Not built yet.
class ZelkOccupy : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
