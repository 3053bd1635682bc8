#pragma once

#include "Protocol/EsLs/NetMsgReader.h"
#include "Server/Core/Accounts.h"
#include "Server/Core/ServerLine.h"

namespace Server {

/// The login server: checks who comes, and shows the way to the gate.
class LoginLine final : public ServerLine {
public:
    LoginLine(std::unique_ptr<Zelk::Base::Socket> socket, const Tamper& tamper, Accounts& accounts, uint16_t gatePort);

private:
    void OnBytes(std::string_view bytes) override;
    void OnMessage(const Zelk::Protocol::EsLs::NetMsg& message);
    void Reply(uint16_t type, std::string payload);

    Accounts& _accounts;
    const uint16_t _gatePort;
    Zelk::Protocol::EsLs::NetMsgReader _reader{true};
};

}
