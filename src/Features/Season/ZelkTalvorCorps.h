#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Talvor {

/// Season guild goals. Not built yet.
class ZelkTalvorCorps : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    bool Shows() const { return false; }    // the guild window has a tab for its tasks
    int32_t Pending() const { return 0; }    // rewards that wait
    void RequestFresh() {}

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
