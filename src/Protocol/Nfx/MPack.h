#pragma once

#include "Protocol/Nfx/NetMiddle.h"

#include <span>
#include <string>
#include <string_view>

namespace Zelk::Protocol::Nfx {

namespace MPackType {
enum : uint16_t { MPT_DATA = 0, MPT_COMMAND = 1, MPT_MULTI_DATA = 2 };
}

struct MPackHeader {
    static constexpr size_t Size = 22;

    uint16_t Type = 0;
    uint16_t PackSize = 0;    // header and data
    uint32_t Id = 0;          // counts the commands of a connection
    uint16_t ConnectionId = 0;
    uint32_t AuthId = 0;
    uint16_t Para0 = 0;    // the command's number
    uint16_t Para1 = 0;
    uint16_t Para2 = 0;
    uint16_t Para3 = 0;

    uint16_t Command() const { return Para0; }
    uint16_t GetPara(int32_t i) const;    // throws ArgumentOutOfRange
    void SetPara(int32_t i, uint16_t v);

    static MPackHeader Read(std::string_view window);
    void Write(std::span<char> window) const;
};

/// One logical pack: a gate command with its arguments, or a block of game data.
struct MPack {
    MPackHeader Header;
    std::string Data;

    static MPack Create(uint16_t type, uint16_t p0, uint16_t p1, uint16_t p2, uint16_t p3, std::string_view data,
                        uint32_t authId = 0);
    static MPack CreateCommand(uint16_t command, uint16_t p1 = 0, uint16_t p2 = 0, uint16_t p3 = 0, std::string_view data = {});

    uint16_t Command() const { return Header.Para0; }
    size_t WireSize() const { return MPackHeader::Size + Data.size(); }
    bool HasData(size_t n) const { return Data.size() >= n; }
    void Write(std::span<char> window) const;    // with the true PackSize
    std::string ToArray() const;
};

}
