#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Craft {

/// NPC compound. Not built yet.
class ZelkNpcCompound : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    bool IsOpen() const { return false; }

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
