#pragma once

#include "Base/Bell.h"

#include <atomic>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace Zelk::Base {

using StopFlag = const std::atomic<bool>*;    // set by another thread, it ends a wait soon after with Cancelled

/// The host's first IPv4 address in its dotted form. Throws IoError when it has none, or TimedOut.
std::string ResolveIpv4(const std::string& host, int timeoutMs, StopFlag stop = nullptr);

/// A TCP connection. One thread reads and writes; Close may come from any thread and wakes it.
class Socket {
public:
    /// Resolves the name and tries its addresses in turn, each for its share of the time. Throws TimedOut or IoError.
    static std::unique_ptr<Socket> Connect(const std::string& host, uint16_t port, int timeoutMs, StopFlag stop = nullptr);
    Socket(const Socket&) = delete;
    ~Socket();

    bool Readable(int timeoutMs);                // data, or the end, is there
    bool Readable(int timeoutMs, Bell& bell);    // gives up when the bell rings

    /// None when either side has closed, 0 when nothing is there. Throws IoError.
    std::optional<size_t> Read(char* into, size_t most);

    /// All of them. Throws TimedOut when nothing moves for so long, or IoError.
    void Write(std::string_view bytes, int timeoutMs = 30'000);

    void Close() noexcept;
    const std::string& PeerAddress() const { return _peer; }    // "127.0.0.1"
    int Handle() const { return _handle; }                      // to wait for several at once

private:
    friend class Listener;
    explicit Socket(int handle);

    const int _handle;
    std::string _peer;
    std::atomic<bool> _closed = false;
};

/// Accepts connections on this machine. For test and demo servers.
class Listener {
public:
    explicit Listener(uint16_t port = 0, const std::string& address = "127.0.0.1");    // 0: a free port; throws IoError
    Listener(const Listener&) = delete;
    ~Listener();

    uint16_t Port() const { return _port; }
    std::unique_ptr<Socket> Accept(int timeoutMs);    // null when nobody came
    void Close() noexcept;                            // wakes Accept; from any thread
    int Handle() const { return _handle; }

private:
    const int _handle;
    uint16_t _port = 0;
};

}
