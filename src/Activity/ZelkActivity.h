#pragma once

#include "Systems/ZelkModule.h"

namespace Zelk::Activity {

/// Activity calendar. Not built yet.
class ZelkActivity : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
