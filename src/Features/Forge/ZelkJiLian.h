#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::JiLian {

/// Cimelia (soul vessels). Not built yet.
class ZelkJiLian : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    std::optional<bool> WakeFlag;    // whether vessels may be awakened; none until the server has told
    static std::vector<std::vector<int32_t>> MatchRows() { return {}; }    // of the table that tells what a vessel is worth

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
