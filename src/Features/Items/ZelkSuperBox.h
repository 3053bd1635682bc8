#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Items {

/// Chest (super box). Not built yet.
class ZelkSuperBox : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
