#pragma once

#include "Protocol/Structs/WireStruct.h"

/// What the login server and its clients send each other. Addresses are in the raw form of NetIp.
namespace Zelk::Protocol::Structs {

enum class QueueType : uint32_t { BeginQueue = 1, UpdateQueueInfo = 2, QueueComplete = 3 };
enum class BlockState : uint16_t { Idle = 0, Normal = 1, Busy = 2, Crowd = 3, Full = 4, Maintenance = 6, BlockTest = 7 };

/// Why the server ends the connection: the value of its disconnect message.
enum class ServerDisconnectCode : uint32_t {
    SRCODE_MESSION_SUCCEED = 1,
    SRCODE_SEND_COUNT_OVER_FAST = 2,
    SRCODE_VALIDATE_HEAD_FAILED = 3,
    SRCODE_FLOW_END_MAY_DISCONNECT = 4,
};

struct SLoginUserAccount : WireStruct<SLoginUserAccount, 302> {
    static constexpr int32_t UserNameChars = 21, UserPwdChars = 128;

    uint32_t BlockId = 0;    // the group of servers to log into
    std::string UserName;
    std::string UserPwd;    // the hexadecimal digest of the password
    void Fields(Game::ArchiveFields& f);
};

struct SLoginUserAccountEx : WireStruct<SLoginUserAccountEx, 324> {
    static constexpr int32_t UserNameChars = 21, UserPwdChars = 129, UserTypeChars = 10;

    uint32_t BlockId = 0;
    std::string UserName;
    std::string UserPwd;    // the launcher's key
    std::string UserType;
    void Fields(Game::ArchiveFields& f);
};

struct SLoginUserAccountTurkeySteam : WireStruct<SLoginUserAccountTurkeySteam, 1364> {
    static constexpr int32_t UserNameChars = 21, UserPwdChars = 129, UserTypeChars = 10, TicketBytes = 1024;

    uint32_t BlockId = 0;
    std::string UserName;
    std::string UserPwd;
    std::string UserType;
    uint32_t UserId = 0;
    uint64_t SteamId = 0;
    uint32_t TicketLen = 0;
    std::string SteamTicket;
    void Fields(Game::ArchiveFields& f);

    std::string GetTicket() const;    // the part in use
};

struct SLoginUserAccountTurkeySteamEndSession : WireStruct<SLoginUserAccountTurkeySteamEndSession, 8> {
    uint64_t SteamId = 0;
    void Fields(Game::ArchiveFields& f);
};

struct SLsValidateUserAccountBack : WireStruct<SLsValidateUserAccountBack, 4> {
    uint32_t Code = 0;    // 0: accepted
    void Fields(Game::ArchiveFields& f);
};

/// The way to the gate. The short form ends behind the port.
struct SLsEnterGame : WireStruct<SLsEnterGame, 160> {
    static constexpr size_t ShortSize = 10;
    static constexpr int32_t UserBytes = 21, PasswordBytes = 129;

    uint32_t Token = 0;
    uint32_t Ip = 0;
    uint16_t Port = 0;
    std::string User;
    std::string Password;
    void Fields(Game::ArchiveFields& f);

    static SLsEnterGame Read(std::string_view s, const TextEncoding* ansi = nullptr);
};

/// The same in another order.
struct SLsEnterGameEx : WireStruct<SLsEnterGameEx, 160> {
    static constexpr int32_t UserBytes = 21, PasswordBytes = 129;

    uint32_t Token = 0;
    std::string User;
    std::string Password;
    uint32_t Ip = 0;
    uint16_t Port = 0;
    void Fields(Game::ArchiveFields& f);
};

struct SLsNeedQueue : WireStruct<SLsNeedQueue, 12> {
    uint32_t CurQueuedPlayers = 0;
    uint32_t NeedQueueMinute = 0;
    uint32_t AfterCount = 0;
    void Fields(Game::ArchiveFields& f);
};

struct SGetBNZInfo : WireStruct<SGetBNZInfo, 20> {
    static constexpr int32_t UserTypeChars = 10;

    std::string UserType;
    void Fields(Game::ArchiveFields& f);
};

/// A group of servers, as the launcher lists it.
struct SLsShellBattleFieldInfoClient : WireStruct<SLsShellBattleFieldInfoClient, 150> {
    static constexpr int32_t NameChars = 16;

    uint32_t BlockNo = 0;
    uint32_t Version = 0;
    uint16_t GateCount = 0;
    std::string BigZone;
    std::string Route;
    std::string BlockName;
    uint16_t Sort = 0;
    std::string Des;
    uint32_t Cooperate = 0;
    BlockState Status = BlockState::Idle;
    uint16_t PlayerCount = 0;
    uint16_t MaxPlayerCount = 0;
    void Fields(Game::ArchiveFields& f);
};

struct SLsShellGateInfo : WireStruct<SLsShellGateInfo, 28> {
    uint32_t GateId = 0;
    uint32_t BlockId = 0;
    uint16_t MaxUser = 0;
    uint16_t CurUserCount = 0;
    uint16_t GateStatus = 1000;
    uint32_t GateRunStatus = 0;
    uint32_t GateIp = 0;
    uint16_t GatePort = 0;
    uint32_t TestGate = 0;
    void Fields(Game::ArchiveFields& f);
};

struct SEsResponseShellAddr2 : WireStruct<SEsResponseShellAddr2, 52> {
    static constexpr int32_t HostBytes = 46;

    std::string IpOrDomain;
    uint32_t Ip = 0;
    uint16_t Port = 0;
    void Fields(Game::ArchiveFields& f);
};

struct SLsInforeStatus : WireStruct<SLsInforeStatus, 4> {
    uint32_t CurConnectCount = 0;
    void Fields(Game::ArchiveFields& f);
};

}
