#include "Protocol/Game/World/PlayerObjectBuilder.h"

#include "Base/Format.h"
#include "Base/Text.h"
#include "Protocol/Game/Core/GsMessages.h"

namespace Zelk::Protocol::Game {

namespace {

void Check(const PlayerSpawn& p)
{
    const size_t length = Base::Utf16Length(p.Name);
    if (length < 1 || length > SoldierInitData::MaxPlayerName)
        throw Base::ArgumentError(Base::Format("name must be 1..{0} chars", SoldierInitData::MaxPlayerName));
    if (uint8_t(p.Profession) > uint8_t(Profession::NanYuLiu2))
        throw Base::ArgumentOutOfRange("p", "profession");
    if (!p.Scene.IsValid())
        throw Base::ArgumentError("invalid scene");
    if (!(p.RunSpeed > 0))
        throw Base::ArgumentOutOfRange("p", "run speed must be > 0");
}

}

int32_t PlayerSpawn::SexOfProfession(Game::Profession profession) { return profession < Game::Profession::NanXiaKe ? 1 : 0; }

SoldierInitData PlayerObjectBuilder::BuildInitData(const PlayerSpawn& p)
{
    Check(p);
    SoldierInitData d;
    d.Scene = p.Scene;
    d.PosX = p.X;
    d.PosZ = p.Z;
    d.Dir = p.Dir;
    d.DestX = p.DestX.value_or(p.X);
    d.DestZ = p.DestZ.value_or(p.Z);
    d.MoveMode = p.MoveMode;
    d.RunSpeed = p.RunSpeed;
    d.WalkSpeed = p.WalkSpeed;
    d.MaxHP0 = 0;
    d.MaxMP0 = 0;
    d.HP = p.HP;
    d.MP = p.MP;
    d.BattleUnitLogic = p.IsDead ? BattleUnitLogic::Death : BattleUnitLogic::Idle;
    d.MaxHP = p.MaxHP;
    d.MaxMP = p.MaxMP;

    d.Profession = p.Profession;
    d.Level = p.Level;
    d.IdCard = p.GlobalId;
    d.HairId = p.Hair;
    d.FaceId = p.Face;
    d.PlayerName = p.Name;
    d.PlayerState = p.PlayerState;
    d.IsBlueName = p.BlueName;
    d.PkType = std::max(p.PkType, uint16_t(1));
    d.PkValue = p.PkValue;
    d.CampId = p.CampId;
    d.Equipment = p.Equipment;

    d.TeamId = p.TeamId;
    d.TeamName = p.TeamName;
    d.FactionId = p.CorpsId;
    d.FactionMemberLevel = p.CorpsId == 0xFFFFFFFF ? 0 : p.CorpsRank;
    d.KindredId = p.KindredId;
    d.KindredPro = p.KindredPro;
    d.KindredIconId = p.KindredIconId;
    d.BufferStateFlagHeader = StateHeader(p.StateFlag);
    d.IntFlag = Copy32(p.StateFlag);
    d.IntFlagReleaser = Copy32(p.StateReleaser);

    d.RideState = p.RideState;
    d.RideExcelId = p.RideExcelId;
    d.IsFlying = p.FlyLine.has_value();
    d.FlyLine = p.FlyLine.value_or(d.FlyLine);
    d.FlyExcelId = p.FlyExcelId;
    d.FollowPetMode = p.FollowPetMode;
    d.DressMode = p.DressMode;
    d.WingMode = p.WingMode;
    d.ComposeProType = p.ComposeProType;
    d.ComposeLevel = p.ComposeLevel;
    d.IsHaveVipCardName = p.VipCardName;
    d.PraiseType = p.PraiseType;
    d.PraiseId = p.PraiseId;
    d.JhPraiseId = p.JhPraiseId;
    d.PkTitleId = p.PkTitleId;
    return d;
}

CreateObjPayload PlayerObjectBuilder::BuildPayload(const PlayerSpawn& p)
{
    return {
        .Crid = p.Crid,
        .ExcelId = p.ExcelId.value_or(uint32_t(p.Profession)),
        .ActorIdOverride = p.ActorIdOverride,
        .InitData = ArchiveExtensions::ToBytes(BuildInitData(p)),
    };
}

SPackMessage PlayerObjectBuilder::BuildCreateObj(const PlayerSpawn& p, EnterRoomType from)
{
    return GsMessages::CreateObj(BuildPayload(p), uint16_t(from));
}

SPackMessage PlayerObjectBuilder::BuildActiveObj(const PlayerSpawn& p) { return GsMessages::ActiveObj(BuildPayload(p)); }

EnterRoomInfo PlayerObjectBuilder::BuildEnterRoom(const PlayerSpawn& p)
{
    return {.Scene = p.Scene, .PlayerCrid = p.Crid, .PlayerX = p.X, .PlayerZ = p.Z};
}

PlayerDataInitData PlayerObjectBuilder::BuildPlayerData(const PlayerSpawn& p)
{
    PlayerDataInitData d;
    d.Equip = 1;
    d.Sex = p.Sex;
    d.Pro = int32_t(p.Profession);
    d.Money = p.Money;
    d.DepotMoney = p.DepotMoney;
    d.Exp = uint64_t(std::max(int64_t(0), p.Exp));
    d.Str = p.Str;
    d.Wisdom = p.Wisdom;
    d.Dex = p.Dex;
    d.Con = p.Con;
    d.Luck = p.Luck;
    d.Str0 = p.Str0;
    d.Wisdom0 = p.Wisdom0;
    d.Dex0 = p.Dex0;
    d.Con0 = p.Con0;
    d.AttribPoint = p.AttribPoint;
    d.Cachet = p.Cachet;
    d.MasterVal = p.MasterVal;
    d.Patk = p.Patk;
    d.PatkUp = p.PatkUp;
    d.Pdef = p.Pdef;
    d.Matk = p.Matk;
    d.MatkUp = p.MatkUp;
    d.Mdef = p.Mdef;
    d.RateHit = p.RateHit;
    d.RateDog = p.RateDog;
    d.HunQiExp = p.HunQiExp;
    d.HunQiUpLevelNum = p.HunQiUpLevelNum;
    d.AuguryLevel = p.AuguryLevel;
    d.ShoppingScore = p.ShoppingScore;
    d.AuguryNum = p.AuguryNum;
    d.WarehouseTabSwitch = p.WarehouseTabSwitch;
    d.AchievementNum = p.AchievementNum;
    return d;
}

uint32_t PlayerObjectBuilder::StateHeader(std::string_view states)
{
    uint32_t header = 0;
    for (size_t i = 0; i < std::min(states.size(), MonsterInitData::BuffSlots); i++)
        ArchiveExtensions::AddIf(header, 1u << i, states[i] != 0);
    return header;
}

std::array<uint8_t, MonsterInitData::BuffSlots> PlayerObjectBuilder::Copy32(std::string_view bytes)
{
    std::array<uint8_t, MonsterInitData::BuffSlots> copy = {};
    std::copy_n(bytes.begin(), std::min(bytes.size(), copy.size()), copy.begin());
    return copy;
}

}
