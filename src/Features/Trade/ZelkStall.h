#pragma once

#include "Game/Modules/ZelkModule.h"

#include <string>

namespace Zelk::Economy {

/// Player stalls. Not built yet.
class ZelkStall : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    static inline std::string ClientRoot;    // of the legacy client's data; empty until the game client sets it

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
