#pragma once

#include "Protocol/Game/Core/HPackChainWriter.h"
#include "Protocol/Game/Core/SPackMessage.h"
#include "Protocol/Game/World/PropBlock.h"

#include <optional>

/// Players that fight players.
namespace Zelk::Protocol::Game::PkMessages {

constexpr uint16_t NuplPkSwitch = 86, NuplPkPoint = 87, NuplRedName = 106;

HPackMessage AddSwitch(HPackChainWriter& writer, uint16_t mode);
std::optional<uint16_t> ParseSwitch(const HPackMessage& m);

PropBlock& PkSwitchProp(PropBlock& block, uint16_t mode);
PropBlock& PkPointProp(PropBlock& block, float points);
PropBlock& BlueNameProp(PropBlock& block, int32_t value);

struct Killer {
    uint32_t VictimGlobalId = 0;
    std::string Name = {};
};
SPackMessage KilledBy(uint32_t victimGlobalId, std::string_view killerName);
SPackMessage YouKilled(std::string_view victimName);
Killer ParseKilledBy(const SPackMessage& m);    // throws ProtocolException

}
