/*
 * Turns messages into bytes and checks headers that came in. On the wire stand the eight header
 * bytes, laid out as in memory, and then the payload. ToArray makes a string of the exact size and
 * lets Encode fill it.
 */
#include "Protocol/EsLs/NetMsg.h"

#include "Base/Bytes.h"
#include "Base/Format.h"
#include "Protocol/ProtocolException.h"

namespace Zelk::Protocol::EsLs {

NetMsgHeader NetMsgHeader::Read(std::string_view bytes) { return Base::Load<NetMsgHeader>(bytes); }
void NetMsgHeader::Write(std::span<char> destination) const { Base::Store(destination, 0, *this); }
// 2 + 2 + 4 bytes leave no padding. A new field would shift the payload for the other side.
static_assert(sizeof(NetMsgHeader) == NetMsgHeader::Size);

std::optional<std::string> NetMsgHeader::ValidateSize() const
{
    if (PayloadSize <= MaxPayloadSize)
        return std::nullopt;
    return Base::Format("size {0} > {1}", PayloadSize, MaxPayloadSize);
}

std::optional<std::string> NetMsgHeader::ValidateFromClient() const
{
    // The type is checked before the size: 999 is refused here, and 1000 goes on to ValidateSize.
    if (Type < NetSysMsg::MSG_USER_USE)
        return Base::Format("type {0} < {1}", Type, NetSysMsg::MSG_USER_USE);
    return ValidateSize();
}

size_t NetMsg::Encode(std::span<char> destination) const
{
    // Must come before the cast to uint16_t below, which would turn a length of 65536 into 0.
    if (Payload.size() > NetMsgHeader::MaxPayloadSize)
        throw ProtocolException(Base::Format("NetMsg payload {0} > {1}", Payload.size(), NetMsgHeader::MaxPayloadSize));
    if (destination.size() < WireSize())
        throw Base::ArgumentError("destination");
    NetMsgHeader{uint16_t(Payload.size()), Type, Value}.Write(destination);
    std::memcpy(destination.data() + NetMsgHeader::Size, Payload.data(), Payload.size());
    return WireSize();
}

std::string NetMsg::ToArray() const
{
    std::string bytes(WireSize(), '\0');
    Encode(bytes);
    return bytes;
}

}
