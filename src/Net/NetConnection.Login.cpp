/*
 * Logs an account in at the login server and returns the address and token for the gate, which
 * ConnectGate takes over. LoginLs connects, lets SendLogin send the account and then feeds what
 * arrives to HandleLs until that yields an answer. The result is empty after a stop; silence and a
 * closed connection are thrown as errors. An account goes out with either its password or a launch
 * key, and the launch key is given up in the process.
 */
#include "Net/NetConnection.h"

#include "Base/Bytes.h"
#include "Base/Errors.h"
#include "Base/Sockets.h"
#include "Net/ZelkLaunchHandoff.h"
#include "Protocol/EsLs/NetMsgReader.h"
#include "Protocol/NetIp.h"
#include "Protocol/ProtocolException.h"
#include "Protocol/Structs/LoginServerRecords.h"

/// The login server: one account goes out, the way to the gate comes back.
namespace Zelk::Net {

using namespace Protocol::EsLs;
using namespace Protocol::Structs;
using Protocol::ProtocolException;

std::optional<LsEnter> NetConnection::LoginLs()
{
    SetPhase(NetPhase::ConnectingLs, Base::Format("{0}:{1}", _cfg.lsHost, _cfg.lsPort));
    // Kept in a member because ReachGate falls back on this address when the gate can't be
    // reached.
    _lsAddress = Base::ResolveIpv4(_cfg.lsHost, _cfg.connectTimeoutMs, &_channel->Stop);
    const std::shared_ptr<Base::Socket> ls = Connect(_lsAddress, uint16_t(_cfg.lsPort));

    constexpr int64_t LeastWaitMs = 1000;
    const int64_t wholeWait = 1000 * int64_t(ZelkNetConfig::LoginWaitSeconds(_cfg.clientRoot));
    // What the clock already shows is taken off the configured wait: 30 seconds with Now() at 4500
    // leave 25500 ms. At least one second remains, and the upper bound keeps the cast to int in
    // range.
    const int waitMs = int(std::clamp<int64_t>(wholeWait - Now(), LeastWaitMs, INT32_MAX));
    SetPhase(NetPhase::LsAuth, _cfg.user);
    SendLogin(*ls);

    NetMsgReader reader(false);
    char buffer[4096];
    while (!_channel->Stop) {
        // One read may bring several messages, so all whole ones are handled before waiting on the
        // socket again.
        while (std::optional<NetMsg> message = reader.TryRead())
            if (std::optional<LsEnter> enter = HandleLs(*message); enter || _channel->Stop)
                return enter;
        // The wait starts afresh for each read, so it limits a silence and not the login as a
        // whole.
        if (!ls->Readable(waitMs))
            throw Base::TimedOut(Base::Format("LS {0} sn yanıt vermedi", waitMs / 1000));
        const std::optional<size_t> got = ls->Read(buffer, sizeof buffer);
        if (!got)
            throw Base::IoError("LS bağlantıyı kapattı");
        reader.Append({buffer, *got});
    }
    return std::nullopt;
}

void NetConnection::SendLogin(Base::Socket& ls)
{
    constexpr uint32_t PasswordBlock = 1;
    // Without a launch key the account goes out with the MD5 of its password and a fixed block;
    // with one, the block comes from the configuration.
    if (!_cfg.HasLaunchKey()) {
        const SLoginUserAccount account{.BlockId = PasswordBlock, .UserName = _cfg.user, .UserPwd = _cfg.passwordMd5};
        ls.Write(NetMsg{LoginMsg::MSG_LoginToLs_ValidateUserAccount, 0, account.ToArray()}.ToArray());
        return Log("LS → 19001 ({0})", _cfg.user);
    }
    SLoginUserAccountEx account{.BlockId = _cfg.launchBlock,
                                .UserName = _cfg.user,
                                .UserPwd = std::move(_cfg.launchKey),
                                .UserType = ZelkLaunchHandoff::UserType};
    // A moved-from string may still hold characters, so it's emptied explicitly.
    _cfg.launchKey.clear();
    // Set before the write, so the key counts as used even if sending fails.
    _channel->KeyIsUsed = true;
    NetMsg message{LoginMsg::MSG_LoginToLs_ValidateUserAccount_Ex, 0, account.ToArray()};
    std::string bytes = message.ToArray();
    // The key has been copied into the record, the payload and the packed bytes. Each copy is
    // wiped once the next exists, the last one after the write.
    Base::Wipe(account.UserPwd);
    Base::Wipe(message.Payload);
    ls.Write(bytes);
    Base::Wipe(bytes);
    Log("LS → 19009 ({0}, tür {1}, blok {2})", _cfg.user, ZelkLaunchHandoff::UserType, _cfg.launchBlock);
}

/// None while the way isn't known yet, and when the server refuses.
std::optional<LsEnter> NetConnection::HandleLs(NetMsg& message)
{
    constexpr uint32_t Accepted = 0, WrongAccount = 1001;
    // Demands the exact size, so a shorter or longer record throws before any address or token is
    // read from it.
    const auto needWhole = [&](size_t size) {
        if (message.Payload.size() != size)
            throw ProtocolException(Base::Format("{0} yükü {1} bayt", message.Type, message.Payload.size()));
    };
    switch (message.Type) {
    case NetSysMsg::NET_MSG_SERVER_DISCONNECT:
        Fail(Base::Format("LS kapanış kodu {0}", message.Value), NetFail::LsClosed, int32_t(message.Value));
        return std::nullopt;

    case LoginMsg::MSG_LsToLogin_ValidateUserAccountBack:
    case LoginMsg::MSG_LsToLogin_ValidateUserAccountBack_Ex:
    case LoginMsg::MSG_LsToLogin_ValidateUserAccountBack_Turkey_Steam: {
        const uint32_t code = SLsValidateUserAccountBack::Read(message.Payload).Code;
        Log("LS ← {0} dwCode={1}", message.Type, code);
        if (code != Accepted)
            Fail(Base::Format("LS reddetti (dwCode {0}{1})", code, code == WrongAccount ? ": hesap yok / şifre yanlış" : ""),
                 NetFail::LsReject, int32_t(code));
        // Acceptance returns nothing either: the gate's address comes in a later message, and
        // LoginLs keeps reading for it.
        return std::nullopt;
    }
    case LoginMsg::MSG_LsToLogin_AllowEnterGame: {
        needWhole(SLsEnterGame::Size);
        const SLsEnterGame way = SLsEnterGame::Read(message.Payload);
        Log("LS ← 19003 jeton={0} gate={1}:{2}", way.Token, Protocol::NetIp::FromRaw(way.Ip), way.Port);
        return LsEnter{way.Token, way.Ip, way.Port};
    }
    case LoginMsg::MSG_LsToLogin_AllowEnterGame_Ex: {
        needWhole(SLsEnterGameEx::Size);
        SLsEnterGameEx way = SLsEnterGameEx::Read(message.Payload);
        // The password now lives in the record, so the received copy can go. This is why the
        // message is taken by non-const reference.
        Base::Wipe(message.Payload);
        Log("LS ← 19011 jeton={0} kullanıcı='{1}' gate={2}:{3} (sır {4} karakter)", way.Token, way.User,
            Protocol::NetIp::FromRaw(way.Ip), way.Port, way.Password.size());
        // The closing true marks the launcher's way, on which ConnectGate takes user and password
        // from here and not from the configuration.
        return LsEnter{way.Token, way.Ip, way.Port, std::move(way.User), std::move(way.Password), true};
    }
    }
    Log("LS ← bilinmeyen {0}", message.Type);
    return std::nullopt;
}

}
