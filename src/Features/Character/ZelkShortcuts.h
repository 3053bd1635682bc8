#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Character {

/// Server shortcut bar list. Not built yet.
class ZelkShortcuts : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
