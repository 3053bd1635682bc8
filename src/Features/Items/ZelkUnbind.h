#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Items {

/// Unbinding items. Not built yet.
class ZelkUnbind : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
