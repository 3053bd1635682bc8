#pragma once

#include "Protocol/Game/Core/HPackChainWriter.h"
#include "Protocol/Game/Core/SPackMessage.h"
#include "Protocol/Game/World/PropBlock.h"

#include <optional>

/// The pet that follows its player.
namespace Zelk::Protocol::Game {

namespace FollowPetModeRequest {

HPackMessage AddTo(HPackChainWriter& writer, int32_t mode);
int32_t Parse(const HPackMessage& m);    // the raw mode
constexpr int32_t Normalize(int32_t raw) { return raw == 1 ? 1 : 0; }

}

namespace PetMessages {

struct ByteOf {
    uint32_t Crid = 0;
    uint8_t Value = 0;
};

SPackMessage FollowPetMode(uint32_t playerCrid, uint8_t mode);
SPackMessage PetFollow(uint32_t petCrid, bool returnHost);
SPackMessage SetPos(uint32_t petCrid, float x, float z);
SPackMessage Idle(uint32_t petCrid, float x, float z);
PropBlock SpeedBlock(uint32_t actorId, uint32_t petCrid, uint32_t sceneRaw, bool run, float speed);
std::optional<ByteOf> TryParseByte(const SPackMessage& m, uint16_t nucl);    // a command that carries one byte

}

}
