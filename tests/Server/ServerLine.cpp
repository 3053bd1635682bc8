#include "Server/ServerLine.h"

namespace Server {

void ServerLine::Receive()
{
    char buffer[16384];
    const std::optional<size_t> got = _socket->Read(buffer, sizeof buffer);
    if (!got)
        return Close();
    OnBytes({buffer, *got});
}

void ServerLine::Send(Outgoing packet)
{
    constexpr int Patience = 1000;    // ms for a client that doesn't read; the others wait too
    if (_tamper)
        _tamper(packet);
    _socket->Write(packet.Bytes, Patience);
    if (packet.ThenClose)
        Close();
}

}
