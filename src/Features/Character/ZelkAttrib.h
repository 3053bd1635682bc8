#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Character {

/// Character attributes. Not built yet.
class ZelkAttrib : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
