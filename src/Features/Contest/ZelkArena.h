#pragma once

#include "Game/Modules/ZelkModule.h"

#include <functional>
#include <string>

namespace Zelk::Contest {

/// Arena. Not built yet.
class ZelkArena : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    std::function<int32_t()> VipOf = [] { return 0; };    // the own VIP level

    bool RadarClick(std::string& why)    // opens or closes the box of who waits for a fight
    {
        why = "henüz kurulmadı";
        return false;
    }

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
