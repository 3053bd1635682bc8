#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Social {

/// Family. Not built yet.
class ZelkKindred : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
