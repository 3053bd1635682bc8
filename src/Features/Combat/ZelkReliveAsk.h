#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Game {

/// Relive offers from other players. Not built yet.
class ZelkReliveAsk : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
