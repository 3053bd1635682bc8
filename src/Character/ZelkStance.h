#pragma once

#include "Systems/ZelkModule.h"

namespace Zelk::Character {

/// Stances of players. Not built yet.
class ZelkStance : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
