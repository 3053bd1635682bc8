#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::JiLian {

/// Cimelia (soul vessels). Not built yet.
class ZelkJiLian : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    std::optional<bool> WakeFlag;    // whether vessels may be awakened; none until the server has told

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
