#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Craft {

/// Production profession. Not built yet.
class ZelkPharmacy : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    static inline bool Ported = false;    // the server lets one choose a profession

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
