#include "Protocol/Structs/LoginServerRecords.h"

namespace Zelk::Protocol::Structs {

using Game::ArchiveFields;

void SLoginUserAccount::Fields(ArchiveFields& f)
{
    f(BlockId);
    f.Wide(UserName, UserNameChars);
    f.Wide(UserPwd, UserPwdChars);
}

void SLoginUserAccountEx::Fields(ArchiveFields& f)
{
    f(BlockId);
    f.Wide(UserName, UserNameChars);
    f.Wide(UserPwd, UserPwdChars);
    f.Wide(UserType, UserTypeChars);
}

void SLoginUserAccountTurkeySteam::Fields(ArchiveFields& f)
{
    f(BlockId);
    f.Wide(UserName, UserNameChars);
    f.Wide(UserPwd, UserPwdChars);
    f.Wide(UserType, UserTypeChars);
    f(UserId, SteamId, TicketLen);
    f.Raw(SteamTicket, TicketBytes);
}

std::string SLoginUserAccountTurkeySteam::GetTicket() const
{
    return SteamTicket.substr(0, std::min(TicketLen, uint32_t(TicketBytes)));
}

void SLoginUserAccountTurkeySteamEndSession::Fields(ArchiveFields& f) { f(SteamId); }

void SLsValidateUserAccountBack::Fields(ArchiveFields& f) { f(Code); }

void SLsEnterGame::Fields(ArchiveFields& f)
{
    f(Token, Ip, Port);
    f.Ansi(User, UserBytes);
    f.Ansi(Password, PasswordBytes);
}

SLsEnterGame SLsEnterGame::Read(std::string_view s, const TextEncoding* ansi)
{
    NeedBytes("SLsEnterGame", ShortSize, s.size());
    if (s.size() >= Size)
        return WireStruct::Read(s, ansi);
    std::string filled(s.substr(0, ShortSize));
    filled.resize(Size);
    return WireStruct::Read(filled, ansi);
}

void SLsEnterGameEx::Fields(ArchiveFields& f)
{
    f(Token);
    f.Ansi(User, UserBytes);
    f.Ansi(Password, PasswordBytes);
    f(Ip, Port);
}

void SLsNeedQueue::Fields(ArchiveFields& f) { f(CurQueuedPlayers, NeedQueueMinute, AfterCount); }

void SGetBNZInfo::Fields(ArchiveFields& f) { f.Wide(UserType, UserTypeChars); }

void SLsShellBattleFieldInfoClient::Fields(ArchiveFields& f)
{
    f(BlockNo, Version, GateCount);
    f.Wide(BigZone, NameChars);
    f.Wide(Route, NameChars);
    f.Wide(BlockName, NameChars);
    f(Sort);
    f.Wide(Des, NameChars);
    f(Cooperate, Status, PlayerCount, MaxPlayerCount);
}

void SLsShellGateInfo::Fields(ArchiveFields& f)
{
    f(GateId, BlockId, MaxUser, CurUserCount, GateStatus, GateRunStatus, GateIp, GatePort, TestGate);
}

void SEsResponseShellAddr2::Fields(ArchiveFields& f)
{
    f.Ansi(IpOrDomain, HostBytes);
    f(Ip, Port);
}

void SLsInforeStatus::Fields(ArchiveFields& f) { f(CurConnectCount); }

}
