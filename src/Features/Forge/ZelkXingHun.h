#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::XingHun {

/// Star souls. Not built yet.
class ZelkXingHun : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
