#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Ztl {

/// Card sockets. Not built yet.
class ZelkZtlCard : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
