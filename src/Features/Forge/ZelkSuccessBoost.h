#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Ztl {

/// Success-rate boosts. Not built yet.
class ZelkSuccessBoost : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
