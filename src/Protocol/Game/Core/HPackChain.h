#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Protocol::Game {

struct HPackClientHeader {
    static constexpr size_t Size = 12;
    static constexpr size_t MaxPackSize = 488;
    static constexpr size_t MaxDataSize = MaxPackSize - Size;

    uint16_t PackSize = 0;    // header and data
    uint16_t Para0 = 0;       // the message's number
    uint16_t Para1 = 0;
    uint16_t Para2 = 0;
    uint16_t Para3 = 0;
    uint16_t SequenceCode = 0;

    static HPackClientHeader Read(std::string_view window);
    void Write(std::span<char> window) const;
};

/// A game message from the client.
struct HPackMessage {
    uint16_t Cmd = 0;
    uint16_t Para1 = 0;
    uint16_t Para2 = 0;
    uint16_t Para3 = 0;
    uint16_t Sequence = 0;
    std::string Data = {};

    size_t PackSize() const { return HPackClientHeader::Size + Data.size(); }
    void WriteTo(std::span<char> dest) const;
    std::string ToArray() const;
    std::string ToString() const;
};

/// What a server reads from a client: one block holds several messages.
namespace HPackChain {

std::vector<HPackMessage> Parse(std::string_view mpackData);    // throws ProtocolException

}

}
