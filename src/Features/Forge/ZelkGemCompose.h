#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::GemCompose {

/// Gem compose. Not built yet.
class ZelkGemCompose : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
