#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Dungeon {

/// Dungeons. Not built yet.
class ZelkDungeon : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    std::function<int64_t()> MoneyProvider;    // -1: not known

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
