#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Quests {

/// First-time flags. Not built yet.
class ZelkFirstFlags : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
