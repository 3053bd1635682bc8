#pragma once

#include "Protocol/Game/Core/SPackMessage.h"

#include <optional>
#include <unordered_map>
#include <vector>

namespace Zelk::Protocol::Game {

/// The kind of a piece of a long message, in its first argument.
enum class SplitPiece : uint16_t { Head = 0, Fragment = 1, End = 2 };

/// Cuts the blocks of one connection into the server's messages and joins long ones that come in pieces.
class SPackChainReader {
public:
    /// Throws ProtocolException, and gives nothing of the block, when a size breaks the chain.
    std::vector<SPackMessage> Feed(std::string_view block);

    std::vector<std::string> Errors;    // what was dropped, the latest last

private:
    struct Transfer {
        SPackMessage Message;
        size_t Total = 0;
        uint64_t Number = 0;    // the lowest began first
    };

    std::optional<SPackMessage> Unit(const SPackClientHeader& header, std::string_view data);
    void Begin(uint32_t key, std::string_view head);
    void Note(std::string error);

    std::unordered_map<uint32_t, Transfer> _transfers;    // under way, by split key
    uint64_t _begun = 0;
};

}
