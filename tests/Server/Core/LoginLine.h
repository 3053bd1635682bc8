#pragma once

#include "Base/Json.h"
#include "Protocol/EsLs/NetMsgReader.h"
#include "Server/Core/Accounts.h"
#include "Server/Core/ServerLine.h"

namespace Server {

/// The login server: checks who comes, and shows the way to the gate. At the same port it is the launcher's service, which
/// gives players without a launcher a key.
class LoginLine final : public ServerLine {
public:
    struct Ports {
        uint16_t Login, Gate;
    };
    LoginLine(std::unique_ptr<Zelk::Base::Socket> socket, const Tamper& tamper, Accounts& accounts, Ports ports);

private:
    void OnBytes(std::string_view bytes) override;
    void OnMessage(const Zelk::Protocol::EsLs::NetMsg& message);
    void Reply(uint16_t type, std::string payload);
    void OnForm(std::string_view bytes);
    void ReplyForm(int status, const Zelk::Base::Json& answer);

    Accounts& _accounts;
    const Ports _ports;
    Zelk::Protocol::EsLs::NetMsgReader _reader{true};
    std::string _form;    // what has come of a query by HTTP
};

}
