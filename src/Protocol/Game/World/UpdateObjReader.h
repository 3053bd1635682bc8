#pragma once

#include "Protocol/Game/Core/SPackMessage.h"
#include "Protocol/Game/World/PropBlock.h"

namespace Zelk::Protocol::Game {

/// Changed properties of one object, as they came.
struct UpdateObjBlock {
    uint16_t TotalSize = 0;
    uint32_t ActorId = 0;
    uint32_t Crid = 0;
    uint32_t SceneRaw = 0;
    std::vector<PropBlock::Prop> Props;
    bool SizeConsistent = false;    // the size and the count that it names are those of its properties
};

/// Takes a message of changed properties apart. A value's size follows from its id.
namespace UpdateObjReader {

int32_t PropSize(uint16_t id);                               // -1: the first byte of the value holds it
std::vector<UpdateObjBlock> Parse(const SPackMessage& m);    // throws ProtocolException
std::vector<UpdateObjBlock> Parse(int32_t numObjects, std::string_view data);

}

}
