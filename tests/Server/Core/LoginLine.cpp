/*
 * Serves two kinds of client at one port: those that speak the login protocol, and a launcher that
 * posts a form by HTTP. OnBytes picks the path by how the bytes begin, while _reader and _form
 * keep whatever is incomplete until more arrives. Both paths check the name against the shared
 * Accounts. An accepted form yields a launch key, which a client can hand in with the _Ex message;
 * either login message, if accepted, is answered with a token and the gate's address.
 */
#include "Server/Core/LoginLine.h"

#include "Base/Errors.h"
#include "Base/Format.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Net/ZelkNetConfig.h"
#include "Protocol/NetIp.h"
#include "Protocol/Structs/LoginServerRecords.h"

namespace Server {

namespace Base = Zelk::Base;
using namespace Zelk::Protocol::EsLs;
using namespace Zelk::Protocol::Structs;

namespace {
constexpr uint32_t Accepted = 0, WrongAccount = 1001, WrongKey = 516;
const uint32_t GateIp = Zelk::Protocol::NetIp::ToRaw("127.0.0.1");
}

LoginLine::LoginLine(std::unique_ptr<Zelk::Base::Socket> socket, const Tamper& tamper, Accounts& accounts, Ports ports)
    : ServerLine(std::move(socket), tamper), _accounts(accounts), _ports(ports)
{}

void LoginLine::OnBytes(std::string_view bytes)
{
    // Once a form has begun, its later pieces must go the same way, though they don't start with
    // POST.
    if (!_form.empty() || bytes.starts_with("POST "))
        return OnForm(bytes);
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
        // The verdict goes out first, and only an accepted account is then admitted and shown the
        // gate.
        if (account)
            Reply(LoginMsg::MSG_LsToLogin_AllowEnterGame,
                  SLsEnterGame{.Token = _accounts.Admit(*account, false).Token, .Ip = GateIp, .Port = _ports.Gate}.ToArray());
    } else if (message.Type == LoginMsg::MSG_LoginToLs_ValidateUserAccount_Ex) {
        const auto login = SLoginUserAccountEx::Read(message.Payload);
        // UserPwd holds a launch key here, as NewLaunchKey made it for OnForm, so the lookup
        // differs from the one above.
        Account* const account = _accounts.ByLaunchKey(login.UserName, login.UserPwd);
        Reply(LoginMsg::MSG_LsToLogin_ValidateUserAccountBack_Ex,
              SLsValidateUserAccountBack{.Code = account ? Accepted : WrongKey}.ToArray());
        if (!account)
            return;
        const Accounts::Pass pass = _accounts.Admit(*account, true);
        Reply(LoginMsg::MSG_LsToLogin_AllowEnterGame_Ex,
              SLsEnterGameEx{
                  .Token = pass.Token, .User = account->Name, .Password = pass.Password, .Ip = GateIp, .Port = _ports.Gate}
                  .ToArray());
    }
}

void LoginLine::Reply(uint16_t type, std::string payload)
{
    // The type is repeated in Number, outside the bytes, so that a Tamper can pick out a message
    // without parsing it.
    Send({.Number = type, .Bytes = NetMsg{type, 0, std::move(payload)}.ToArray()});
}

// ---- the launcher's service

void LoginLine::OnForm(std::string_view bytes)
{
    constexpr size_t Longest = 8192;
    constexpr std::string_view HeadEnd = "\r\n\r\n", Length = "Content-Length:";
    _form += bytes;
    // The limit counts head and body together, over all pieces so far.
    if (_form.size() > Longest)
        throw Base::DataFormatError("a log-in form of endless length");
    const size_t headSize = _form.find(HeadEnd);
    if (headSize == std::string::npos)
        return;
    const std::string_view head = std::string_view(_form).substr(0, headSize);
    const std::string_view body = std::string_view(_form).substr(headSize + HeadEnd.size());
    // Waits for the rest of the body: with "Content-Length: 40" and 25 bytes here it returns, and
    // the next piece starts the search anew. A missing or unreadable length counts as 0, so the
    // form is then taken as complete.
    for (const std::string_view line : Base::SplitLines(head))
        if (Base::EqualsIgnoreCase(line.substr(0, Length.size()), Length)
            && body.size() < Base::ParseULong(Base::Trim(line.substr(Length.size()))).value_or(0))
            return;

    // The space after the path makes it match as a whole, so a longer path gets 404 as well.
    if (!head.starts_with("POST /launcher/v1/login "))
        return ReplyForm(404, Base::Json::MakeObject());
    const Base::Json form = Base::Json::Parse(body);
    // ByPassword gets the MD5 of the form's password in hex, whereas OnMessage hands on UserPwd as
    // it came.
    const Account* const account =
        _accounts.ByPassword(form["user"].Text(), Zelk::Net::ZelkNetConfig::Md5Hex(form["password"].Text()));
    if (!account)
        return ReplyForm(401, Base::Json::MakeObject().Set("code", int32_t(WrongAccount)));
    ReplyForm(200, Base::Json::MakeObject()
                       .Set("launchKey", _accounts.NewLaunchKey(account->Name))
                       .Set("ls", Base::Format("127.0.0.1:{0}", _ports.Login))
                       .Set("block", 1));
}

// Each form gets one answer and then the line closes; _form is never emptied, so a second query
// could not be told from the first.
void LoginLine::ReplyForm(int status, const Base::Json& answer)
{
    const std::string body = answer.Write();
    Send({.Bytes = Base::Format("HTTP/1.1 {0} -\r\nConnection: close\r\nContent-Type: application/json\r\n"
                                "Content-Length: {1}\r\n\r\n{2}",
                                status, body.size(), body),
          .ThenClose = true});
}

}
