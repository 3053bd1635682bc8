#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::AutoKill {

/// Server auto-hunt. Not built yet.
class ZelkAutoKill : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
