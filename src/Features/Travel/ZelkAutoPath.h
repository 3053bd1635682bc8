#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::World {

/// Finds the way through scenes and their gates. Not built yet.
class ZelkAutoPath : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    static inline std::string ClientRoot;    // of the legacy client's data; empty until the game client sets it

    void Cancel(const std::string&) {}

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
