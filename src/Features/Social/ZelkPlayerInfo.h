#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Chat {
class ZelkChatChannels;
}

namespace Zelk::Social {

class ZelkFriends;

/// Inspecting other players. Not built yet.
class ZelkPlayerInfo : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    // They know the professions of some.
    ZelkFriends* Friends = nullptr;
    Zelk::Chat::ZelkChatChannels* Chat = nullptr;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
