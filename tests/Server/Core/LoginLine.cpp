#include "Server/Core/LoginLine.h"

#include "Protocol/NetIp.h"
#include "Protocol/Structs/LoginServerRecords.h"

namespace Server {

using namespace Zelk::Protocol::EsLs;
using namespace Zelk::Protocol::Structs;

namespace {
constexpr uint32_t Accepted = 0, WrongAccount = 1001, WrongKey = 516;
const uint32_t GateIp = Zelk::Protocol::NetIp::ToRaw("127.0.0.1");
}

LoginLine::LoginLine(std::unique_ptr<Zelk::Base::Socket> socket, const Tamper& tamper, Accounts& accounts, uint16_t gatePort)
    : ServerLine(std::move(socket), tamper), _accounts(accounts), _gatePort(gatePort)
{}

void LoginLine::OnBytes(std::string_view bytes)
{
    _reader.Append(bytes);
    while (const std::optional<NetMsg> message = _reader.TryRead())
        OnMessage(*message);
}

void LoginLine::OnMessage(const NetMsg& message)
{
    if (message.Type == LoginMsg::MSG_LoginToLs_ValidateUserAccount) {
        const auto login = SLoginUserAccount::Read(message.Payload);
        Account* const account = _accounts.ByPassword(login.UserName, login.UserPwd);
        Reply(LoginMsg::MSG_LsToLogin_ValidateUserAccountBack,
              SLsValidateUserAccountBack{.Code = account ? Accepted : WrongAccount}.ToArray());
        if (account)
            Reply(LoginMsg::MSG_LsToLogin_AllowEnterGame,
                  SLsEnterGame{.Token = _accounts.Admit(*account, false).Token, .Ip = GateIp, .Port = _gatePort}.ToArray());
    } else if (message.Type == LoginMsg::MSG_LoginToLs_ValidateUserAccount_Ex) {
        const auto login = SLoginUserAccountEx::Read(message.Payload);
        Account* const account = _accounts.ByLaunchKey(login.UserName, login.UserPwd);
        Reply(LoginMsg::MSG_LsToLogin_ValidateUserAccountBack_Ex,
              SLsValidateUserAccountBack{.Code = account ? Accepted : WrongKey}.ToArray());
        if (!account)
            return;
        const Accounts::Pass pass = _accounts.Admit(*account, true);
        Reply(
            LoginMsg::MSG_LsToLogin_AllowEnterGame_Ex,
            SLsEnterGameEx{.Token = pass.Token, .User = account->Name, .Password = pass.Password, .Ip = GateIp, .Port = _gatePort}
                .ToArray());
    }
}

void LoginLine::Reply(uint16_t type, std::string payload)
{
    Send({.Number = type, .Bytes = NetMsg{type, 0, std::move(payload)}.ToArray()});
}

}
