#pragma once

#include "Systems/ZelkModule.h"

namespace Zelk::Contest {

/// Arena. Not built yet.
class ZelkArena : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    std::function<int32_t()> VipOf = [] { return 0; };    // the own VIP level

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
