#pragma once

#include "Systems/ZelkModule.h"

namespace Zelk::Economy {

/// Player stalls. Not built yet.
class ZelkStall : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
