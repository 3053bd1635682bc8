#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Contest {

/// Camp battlefield. Not built yet.
class ZelkBattlefield : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
