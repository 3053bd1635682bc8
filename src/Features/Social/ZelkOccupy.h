#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Social {

/// Territory occupation. Not built yet.
class ZelkOccupy : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    uint32_t DefendCorps = 0xFFFFFFFF;    // which holds the territory

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
