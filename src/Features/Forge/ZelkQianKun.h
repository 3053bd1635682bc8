#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::JiLian {

/// Pet bag. Not built yet.
class ZelkQianKun : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
