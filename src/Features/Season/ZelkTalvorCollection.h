#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Talvor {

/// Collection. Not built yet.
class ZelkTalvorCollection : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
