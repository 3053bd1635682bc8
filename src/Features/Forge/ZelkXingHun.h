#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::XingHun {

/// Star souls. Not built yet.
class ZelkXingHun : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    static std::optional<int64_t> Valuation(int32_t) { return std::nullopt; }    // of a soul, by its row of upgrades

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
