#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::JiLian {

/// Cimelia (soul vessels). Not built yet.
class ZelkJiLian : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
