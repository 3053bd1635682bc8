#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Ztl {

/// Crystals. Not built yet.
class ZelkZtlCrystal : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
