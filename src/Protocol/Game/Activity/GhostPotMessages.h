/*
 * Declares the outcome codes, the success record and the builders and readers for a pot's
 * messages; both readers return nothing when the code or the size of the data doesn't fit.
 */
#pragma once

#include "Protocol/Game/Core/HPackChain.h"
#include "Protocol/Game/Core/SPackMessage.h"

#include <optional>

/// A pot that sucks up the souls of slain monsters.
namespace Zelk::Protocol::Game::GhostPotMessages {

constexpr uint16_t MsgSuckSucceed = 16, MsgSuckFull = 17, MsgSuckFailed = 18;
constexpr uint16_t BallSystem = 0, ContainReason = 1;

struct Sucked {
    uint32_t JarErid = 0;
    int32_t GhostExp = 0;
};

SPackMessage SuckSucceed(uint32_t jarErid, int32_t ghostExp);
SPackMessage SuckFailed();
std::optional<Sucked> ReadSuckSucceed(uint16_t para1, std::string_view payload);
std::optional<uint32_t> ReadQuizJar(const HPackMessage& m);

}
