/*
 * Collects outgoing server messages in a ChainBlocks, from which Flush takes the blocks. A long
 * message passes through Split on its way there.
 */
#pragma once

#include "Protocol/Game/Core/ChainBlocks.h"
#include "Protocol/Game/Core/SPackMessage.h"
#include "Protocol/Nfx/MPack.h"

namespace Zelk::Protocol::Game {

/// The server's side: collects its messages and sends long ones in pieces under one key.
class SPackChainWriter {
public:
    explicit SPackChainWriter(uint32_t splitKey = 0) : SplitKey(splitKey) {}

    // Shared by the split messages of this writer, so the pieces of one must go out before the
    // next begins: a new head under the same key replaces the unfinished transfer in the reader.
    const uint32_t SplitKey;

    void Add(const SPackMessage& msg);
    void Add(uint16_t cmd, uint16_t para1, uint16_t para2, uint16_t para3, std::string data = {})
    {
        Add(SPackMessage{cmd, para1, para2, para3, std::move(data)});
    }
    bool HasData() const { return _blocks.HasData(); }
    std::vector<std::string> Flush() { return _blocks.Flush(); }

    static std::vector<SPackMessage> Split(const SPackMessage& msg, uint32_t splitKey);    // throws ArgumentError
    static Nfx::MPack ToMPack(std::string_view block, uint16_t gateCharacterId = 0, uint32_t authId = 0);

private:
    ChainBlocks _blocks;
};

}
