#pragma once

#include "Protocol/Game/Social/ChatChannel.h"
#include "Server/Core/Area.h"

namespace Server::Chat {

using Zelk::Protocol::Game::ChatChannel;

/// The channel of a group, such as a team. The area that knows its members registers it; without that nobody hears it.
///
///     const Chat::Group talk(Chat::ChatChannel::Team, [](Player& speaker, Player& other) { return SameTeam(speaker, other); });
struct Group {
    using Hears = bool (*)(Player& speaker, Player& other);    // also asked for the speaker himself
    Group(ChatChannel channel, Hears hears);
};

/// Of a character that nobody plays: it answers whispers by itself.
struct Talkative {
    bool Answers = false;
    size_t Said = 0;
};

Player* Named(const GameWorld& world, std::string_view name);    // null when he is not in the game
int32_t RoomOf(Player& player);                                  // in which he may speak; -1: none
int64_t MutedUntil(Player& player);                              // by the world's clock
bool IsInRoom(Player& player, int32_t roomId);

}
