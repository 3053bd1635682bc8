#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Social {

/// Guild (corps). Not built yet.
class ZelkGuild : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    uint32_t CorpsId = 0xFFFFFFFF;                      // the own one
    std::string CorpsNameOf(uint32_t) { return {}; }    // asks the server for unknown ones

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
