#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::JiLian {

/// Cimelia (soul vessels). Not built yet.
class ZelkJiLian : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    std::optional<bool> WakeFlag;    // whether vessels may be awakened; none until the server has told

    // For the tooltip. What fills and computes them is not built yet.
    static inline std::vector<std::vector<int32_t>> MatchRows;    // eight numbers each; they tell what a vessel is worth
    static float HatchMinutes(int32_t /*id*/) { return -1; }    // -1: unknown
    static int32_t CompLevel(int32_t /*id*/, int32_t /*starLevel*/, int32_t& /*sideStarLevel*/, int32_t& /*composeCount*/,
                             int32_t& /*masterLevel*/, int32_t& /*expUsed*/)
    {
        return 0;
    }

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
