#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Social {

/// Family. Not built yet.
class ZelkKindred : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    bool InKindred() const { return false; }

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
