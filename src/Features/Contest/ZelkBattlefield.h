#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Contest {

/// Who fights for which camp. Not built yet.
class ZelkCampTracker {
public:
    int32_t Of(uint32_t) const { return -1; }    // -1: unknown
};

/// Camp battlefield. Not built yet.
class ZelkBattlefield : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    ZelkCampTracker Camps;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
