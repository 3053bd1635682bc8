#pragma once

#include "Protocol/Game/Core/HPackChain.h"

#include <optional>
#include <utility>

/// What a server reads from the client's requests about tasks.
namespace Zelk::Protocol::Game::TaskRequests {

int16_t QueryType(const HPackMessage& m);
std::pair<int32_t, bool> Trace(const HPackMessage& m);    // the task, and whether it is to be traced
std::optional<int32_t> DeleteId(const HPackMessage& m);

}
