#pragma once

#include "Protocol/Game/Social/CorpsMessages.h"

#include <span>

namespace Zelk::Systems {
class ZelkLink;
}

/// A guild whose server is the scenario: a guild module on its link then knows it.
namespace Zelk::SelfTests::DemoGuild {

constexpr uint32_t Id = 70154;
constexpr int32_t Version = 3;
constexpr uint16_t Leader = 0, Vice = 1, Common = 9;

struct Member {
    uint32_t RoleId;
    std::string_view Name;
    uint16_t Rank;
    uint8_t Profession, Level;
    uint32_t Hall = Protocol::Game::CorpsHallType::Common;
    bool Online = true;
    uint32_t Activity = 0;
};

struct State {
    uint32_t Friend = Protocol::Game::NoCorps, Enemy = Protocol::Game::NoCorps;    // other guilds
    uint32_t Money = 0;
    std::vector<Protocol::Game::CorpsHallInfo> Halls = {};    // none: the guild has no branches
};

/// The first of them is the own character, with that rank; the second one leads when he doesn't. No rank: he is in no guild.
void Tell(Systems::ZelkLink& link, std::optional<uint16_t> ownRank, std::span<const Member> members, const State& state = {});

}
