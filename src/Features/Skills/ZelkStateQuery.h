#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Skills {

/// State queries of target and team. Not built yet.
class ZelkStateQuery : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    void TeamSlots(const std::vector<uint32_t>&) {}    // follows the states of exactly these

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
