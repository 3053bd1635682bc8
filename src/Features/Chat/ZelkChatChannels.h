#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Social {
class ZelkFriends;
}

namespace Zelk::Chat {

/// Chat channels. Not built yet.
class ZelkChatChannels : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    Social::ZelkFriends* Friends = nullptr;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
