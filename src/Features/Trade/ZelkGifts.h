#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Gifts {

/// Gifts, online prize, offline experience. Not built yet.
class ZelkGifts : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
