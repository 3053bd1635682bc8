#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Social {

/// Player lock. Not built yet.
class ZelkPlayerLock : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
