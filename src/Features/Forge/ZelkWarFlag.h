#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Ztl {

/// War inscription. Not built yet.
class ZelkWarFlag : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
