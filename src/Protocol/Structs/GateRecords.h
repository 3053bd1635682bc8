#pragma once

#include "Protocol/Structs/WireStruct.h"

/// The data of the gate's commands and replies.
namespace Zelk::Protocol::Structs {

struct SystemTime {
    uint16_t Year = 0, Month = 0, DayOfWeek = 0, Day = 0, Hour = 0, Minute = 0, Second = 0, Milliseconds = 0;

    static SystemTime Read(std::string_view s);
    void Write(std::span<char> d) const;
    void Fields(Game::ArchiveFields& f) { f(Year, Month, DayOfWeek, Day, Hour, Minute, Second, Milliseconds); }
};

struct SFileVersion {
    uint16_t Minor = 0, Major = 0, Private = 0, Build = 0;

    uint64_t Packed() const;
    void SetPacked(uint64_t value);
    std::string ToString() const;    // "major.minor.private.build"

    static SFileVersion Read(std::string_view s);
    void Write(std::span<char> d) const;
    void Fields(Game::ArchiveFields& f) { f(Minor, Major, Private, Build); }
};

struct SBaseLoginInfo : WireStruct<SBaseLoginInfo, 386> {
    static constexpr int32_t UserNameChars = 20, UserPassBytes = 34, CheckCodeBytes = 8, CardCodeBytes = 16,
                             SteamTokenBytes = 256;

    std::string UserName;
    std::string UserPass;
    int32_t TokenId = 0;    // from the login server
    int32_t CheckId = 0;
    std::string CheckCode = std::string(CheckCodeBytes, '\0');
    std::string Coordinate;
    std::string CardCode = std::string(CardCodeBytes, '\0');
    uint16_t ClientVerH = 0;
    uint16_t ClientVerL = 0;
    uint32_t TokenLen = 0;    // of SteamToken, in use
    std::string SteamToken = std::string(SteamTokenBytes, '\0');
    void Fields(Game::ArchiveFields& f);
};

struct SBaseClientInfo : WireStruct<SBaseClientInfo, 435> {
    static constexpr int32_t UserNameChars = 20, UserPassBytes = 34, CheckCodeBytes = 8, CardCodeBytes = 16,
                             SteamTokenBytes = 256;

    int32_t ClientId = -1;
    int32_t LocalClientId = 0;
    int32_t GlobalClientId = 0;
    uint32_t Addr = 0;
    SystemTime LastLoginTime;
    uint32_t LastAddr = 0;
    std::string UserName;
    std::string UserPass;
    int32_t UserId = 0;
    uint8_t ClientLevel = 0;
    int32_t LoginNum = 0;
    int32_t TokenId = 0;
    int32_t CheckId = 0;
    std::string CheckCode = std::string(CheckCodeBytes, '\0');
    std::string Coordinate;
    std::string CardCode = std::string(CardCodeBytes, '\0');
    std::string SteamToken = std::string(SteamTokenBytes, '\0');
    int32_t SteamTokenLen = 0;
    int32_t Status = 0;
    int32_t State = 0;
    void Fields(Game::ArchiveFields& f);
};

/// How a character looks in the list, and what a new one begins with.
struct SChaExtraInfo : WireStruct<SChaExtraInfo, 64> {
    static constexpr uint32_t FlagNewCha = 1, FlagRedName = 2, FlagBlueName = 4, FlagBot = 8, FlagBotMask = 16;
    static constexpr uint32_t InvalidId = 0xFFFFFFFF;
    static constexpr uint16_t CurrentVersion = 2;

    uint8_t HairType = 0;
    uint8_t FaceType = 0;
    uint16_t BirthSceneId = 0;
    uint8_t Power = 0, Strong = 0, Wisdom = 0, Agility = 0;
    uint32_t Flag = 0;
    uint16_t CurrentPower = 0, CurrentStrong = 0, CurrentWisdom = 0, CurrentAgility = 0;
    uint16_t Version = CurrentVersion;
    uint8_t Age = 0;
    uint32_t HelmetShapeId = InvalidId;
    uint32_t ArmorShapeId = InvalidId;
    uint32_t ShoeShapeId = InvalidId;
    uint32_t WeaponInLeftHand = InvalidId;
    uint32_t WeaponInRightHand = InvalidId;
    uint32_t FactionId = InvalidId;
    float Prestige = 0;
    uint32_t MaskUserId = 0;
    uint32_t MaskGlobalId = 0;
    uint32_t Nationality = 0;
    uint8_t IsModeInfo = 2;
    void Fields(Game::ArchiveFields& f);
};

/// One character of an account.
struct SBaseCharacterInfo : WireStruct<SBaseCharacterInfo, 287> {
    static constexpr int32_t NameChars = 20, PwBytes = 34, ReservedBytes = 32, OthersToDbBytes = 128;

    uint16_t NSize = Size;
    std::string CharacterName;
    std::string CharacterPw;
    uint8_t CharacterPwIsUsed = 0;
    uint8_t ClientLevel = 0;
    uint8_t Actived = 0;
    uint8_t Profession = 0;
    uint16_t Scenario = 0xFFFF;    // none
    uint16_t Level = 0;
    uint8_t Sex = 0;
    uint32_t Money = 0;
    uint32_t Gold = 0;
    uint32_t Silver = 0;
    int64_t Exp = 0;
    int32_t CharacterId = -1;
    int32_t GlobleCharacterId = -1;
    uint32_t GlobleClientId = 0;
    uint32_t UserId = 0;
    uint32_t AuthId = 0;
    uint16_t Remain = 0;
    std::string Reserved = std::string(ReservedBytes, '\0');
    std::string OthersToDb = std::string(OthersToDbBytes, '\0');    // begins with the extra information
    void Fields(Game::ArchiveFields& f);

    SChaExtraInfo ExtraInfo() const;
    void SetExtraInfo(const SChaExtraInfo& info);
};

struct SEnterGameExtraInfo : WireStruct<SEnterGameExtraInfo, 298> {
    uint16_t WSize = Size;
    SBaseCharacterInfo ChaInfo;
    uint8_t ClientType = 0;
    SFileVersion ClientVersion;
    void Fields(Game::ArchiveFields& f);
};

/// The same for servers, with a tail of any length.
struct SEnterGameInfoHeader : WireStruct<SEnterGameInfoHeader, 289> {
    uint16_t WSize = Size;    // with the tail
    SBaseCharacterInfo ChaInfo;
    std::string Tail;
    void Fields(Game::ArchiveFields& f);

    size_t WireSize() const { return Size + Tail.size(); }
    static SEnterGameInfoHeader Read(std::string_view s, const TextEncoding* ansi = nullptr);
};

}
