#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Economy {

/// Depot. Not built yet.
class ZelkDepot : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    bool IsOpen() const { return false; }

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
