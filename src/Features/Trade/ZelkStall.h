#pragma once

#include "Game/Client/ZelkClientData.h"
#include "Game/Modules/ZelkModule.h"

#include <string>

namespace Zelk::Economy {

/// Player stalls. Not built yet.
class ZelkStall : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    static inline std::string& ClientRoot = Game::ZelkClientData::Root;
    bool BuyDialogOpen = false;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
