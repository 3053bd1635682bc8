#pragma once

#include "Base/Sockets.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace Server {

/// A packet on its way to a client. A test may change it, hold it back (no bytes), or end the line with it.
struct Outgoing {
    bool FromGate = false;
    uint16_t Number = 0;    // of the login server's message or the gate's command
    bool IsGameData = false;
    std::string Bytes;
    size_t PieceSize = SIZE_MAX;    // what leaves at once
    bool ThenClose = false;
};
using Tamper = std::function<void(Outgoing&)>;

/// The server's end of one connection.
class ServerLine {
public:
    ServerLine(std::unique_ptr<Zelk::Base::Socket> socket, const Tamper& tamper) : _socket(std::move(socket)), _tamper(tamper) {}
    virtual ~ServerLine() = default;

    int Handle() const { return _socket->Handle(); }
    void Receive();    // whatever is there
    virtual void Flush() {}
    bool Closed() const { return _closed; }
    void Close() { _closed = true; }

protected:
    virtual void OnBytes(std::string_view bytes) = 0;    // throws when the client breaks the rules
    void Send(Outgoing packet);

private:
    std::unique_ptr<Zelk::Base::Socket> _socket;
    const Tamper& _tamper;
    bool _closed = false;
};

}
