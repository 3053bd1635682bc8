#pragma once

#include "Protocol/Nfx/MPack.h"
#include "Protocol/Nfx/NfxCipher.h"

#include <vector>

namespace Zelk::Protocol::Nfx {

namespace NfxLimits {
constexpr size_t PackHeaderSize = 6;
constexpr size_t PackDataSize = 512;
constexpr size_t PackSize = PackHeaderSize + PackDataSize;
constexpr size_t MPackHeaderSize = MPackHeader::Size;
constexpr size_t MaxMPackDataSize = 488;
constexpr size_t MaxMPackSize = MPackHeaderSize + MaxMPackDataSize;
constexpr size_t LengthPrefixSize = 2;    // in front of each MPack
}

namespace PackType {
enum : uint16_t { NPT_DATA = 0, NPT_HEARTBEAT = 1 };
}

struct PackHeader {
    uint16_t Type = 0;
    uint16_t PackSize = 0;    // the whole PACK
    uint16_t NumberLogicalPack = 0;

    static PackHeader Read(std::string_view window);
    void Write(std::span<char> window) const;
};

/// One PACK of the gate's stream: a header and a scrambled body of MPacks.
namespace NfxPack {

std::string Encode(const std::vector<MPack>& mpacks, const NfxScrambling& how);
void Decode(std::string_view pack, const NfxScrambling& how, std::vector<MPack>& output);    // appends all or, on an error, none
void ValidateHeader(const PackHeader& h);                                                    // throws ProtocolException

}

}
