#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Vip {

/// VIP level and cards. Only the level is followed; the rest is not built yet.
class ZelkVip : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    int32_t Level = 0;

    bool HasFun(int32_t) const { return false; }    // whether a card can do that
    float CardParam(int32_t) const { return std::numeric_limits<float>::quiet_NaN(); }

protected:
    void OnEvent(const Net::NetEvent& e) override
    {
        if (const auto* const vip = e.As<Net::VipLevelEvent>())
            Level = vip->Level;
    }
};

}
