#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Quests {

/// Quest cue tables. Not built yet.
class ZelkQuestCue : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
