#pragma once

#include "Protocol/Game/Core/SPackMessage.h"

namespace Zelk::Protocol::Game::ChatMessages {

SPackMessage UserVipLevel(int32_t level);    // decides what a player may say where

}
