#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace Zelk::Protocol::Game {

/// The value of a message argument that is not used.
constexpr uint16_t NoPara = 0xFFFF;

struct SPackClientHeader {
    static constexpr size_t Size = 10;

    uint16_t PackSize = 0;    // header and data
    uint16_t Para0 = 0;       // the message's number
    uint16_t Para1 = 0;
    uint16_t Para2 = 0;
    uint16_t Para3 = 0;

    static SPackClientHeader Read(std::string_view window);
    void Write(std::span<char> window) const;
};

/// A game message from the server.
struct SPackMessage {
    static constexpr size_t MaxUnsplitPackSize = 488;    // longer ones travel in pieces
    static constexpr size_t MaxSplitFragmentData = 478;

    uint16_t Cmd = 0;
    uint16_t Para1 = 0;
    uint16_t Para2 = 0;
    uint16_t Para3 = 0;
    std::string Data = {};

    size_t PackSize() const { return SPackClientHeader::Size + Data.size(); }
    void WriteTo(std::span<char> dest) const;    // throws InvalidState when it is too large
    std::string ToArray() const;
    std::string ToString() const;
};

}
