#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Ghost {

/// Ghost pots. Not built yet.
class ZelkGhostPot : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
