#pragma once

#include "Protocol/Game/Core/ChainBlocks.h"
#include "Protocol/Game/Core/HPackChain.h"
#include "Protocol/Game/Core/PacketSequence.h"

namespace Zelk::Protocol::Game {

/// Collects the client's game messages. Lives as long as its connection, since the messages are numbered.
class HPackChainWriter {
public:
    /// Throws ArgumentError, with nothing added, when the data is too long.
    HPackMessage Add(uint16_t cmd, uint16_t para1, uint16_t para2, uint16_t para3, std::string_view data = {});
    std::vector<std::string> Flush() { return _blocks.Flush(); }    // the data of one MPack each

    PacketSequenceCounter Sequence;

private:
    ChainBlocks _blocks;
};

}
