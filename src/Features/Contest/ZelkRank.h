#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Rank {

/// Rank lists. Not built yet.
class ZelkRank : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
