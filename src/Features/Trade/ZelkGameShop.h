#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Shop {

/// Item mall. Not built yet.
class ZelkGameShop : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    int64_t TongBao = -1, BindTongBao = -1;    // the points of the player; -1: not known

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
