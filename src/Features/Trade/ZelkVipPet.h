#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Vip {

/// VIP pets. Not built yet.
class ZelkVipPet : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
