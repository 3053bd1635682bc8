#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Repute {

/// Reputation and its exchange shops. Not built yet.
class ZelkRepute : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
