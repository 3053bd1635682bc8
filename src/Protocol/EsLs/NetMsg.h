#pragma once

#include "Protocol/EsLs/LoginMsg.h"

#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace Zelk::Protocol::EsLs {

struct NetMsgHeader {
    static constexpr size_t Size = 8;
    static constexpr uint16_t MaxPayloadSize = 19992;

    uint16_t PayloadSize = 0;
    uint16_t Type = 0;
    uint32_t Value = 0;

    static NetMsgHeader Read(std::string_view bytes);
    void Write(std::span<char> destination) const;

    // The reason why it is refused, none when it is sound.
    std::optional<std::string> ValidateSize() const;
    std::optional<std::string> ValidateFromClient() const;
};

/// A message to or from the login server.
struct NetMsg {
    uint16_t Type = 0;
    uint32_t Value = 0;
    std::string Payload = {};

    static NetMsg Disconnect(uint32_t code) { return {NetSysMsg::NET_MSG_SERVER_DISCONNECT, code}; }

    size_t WireSize() const { return NetMsgHeader::Size + Payload.size(); }
    size_t Encode(std::span<char> destination) const;    // throws ProtocolException for a payload that is too long
    std::string ToArray() const;
};

}
