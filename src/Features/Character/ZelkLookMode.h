#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Character {

/// Fashion and wing look modes. Not built yet.
class ZelkLookMode : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
