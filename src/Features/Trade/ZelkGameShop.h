#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Shop {

/// Item mall. Not built yet.
class ZelkGameShop : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
