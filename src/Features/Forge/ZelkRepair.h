#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Repair {

/// Repair and identify. Not built yet.
class ZelkRepair : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
