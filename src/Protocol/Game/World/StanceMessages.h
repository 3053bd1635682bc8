#pragma once

#include "Protocol/Game/Core/HPackChainWriter.h"
#include "Protocol/Game/Core/SPackMessage.h"
#include "Protocol/Game/World/PropBlock.h"

#include <optional>

/// Running, lying down, jumping.
namespace Zelk::Protocol::Game::StanceMessages {

constexpr uint16_t NuplRun = 29, NuplTired = 31, NuplPlayerState = 90;

HPackMessage AddRunState(HPackChainWriter& writer, bool run);
HPackMessage AddLieDown(HPackChainWriter& writer, bool lie);
HPackMessage AddJump(HPackChainWriter& writer);
std::optional<bool> ParseFlag(const HPackMessage& m, uint16_t cmd);

PropBlock& RunProp(PropBlock& block, bool run);
PropBlock& TiredProp(PropBlock& block, bool tired);
PropBlock& PlayerStateProp(PropBlock& block, uint8_t state);
SPackMessage Lie(uint32_t crid);
SPackMessage Jump(uint32_t crid);

}
