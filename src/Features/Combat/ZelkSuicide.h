#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Character {
class ZelkStance;
}

namespace Zelk::Game {

/// Suicide action. Not built yet.
class ZelkSuicide : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    Character::ZelkStance* Stance = nullptr;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
