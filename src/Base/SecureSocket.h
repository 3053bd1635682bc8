#pragma once

#include "Base/Sockets.h"

namespace Zelk::Base {

/// A TLS connection to a server whose certificate is trusted and names it. For one thread.
class SecureSocket {
public:
    /// `alsoTrusted` is a file of certificates besides the system's, or empty. Throws TimedOut, Cancelled or IoError.
    SecureSocket(const std::string& host, uint16_t port, int timeoutMs, const std::string& alsoTrusted, StopFlag stop = nullptr);
    ~SecureSocket();

    std::string Read(int timeoutMs, Bell& bell);    // what has come; may be nothing. Throws IoError at the end, too
    void Write(std::string_view bytes);

private:
    void Shake(int timeoutMs, StopFlag stop);
    void TakeIn();
    void SendOut();

    struct Cipher;
    std::unique_ptr<Socket> _socket;
    std::unique_ptr<Cipher> _cipher;
};

}
