#pragma once

#include "Protocol/EsLs/NetMsg.h"
#include "Protocol/ReceiveBuffer.h"

namespace Zelk::Protocol::EsLs {

/// Takes the login server's stream apart into messages. After a ProtocolException the stream is lost.
class NetMsgReader {
public:
    explicit NetMsgReader(bool serverSide) : ServerSide(serverSide) {}

    const bool ServerSide;    // a server refuses transport messages

    void Append(std::string_view bytes) { _buffer.Append(bytes); }
    std::optional<NetMsg> TryRead();                         // none while no message is complete
    std::optional<NetMsg> Read(const ByteSource& stream);    // waits for one; none at the end of the stream
    size_t Buffered() const { return _buffer.Count(); }

private:
    ReceiveBuffer _buffer{1024};
};

}
