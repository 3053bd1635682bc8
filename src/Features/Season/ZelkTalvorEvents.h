#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Talvor {

/// Season event queue. Not built yet.
class ZelkTalvorEvents : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
