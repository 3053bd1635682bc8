/*
 * Hands what a client sends to OnBytes, and writes packets back once the test's Tamper has had its
 * chance to change them.
 */
#include "Server/Core/ServerLine.h"

namespace Server {

void ServerLine::Receive()
{
    char buffer[16384];
    // No value closes the line, and OnBytes isn't called.
    const std::optional<size_t> got = _socket->Read(buffer, sizeof buffer);
    if (!got)
        return Close();
    OnBytes({buffer, *got});
}

void ServerLine::Send(Outgoing packet)
{
    constexpr int Patience = 1000;    // ms for a client that doesn't read; the others wait too
    if (_closed)
        return;
    if (_tamper)
        _tamper(packet);
    // PieceSize must be above 0, or the loop would never end. Ten bytes at 4 leave as 4, 4 and 2;
    // a packet without bytes writes nothing but may still close the line.
    for (std::string_view left = packet.Bytes; !left.empty(); left.remove_prefix(std::min(packet.PieceSize, left.size())))
        _socket->Write(left.substr(0, packet.PieceSize), Patience);
    if (packet.ThenClose)
        Close();
}

}
