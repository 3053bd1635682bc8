#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Ztl {

/// Card sockets. Not built yet.
class ZelkZtlCard : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    static std::optional<int32_t> StoneValuation(int32_t) { return std::nullopt; }    // by its row of levels

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
