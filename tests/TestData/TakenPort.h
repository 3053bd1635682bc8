#pragma once

#include <cstdint>
#include <stdexcept>

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

namespace TestData {

/// A port of this machine where nobody listens. Nobody else gets it as long as this lives.
class TakenPort {
public:
    TakenPort()
    {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        if (bind(Handle, reinterpret_cast<sockaddr*>(&address), size)
            || getsockname(Handle, reinterpret_cast<sockaddr*>(&address), &size))
            throw std::runtime_error("no port");
        Number = ntohs(address.sin_port);
    }
    TakenPort(const TakenPort&) = delete;
    ~TakenPort() { close(Handle); }

    const int Handle = socket(AF_INET, SOCK_STREAM, 0);
    uint16_t Number = 0;
};

}
