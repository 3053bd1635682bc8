#pragma once

#include "Base/Files.h"
#include "TestData/HttpServer.h"

namespace TestData {

/// Brings https to a web server that speaks http. Its certificate is made anew each time; while this lives, the client trusts
/// it, and no other.
class SecureDoor {
public:
    explicit SecureDoor(const HttpServer& server);
    ~SecureDoor();

    std::string Address(std::string_view path = "/") const;    // "https://127.0.0.1:40001/login"

private:
    void Listen();
    void Pass(Zelk::Base::Socket& client) const;

    struct Identity;
    const Zelk::Base::Files::TemporaryFolder _folder;
    const std::unique_ptr<Identity> _identity;
    const uint16_t _inner;
    Zelk::Base::Listener _listener;
    std::atomic<bool> _stopping = false;
    std::thread _thread;
};

}
