#pragma once

#include "Game/Modules/ZelkModule.h"

#include <string>

namespace Zelk::Activity {

/// Activity calendar. Not built yet.
class ZelkActivity : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    static inline std::string ClientRoot;    // of the legacy client's data; empty until the game client sets it

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
