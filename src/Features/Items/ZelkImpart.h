#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Items {

/// Impart and inherit. Not built yet.
class ZelkImpart : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
