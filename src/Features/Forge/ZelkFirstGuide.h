#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Ztl {

/// First-time forge guides. Not built yet.
class ZelkFirstGuide : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
