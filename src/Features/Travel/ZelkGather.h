#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::World {

/// Gathering. Not built yet.
class ZelkGather : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
