/*
 * Cuts messages out of buffered bytes. TryRead takes one whole message off the front, or leaves
 * the buffer as it is while header or payload is incomplete.
 */
#include "Protocol/EsLs/NetMsgReader.h"

#include "Protocol/ProtocolException.h"

namespace Zelk::Protocol::EsLs {

std::optional<NetMsg> NetMsgReader::TryRead()
{
    const std::string_view waiting = _buffer.Waiting();
    if (waiting.size() < NetMsgHeader::Size)
        return std::nullopt;
    const NetMsgHeader header = NetMsgHeader::Read(waiting);
    // Checked before the payload is awaited, so a bad header fails at once. It is not consumed,
    // and the next call meets it again.
    if (const auto reason = ServerSide ? header.ValidateFromClient() : header.ValidateSize())
        throw ProtocolException("NetMsg header invalid: " + *reason);
    const size_t size = NetMsgHeader::Size + header.PayloadSize;
    if (waiting.size() < size)
        return std::nullopt;
    NetMsg message{header.Type, header.Value, std::string(waiting.substr(NetMsgHeader::Size, header.PayloadSize))};
    // Only after the payload is copied, because `waiting` looks into the buffer.
    _buffer.Consume(size);
    return message;
}

std::optional<NetMsg> NetMsgReader::Read(const ByteSource& stream) { return ReadNext(*this, stream, "NetMsg truncated"); }

}
