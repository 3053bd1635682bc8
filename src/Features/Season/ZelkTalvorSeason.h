#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Talvor {

/// Season card, ranks and points. Not built yet.
class ZelkTalvorSeason : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    static ZelkTalvorSeason* Get() { return nullptr; }
    bool Enabled() const { return false; }

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
