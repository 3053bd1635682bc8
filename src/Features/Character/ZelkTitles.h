#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Titles {

/// Titles. Not built yet.
class ZelkTitles : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
