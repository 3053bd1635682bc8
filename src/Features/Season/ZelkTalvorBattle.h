#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Talvor {

/// Last-stand battle. Not built yet.
class ZelkTalvorBattle : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
