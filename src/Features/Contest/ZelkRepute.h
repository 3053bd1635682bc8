#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Repute {

/// The rules of reputation. Only the defaults that the chat needs stand here; reading them is not built yet.
struct ReputeConfig {
    std::array<int32_t, 4> SceneCallLevel = {0, 1, 2, 3}, WorldCallLevel = {4, 5, 6, 7};    // of the four tiers
};

/// Reputation and its exchange shops. Not built yet.
class ZelkRepute : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    static const ReputeConfig& Config()
    {
        static const ReputeConfig config;
        return config;
    }
    bool PrestigeKnown() const { return false; }
    int32_t PrestigeLevel() const { return 0; }

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
