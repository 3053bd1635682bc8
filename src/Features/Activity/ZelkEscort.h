#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Escort {

/// Escort carts. Not built yet.
class ZelkEscort : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
