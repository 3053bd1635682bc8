#include "Protocol/Game/Core/EnterRoomInfo.h"
#include "Protocol/Game/Core/GsMessages.h"
#include "Protocol/Game/Core/ObjCmd.h"
#include "Protocol/Game/Core/ReducedData.h"
#include "Protocol/Game/World/CombatMessages.h"
#include "Protocol/Game/World/PlayerDataInitData.h"

#include "Base/Errors.h"
#include "Protocol/ProtocolException.h"
#include "TestData/Hex.h"

#include <gtest/gtest.h>

#include <limits>
#include <numbers>

using namespace Zelk::Protocol;
using namespace Zelk::Protocol::Game;
using TestData::Hex;
using Zelk::Base::ArgumentError;
using Zelk::Base::ArgumentOutOfRange;

TEST(SceneId, OnlyTheLowHalfTellsScenesApart)
{
    EXPECT_EQ(SceneId{0xFFFF0005}, SceneId{5});
    EXPECT_NE(SceneId::Create(5, 1), SceneId{5});
    EXPECT_EQ(SceneId::Create(0x105, 0x102).Raw, 0x0205u);
    EXPECT_FALSE(SceneId::Invalid.IsValid());
    EXPECT_FALSE(SceneId{0x1FFFF}.IsValid());
    EXPECT_EQ(SceneId{0xABCD0205}.ToString(), "Scene(phy=5, grp=2, raw=0xABCD0205)");
}

TEST(Crid, EachMakerHasItsArea)
{
    EXPECT_EQ(Crid::MakeSceneArea(0xABCD0205, 3), 0x40000000u + 0x0205u * 16384 + 3);
    EXPECT_THROW(Crid::MakeSceneArea(5, 16384), ArgumentOutOfRange);
    EXPECT_EQ(Crid::Type(0x40000000), 1u);
    for (const auto& [crid, player] : {std::pair(0u, false), {1u, true}, {0xFFFFFu, true}, {0x100000u, false}})
        EXPECT_EQ(Crid::IsValidPlayerCrid(crid), player) << crid;
}

TEST(ReducedData, PositionsAreTwentiethsAndAnglesPartsOfATurn)
{
    const struct {
        float position;
        int packed;
    } positions[] = {
        {1.0f, 20}, {0.024f, 0}, {0.025f, 1}, {-1.0f, -19}, {1638.3f, 32766}, {-1638.3f, -32765},
    };
    for (const auto& c : positions)
        EXPECT_EQ(ReducedData::PackPos(c.position), c.packed) << c.position;
    for (const float outside : {1638.35f, -1638.35f, std::numeric_limits<float>::quiet_NaN()})
        EXPECT_THROW(ReducedData::PackPos(outside), ArgumentOutOfRange) << outside;
    EXPECT_FLOAT_EQ(ReducedData::UnpackPos(-32768), -1638.4f);

    constexpr float Pi = std::numbers::pi_v<float>;
    EXPECT_EQ(ReducedData::AngleQuantify(Pi, 256), 128);
    EXPECT_EQ(ReducedData::AngleQuantify(-3 * Pi, 256), -128) << "the remainder keeps the sign";
    EXPECT_EQ(ReducedData::AngleQuantify(std::numeric_limits<float>::infinity(), 0), INT32_MIN);
    EXPECT_EQ(ReducedData::PackDir256(Pi), -128);
    EXPECT_FLOAT_EQ(ReducedData::AngleUnquantify(-128, 256), -Pi);
}

TEST(EnterRoom, TheServersRecordAndTheClientsAnswer)
{
    EnterRoomInfo info{.Scene = SceneId::Create(5, 1), .PlayerCrid = 7, .PlayerX = 1, .PlayerZ = -2, .PlayerDir = 0.5f};
    const std::string bytes = Hex("05 01 00 00 | 07 00 00 00 | 00 00 80 3F | 00 00 00 C0 | 00 00 00 3F | 01 00 00 00"
                                  "| 00 00 50 42 | 00 00 00 00 | 00 00 F0 42 | 00 00 E1 44");
    EXPECT_EQ(info.ToArray(), bytes);
    EXPECT_EQ(info.ToSPack(1, 0).ToString(), "SPACK {12009, 5, 1, 0} + 40 B");
    EXPECT_EQ(EnterRoomInfo::Read(bytes + "more").ToArray(), bytes);
    EXPECT_THROW(EnterRoomInfo::Read(bytes.substr(1)), ProtocolException);
    std::string window(39, 'x');
    EXPECT_THROW(info.Write(window), ArgumentError);

    HPackChainWriter writer;
    const HPackMessage loaded = EnterRoomReturn::AddLoaded(writer, 1, 0x0105);
    EXPECT_EQ(loaded.ToArray(), Hex("10 00 | B6 46 | 01 00 | 01 00 | FF FF | 00 00 | 05 01 00 00"));
    EXPECT_EQ(EnterRoomReturn::Parse(loaded).Scene, SceneId{0x0105});
    EXPECT_FALSE(EnterRoomReturn::Parse({.Cmd = 18102, .Para1 = 0}).Success);
    EXPECT_THROW(EnterRoomReturn::Parse({.Cmd = 18103}), ArgumentError);
}

TEST(ObjCmd, WhatTheOwnCharacterDoes)
{
    HPackChainWriter writer;
    const ObjCmd move = ObjCmd::Move(7, {.TargetX = 1, .TargetZ = 2, .N2 = 1, .Height = 0.5f}, CmdUnit::CMD_UNIT_MOVE);
    EXPECT_EQ(
        move.AddTo(writer).ToArray(),
        Hex("24 00 | BB 46 | 00*6 | 00 00 | 70 00 00 00 | 07 00 00 00 | 00 00 80 3F | 00 00 00 40 | 01 00 00 00 | 00 00 00 3F"));
    EXPECT_EQ(ObjCmd::Parse(move.ToArray()).TryGetMove()->TargetZ, 2);
    EXPECT_FALSE((ObjCmd{.Cmd = CmdUnit::CMD_UNIT_MOVE, .Payload = std::string(15, '\0')}.TryGetMove()));
    EXPECT_FALSE((ObjCmd{.Cmd = CmdUnit::CMD_UNIT_MOUNT, .Payload = std::string(16, '\0')}.TryGetMove()));

    const UseErItemCmd use{
        .Erid = 1, .Flags = 2, .TargetCrid = 3, .TargetX = 1, .TargetZ = 2, .SkillId = 4, .PosX = 1, .PosZ = 2, .Dir = 1};
    ObjCmd cmd = use.ToCmd(7);
    EXPECT_EQ(cmd.ToArray(), Hex("D4 00 00 00 | 07 00 00 00 | 01 00 00 00 | 02 00 00 00 | 03 00 00 00 | 00 00 80 3F | 00 00 00 40"
                                 "| 04 00 00 00 | 00 00 80 3F | 00 00 00 40 | 00 00 80 3F"));
    EXPECT_EQ(UseErItemCmd::TryParse(cmd)->SkillId, 4u);
    cmd.Payload += 'x';
    EXPECT_FALSE(UseErItemCmd::TryParse(cmd));

    EXPECT_EQ(ObjCmd::Parse(Hex("00*8")).Payload, "");
    EXPECT_THROW(ObjCmd::Parse(Hex("00*7")), ProtocolException);
    EXPECT_EQ(PingTest{.Tick = 5}.AddTo(writer).ToArray(), Hex("1C 00 | 3D 08 | 00*6 | 00 00 | 05 00*15"));
    EXPECT_THROW(PingTest::Parse(Hex("00*15")), ProtocolException);
}

TEST(GsMessages, WhatObjectsDoOnTheWire)
{
    const MoveInfo move{.PosX = 1, .PosZ = 2, .DestX = 3, .DestZ = 4};
    const MoveInfo walk{.IsRunning = false, .Logic = BattleUnitLogic::Stall};
    const DoAttackInfo attack{.Flags = 2,
                              .AttackerX = 1,
                              .AttackerZ = 2,
                              .TargetX = 3,
                              .TargetZ = 4,
                              .SkillId = 5,
                              .SkillUnitId = 6,
                              .TargetCrid = 7,
                              .Erid = 8};
    const DeathInfo death{.PosX = 1, .PosZ = 2};
    const struct {
        const char* what;
        SPackMessage message;
        const char* bytes;
    } cases[] = {
        {"run", GsMessages::Move(9, move),
         "1B 00 | 47 2F | 07 00 | FF FF | FF FF | 09 00 00 00 | 00*4 | 14 00 28 00 3C 00 50 00 | 81"},
        {"walk", GsMessages::Move(9, walk), "1B 00 | 47 2F | 07 00 | FF FF | FF FF | 09 00 00 00 | 00*12 | 07"},
        {"idle", GsMessages::Idle(9, {.PosX = 1, .PosZ = 2}),
         "13 00 | 47 2F | 05 00 | FF FF | FF FF | 09 00 00 00 | 00 | 14 00 28 00"},
        {"place", GsMessages::SetPos(9, {.PosX = 1, .PosZ = 2}),
         "1A 00 | 47 2F | 00 00 | FF FF | FF FF | 09 00 00 00 | E8 03 00 00 | 00 00 80 3F | 00 00 00 40"},
        {"cell", GsMessages::MuRectify(9, {.MuX = 1023, .MuZ = 1023}),
         "11 00 | 47 2F | 0B 00 | FF FF | FF FF | 09 00 00 00 | F0 FF FF"},
        {"another cell", GsMessages::MuRectify(9, {.MuX = 0x123, .MuZ = 0x245}),
         "11 00 | 47 2F | 0B 00 | FF FF | FF FF | 09 00 00 00 | 30 52 91"},
        {"gone from view", GsMessages::DisactiveObj(9), "0E 00 | 5C 2F | 00*6 | 09 00 00 00"},
        {"destroyed", GsMessages::DestroyObj(9, 2), "0E 00 | 48 2F | 02 00 | FF FF | FF FF | 09 00 00 00"},
        {"created", GsMessages::CreateObj({.Crid = 9, .ExcelId = 8, .InitData = "x"}, 2),
         "17 00 | 46 2F | 01 00 | 02 00 | FF FF | 09 00 00 00 | 08 00 00 00 | FF FF FF FF | 78"},
        {"stale", GsMessages::ActiveObjStale(9, 8, 7),
         "16 00 | 4B 2F | 01 00 | 01 00 | FF FF | 09 00 00 00 | 08 00 00 00 | 07 00 00 00"},
        {"attack", CombatMessages::DoAttack(9, attack),
         "29 00 | 47 2F | 03 00 | FF FF | FF FF | 09 00 00 00 | 01 | 02 | 14 00 28 00 3C 00 50 00"
         "| 05 00 00 00 | 06 00 00 00 | 07 00 00 00 | 08 00 00 00 | 03"},
        {"skill", CombatMessages::UseErItem(9, 8), "16 00 | 47 2F | 02 00 | FF FF | FF FF | 09 00 00 00 | 00*4 | 08 00 00 00"},
        {"hit", CombatMessages::Damage(9, {.DamageType = 2, .AttackerCrid = 3, .Value = 1}),
         "1C 00 | 47 2F | 04 00 | FF FF | FF FF | 09 00 00 00 | 00 | 00 02 01 01 01 | 03 00 00 00 | 00 00 80 3F"},
        {"death", CombatMessages::Death(9, death),
         "23 00 | 47 2F | 0A 00 | FF FF | FF FF | 09 00 00 00 | E8 03 00 00 | 00 00 80 3F | 00 00 00 40"
         "| E9 03 00 00 | FF FF 7F 7F | FF"},
        {"back to life", CombatMessages::Relive(9, {.ReliveTime = 1, .ReliveType = 2}),
         "23 00 | 47 2F | 17 00 | FF FF | FF FF | 09 00 00 00 | E8 03 00 00 | 00*8 | E9 03 00 00 | 00 00 80 3F | 02"},
        {"properties", CombatMessages::UpdateObj({PropBlock{.ActorId = 1, .Crid = 9, .SceneRaw = 5}.I32(7, 6).I64(4, 8), {}}),
         "3A 00 | 4D 2F | 02 00 | 00*4 | 20 00 | 02 00 | 01 00 00 00 | 09 00 00 00 | 05 00 00 00"
         "| 07 00 06 00 00 00 | 04 00 08 00*7 | 10 00 | 00*14"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(c.message.ToArray(), Hex(c.bytes)) << c.what;

    const std::string_view data = cases[0].message.Data;
    const auto read = ArchiveExtensions::FromBytes<MoveInfo>(data.substr(4));
    EXPECT_FLOAT_EQ(read.DestZ, 4);
    EXPECT_TRUE(read.IsRunning);
    EXPECT_EQ(read.Logic, BattleUnitLogic::Move);
    const auto cell = ArchiveExtensions::FromBytes<MuRectifyInfo>(Hex("30 52 91"));
    EXPECT_EQ(cell.MuX, 0x123);
    EXPECT_EQ(cell.MuZ, 0x245);
    EXPECT_FLOAT_EQ(
        ArchiveExtensions::FromBytes<DeathInfo>(Hex("00*4 | 00 00 80 3F | 00*4 | 00*4 | 00 00 00 40 | 02")).ReliveTime, 2)
        << "markers may be anything";

    EXPECT_THROW(GsMessages::MuRectify(9, {.MuX = 1024}), ArgumentOutOfRange);
    EXPECT_THROW(CombatMessages::DoAttack(9, {.AttackerX = 2000}), ArgumentOutOfRange);
    const std::string skills = CombatMessages::SkillList(5, 1).Data;
    EXPECT_EQ(skills.size(), 936u);
    EXPECT_EQ(skills.substr(0, 36), Hex("FF*8 00*4 | 05 00*11 | FF*8 00*4"));
}

TEST(PlayerData, FieldsStandAtTheirOffsets)
{
    PlayerDataInitData d;
    d.Exp = 0x1122334455667788;
    d.FightState = true;
    d.Money = 7;
    d.DepotMoney = 8;
    d.Equip = 9;
    d.WarehouseTabSwitch = 0xABCD;
    d.EmptySASwallowDegreeNum = 10;
    d.IsFirstIntoNeedDelItem = 11;
    const std::string bytes = GsMessages::InitPlayerData(d).Data;
    ASSERT_EQ(bytes.size(), PlayerDataInitData::WireSize);
    const struct {
        size_t at;
        const char* bytes;
    } cases[] = {
        {0, "E8 03 00 00"},
        {PlayerDataInitData::ExpAt, "88 77 66 55 44 33 22 11"},
        {164, "01 00 00 00 00*4"},
        {PlayerDataInitData::MoneyAt, "07 00 00 00"},
        {PlayerDataInitData::DepotMoneyAt, "08 00*7"},
        {PlayerDataInitData::EquipAt, "09 00 00 00"},
        {456, "CD AB 0A 00 00 00"},
        {470, "0B 00 00 00"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(bytes.substr(c.at, Hex(c.bytes).size()), Hex(c.bytes)) << c.at;

    PlayerDataInitData cut;
    EXPECT_EQ(ArchiveExtensions::LoadFromBuffer(cut, std::string_view(bytes).substr(0, 473)), -1);
    EXPECT_EQ(cut.Money, 7u) << "what came before the end is there";
}
