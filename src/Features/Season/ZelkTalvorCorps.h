#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Talvor {

/// Season guild goals. Not built yet.
class ZelkTalvorCorps : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
