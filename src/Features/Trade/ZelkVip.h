#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Vip {

/// VIP level and cards. Not built yet.
class ZelkVip : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    int32_t Level = 0;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
