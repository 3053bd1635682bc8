#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Items {

/// Lottery. Not built yet.
class ZelkLottery : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
