#include "Protocol/Structs/GateRecords.h"

#include "Base/Bytes.h"
#include "Base/Format.h"

namespace Zelk::Protocol::Structs {

using Game::ArchiveFields;

SystemTime SystemTime::Read(std::string_view s) { return Base::Load<SystemTime>(s); }
void SystemTime::Write(std::span<char> d) const { Base::Store(d, 0, *this); }

uint64_t SFileVersion::Packed() const { return std::bit_cast<uint64_t>(*this); }
void SFileVersion::SetPacked(uint64_t value) { *this = std::bit_cast<SFileVersion>(value); }
std::string SFileVersion::ToString() const { return Base::Format("{0}.{1}.{2}.{3}", Major, Minor, Private, Build); }
SFileVersion SFileVersion::Read(std::string_view s) { return Base::Load<SFileVersion>(s); }
void SFileVersion::Write(std::span<char> d) const { Base::Store(d, 0, *this); }

void SBaseLoginInfo::Fields(ArchiveFields& f)
{
    f.Wide(UserName, UserNameChars);
    f.Ansi(UserPass, UserPassBytes);
    f(TokenId, CheckId);
    f.Raw(CheckCode, CheckCodeBytes);
    f.Ansi(Coordinate, 16);
    f.Raw(CardCode, CardCodeBytes);
    f(ClientVerH, ClientVerL, TokenLen);
    f.Raw(SteamToken, SteamTokenBytes);
}

void SBaseClientInfo::Fields(ArchiveFields& f)
{
    f(ClientId, LocalClientId, GlobalClientId, Addr, LastLoginTime, LastAddr);
    f.Wide(UserName, UserNameChars);
    f.Ansi(UserPass, UserPassBytes);
    f(UserId, ClientLevel, LoginNum, TokenId, CheckId);
    f.Raw(CheckCode, CheckCodeBytes);
    f.Ansi(Coordinate, 16);
    f.Raw(CardCode, CardCodeBytes);
    f.Raw(SteamToken, SteamTokenBytes);
    f(SteamTokenLen, Status, State);
}

void SChaExtraInfo::Fields(ArchiveFields& f)
{
    f(HairType, FaceType, BirthSceneId, Power, Strong, Wisdom, Agility, Flag);
    f(CurrentPower, CurrentStrong, CurrentWisdom, CurrentAgility, Version, Age);
    f(HelmetShapeId, ArmorShapeId, ShoeShapeId, WeaponInLeftHand, WeaponInRightHand);
    f(FactionId, Prestige, MaskUserId, MaskGlobalId, Nationality, IsModeInfo);
}

void SBaseCharacterInfo::Fields(ArchiveFields& f)
{
    f(NSize);
    f.Wide(CharacterName, NameChars);
    f.Ansi(CharacterPw, PwBytes);
    f(CharacterPwIsUsed, ClientLevel, Actived, Profession, Scenario, Level, Sex);
    f(Money, Gold, Silver, Exp, CharacterId, GlobleCharacterId, GlobleClientId, UserId, AuthId, Remain);
    f.Raw(Reserved, ReservedBytes);
    f.Raw(OthersToDb, OthersToDbBytes);
}

SChaExtraInfo SBaseCharacterInfo::ExtraInfo() const { return SChaExtraInfo::Read(OthersToDb); }

void SBaseCharacterInfo::SetExtraInfo(const SChaExtraInfo& info)
{
    OthersToDb.resize(std::max(OthersToDb.size(), size_t(OthersToDbBytes)));
    OthersToDb.replace(0, SChaExtraInfo::Size, info.ToArray());
}

void SEnterGameExtraInfo::Fields(ArchiveFields& f) { f(WSize, ChaInfo, ClientType, ClientVersion); }

void SEnterGameInfoHeader::Fields(ArchiveFields& f)
{
    f(WSize, ChaInfo);
    if (!f.Reading())
        f.Raw(Tail, int32_t(Tail.size()));
}

SEnterGameInfoHeader SEnterGameInfoHeader::Read(std::string_view s, const TextEncoding* ansi)
{
    SEnterGameInfoHeader info = WireStruct::Read(s, ansi);
    info.Tail = s.substr(Size, std::max(size_t(info.WSize), Size) - Size);
    return info;
}

}
