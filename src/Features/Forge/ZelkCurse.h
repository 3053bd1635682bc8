#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Curse {

/// Curse removal. Not built yet.
class ZelkCurse : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
