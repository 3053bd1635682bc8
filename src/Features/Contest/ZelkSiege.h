#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Contest {

/// Siege of cities. Not built yet.
class ZelkSiege : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    std::function<uint32_t()> CorpsOf = [] { return 0xFFFFFFFF; };    // the own guild

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
