#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Ghost {

/// Ghost pots. Not built yet.
class ZelkGhostPot : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    static bool IsGhostItem(int32_t itemId) { return itemId == 570000; }    // the table of pots is not built yet

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
