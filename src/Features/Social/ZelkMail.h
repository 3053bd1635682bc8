#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Social {

class ZelkFriends;

/// Mail. Not built yet.
class ZelkMail : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    ZelkFriends* Friends = nullptr;    // whose black list counts here too
    std::function<int64_t()> MoneyProvider;
    std::function<int32_t()> LevelProvider;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
