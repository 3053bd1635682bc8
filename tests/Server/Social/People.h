#pragma once

#include "Protocol/Game/Social/FriendMessages.h"
#include "Server/Core/Area.h"

/// Everybody who has ever been in the game, as lists and letters name them.
namespace Server::People {

using Zelk::Protocol::Game::FriendInfo;

std::optional<FriendInfo> ById(GameWorld& world, uint32_t gid);
std::optional<FriendInfo> ByName(GameWorld& world, std::string_view name);
void Meet(GameWorld& world, const Character& who);            // his player sees him in the list of characters
void Forget(GameWorld& world, uint32_t gid);                  // his character was deleted
Player* Here(const GameWorld& world, uint32_t gid);           // null when he is not in the game
bool Shuns(GameWorld& world, uint32_t who, uint32_t whom);    // has him on the black list
bool AreRelatives(const Player& one, const Player& other);    // of one family

// What the company of ./play brings along.
void SeedMail(Player& sender, const Character& to);
void SeedFamily(const std::vector<Player*>& company);

}
