#pragma once

#include "Protocol/Game/Social/ChatRoomMessages.h"

namespace Zelk::Chat {

/// A chat room, as far as the server has told of it.
struct ZelkChatRoomState {
    int32_t RoomId = -1;
    std::string Name = {}, Master = {}, Notice = {};
    std::vector<Protocol::Game::ChatRoomMember> Members = {}, Black = {};
};

}
