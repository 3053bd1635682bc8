#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Items {

/// Transfer stones. Not built yet.
class ZelkTransferStone : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
