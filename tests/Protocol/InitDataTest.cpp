/*
 * Checks the byte layout of players, npcs, monsters, pets and things on the ground. The records
 * are layered, with the lower layers written first, so the shared constants hold those and a test
 * spells out mainly its own part. Several tests write a record, compare it with literal bytes,
 * then load these and write them again. Others load older versions and look at what the absent
 * fields hold, or try the limits: writing throws on a name that is too long, while reading cuts
 * it.
 */
#include "Protocol/Game/World/ItemBoxInitData.h"
#include "Protocol/Game/World/ItemObjInitData.h"
#include "Protocol/Game/World/SoldierInitData.h"

#include "Base/Errors.h"
#include "TestData/Hex.h"

#include <gtest/gtest.h>

#include <numbers>

using namespace Zelk::Protocol::Game;
using ArchiveExtensions::LoadFromBuffer;
using ArchiveExtensions::ToBytes;
using TestData::Hex;
using Zelk::Base::ArgumentError;
using Zelk::Base::ArgumentOutOfRange;

namespace {

// The layers of an object that stands still in no scene.
const std::string Cha = Hex("00 | 00 | 00 00 | 00 00 | FF FF FF FF");
const std::string Dynamic = Cha + Hex("00 | 00 | 00 00 | 00 00 | 00 00 80 3F");
const std::string Npc = Dynamic + Hex("03 | 00 | 00 | 02");
const std::string Speeds = Hex("01 | 00*32 | 96 00");

/// Loads all of it, or tells how far it came.
template <typename Record>
Record Load(const std::string& bytes, const char* what = "")
{
    Record record;
    EXPECT_EQ(LoadFromBuffer(record, bytes), int32_t(bytes.size())) << what;
    return record;
}

SoldierInitData PlainPlayer()
{
    SoldierInitData p;
    p.Scene = SceneId::Create(5, 1);
    // Positions are written as 16-bit twentieths: 10 becomes 200, C8 00, and 1 becomes 20, 14 00.
    p.PosX = p.DestX = 10;
    p.PosZ = p.DestZ = 1;
    p.Dir = std::numbers::pi_v<float>;
    p.RunSpeed = 6;
    p.WalkSpeed = 2;
    p.MaxHP0 = p.MaxMP0 = p.MP = p.MaxMP = 0;
    p.HP = p.MaxHP = 100;
    p.Profession = Profession::NanWuJiang;
    p.Level = 5;
    p.IdCard = 77;
    p.PlayerName = "Aş";
    return p;
}

// Holds all that comes before the player's own layer, as PlainPlayer writes it. The tests for
// older players put their bytes after it too, so it has to follow a change to PlainPlayer's
// position, speeds or health.
const std::string PlayerMonsterLayers =
    Hex("00 | 80 | C8 00 | 14 00 | 05 01 00 00"
        "| 00 | 00 | C8 00 | 14 00 | 00 00 80 3F"
        "| 03 | 00 | 00 | 01"
        "| 08 | 01 | 00 00 C0 40 | 00 00 00 40 | 00*4 | 00*4 | 00 00 C8 42 | 00 00 80 3F | 00*4 | 00*4"
        "| 96 00 | 40 10 | 00 | FF FF FF FF | 00");

}

TEST(InitData, APlainPlayer)
{
    const std::string bytes =
        PlayerMonsterLayers
        + Hex("0E | 00 09 00 05 00 | 00*4 | 00 00 C8 42 | 00*4 | 4D 00 00 00 | 00 00 00 00 | 00*4 | 00 C0 0F 00 | 01 00"
              "| 00*4 | 00 | 00*4 | 02 41 00 5F 01 | 00 | 00 | FF 00*4 | 00*4 | FF*4");
    EXPECT_EQ(ToBytes(PlainPlayer()), bytes);
    const auto read = Load<SoldierInitData>(bytes);
    EXPECT_EQ(ToBytes(read), bytes);
    EXPECT_EQ(read.PlayerName, "Aş");
    // Pi goes out as the single byte 80, which reads as -128 and so as minus pi, the same
    // direction; writing that gives 80 again.
    EXPECT_FLOAT_EQ(read.Dir, -std::numbers::pi_v<float>);
    EXPECT_TRUE(read.ReadClamps.empty());
}

TEST(InitData, APlayerWithEverything)
{
    SoldierInitData p = PlainPlayer();
    p.TeamName = "T";
    p.IsTeamLeader = p.IsMining = true;
    p.PraiseType = 1;
    p.PraiseId = 1;
    p.JhPraiseId = 2;
    p.PkTitleId = 3;
    // The masks have a bit for each slot: slot 3 gives 08 00 00 00, and slot 8 of the ride shapes
    // gives 00 01. Slot 4 holds an item with nothing set, so it gets no bit and comes back empty.
    p.Equipment[3] = EquipmentInfo{.ShapeId = 4, .Flag = 5, .ExcelId = 6, .ShowStyle = 7};
    p.Equipment[4] = EquipmentInfo{};    // worn by nobody
    p.EquipRideShapeIds[8] = 8;
    p.CurrentDoActionIndex = -2;
    p.DoActionTarget = 9;
    p.RideExcelId = 10;
    p.NationId = 256;
    p.NationMemberLevel = 11;
    p.KindredId = 12;
    p.KindredPro = 13;
    p.KindredIconId = 14;
    p.HonorItemExcelId = 15;
    p.IsFlying = 1;
    p.FlyExcelId = 16;
    p.FlyLine = 17;
    p.FlyDir = 18;
    p.NextPoint = 19;
    p.CurPoint = 20;
    p.PosY = 1;
    p.DressMode = p.WingMode = p.FollowPetMode = 1;
    const std::string bytes =
        PlayerMonsterLayers
        + Hex(
            "0E | 00 09 00 05 00 | 00*4 | 00 00 C8 42 | 00*4 | 4D 00 00 00 | 00 00 00 00 | 00*4 | 93 B4 F0 00 | 01 54 00 | 01 00"
            "| 01 | 01 00 00 00 | 02 00 00 00 | 03 00 00 00"
            "| 08 00 00 00 | 04 00 00 00 05 00 00 00 06 00 00 00 07 | 00 01 | 08 00 00 00 | FE FF 09 00 00 00 | 0A 00 00 00"
            "| 00 01 00 00 | 00*4 | 0B 00 00 00 | 02 41 00 5F 01 | 00 | 0C 00 00 00 0D 0E 00 00 00 | 0F 00 00 00 | 00"
            "| 01 10 00 00 00 11 00 00 00 12 13 14 00 00 80 3F | FF 00*4 | 01 | 01 | 00*4 | FF*4 | 01");
    EXPECT_EQ(ToBytes(p), bytes);
    const auto read = Load<SoldierInitData>(bytes);
    EXPECT_EQ(ToBytes(read), bytes);
    EXPECT_FALSE(read.Equipment[4]);
    EXPECT_TRUE(read.HasEquip(3));
}

TEST(InitData, OlderPlayersAreRead)
{
    const std::string front = Hex("00*5 | 00*4 | 00*8 | 00*4 | 00*4 | 00*4");
    const std::string rest = Hex("01 00 | 00*4 | 00 | 00*4 | 00 | 00 | 00");    // flags from 0x4000 on but for the flight's
    const std::string flight = Hex("01 10 00 00 00 11 00 00 00 12 13");
    // Each row has the version byte, the flags and only the fields of that version. What it lacks
    // is expected as 1000 for the height, -1 for the praise type, all ones for the team and 0 for
    // the rest. In version 1 the eight AA bytes have to be read past with no type set; version 2
    // has the type byte 01 in front of them.
    const struct {
        const char* what;
        std::string bytes;
        float posY;
        int curPoint, praise, dress, compose;
        uint32_t team;
    } cases[] = {
        {"0: short flags",
         Hex("00") + front + Hex("00 00 01 00 | 00*4 | 00*4 | 00*4 | 00*4 | 00 | 00 | FF*4 00 FF*4 | 00") + flight + Hex("00*4"),
         1000, 0, -1, 0, 0, ~0u},
        {"1: praise without a type", Hex("01") + front + Hex("80 C0 0F 00 01 00 | AA*8") + rest.substr(2) + Hex("00*4"), 1000, 0,
         -1, 0, 0, ~0u},
        {"2: praise of old ids", Hex("02") + front + Hex("80 C0 0F 00 01 00 | 01 AA*8") + rest.substr(2) + Hex("00*4"), 1000, 0,
         1, 0, 0, ~0u},
        {"3: no height", Hex("03") + front + Hex("00 C0 07 00") + rest + flight + Hex("05 | 00*4"), 1000, 5, -1, 0, 0, ~0u},
        {"4: a height", Hex("04") + front + Hex("00 C0 07 00") + rest + flight + Hex("05 00 00 80 3F | 00*4"), 1, 5, -1, 0, 0,
         ~0u},
        {"6: a profession of composing", Hex("06") + front + Hex("00 C0 2F 00") + rest + Hex("01 07 00 00 00 | 00*4"), 1000, 0,
         -1, 0, 7, ~0u},
        {"9: a dress", Hex("09") + front + Hex("00 C0 6F 00") + rest + Hex("01 07 00 00 00 | 00*4 | 01"), 1000, 0, -1, 1, 7, ~0u},
        {"11: a VIP card", Hex("0B") + front + Hex("00 C0 6F 00") + rest + Hex("01 07 00 00 00 | 01 | 00*4"), 1000, 0, -1, 1, 7,
         ~0u},
        {"12: a team", Hex("0C") + front + Hex("00 C0 6F 00") + rest + Hex("01 07 00 00 00 | 01 | 00*4 | 03 00 00 00"), 1000, 0,
         -1, 1, 7, 3},
        {"13: wings", Hex("0D") + front + Hex("00 C0 EF 00") + rest + Hex("01 07 00 00 00 | 01 | 01 | 00*4 | 03 00 00 00"), 1000,
         0, -1, 1, 7, 3},
    };
    for (const auto& c : cases) {
        const auto read = Load<SoldierInitData>(PlayerMonsterLayers + c.bytes, c.what);
        EXPECT_EQ(read.PosY, c.posY) << c.what;
        EXPECT_EQ(read.CurPoint, c.curPoint) << c.what;
        EXPECT_EQ(read.PraiseType, c.praise) << c.what;
        EXPECT_EQ(read.DressMode, c.dress) << c.what;
        EXPECT_EQ(read.ComposeLevel, c.compose) << c.what;
        EXPECT_EQ(read.TeamId, c.team) << c.what;
    }
}

TEST(InitData, NamesThatAreTooLongAreCutAndNoted)
{
    SoldierInitData p = PlainPlayer();
    p.PlayerName.assign(19, 'x');
    std::string bytes = ToBytes(p);
    // The search starts after the lower layers so that it finds the count in front of the name.
    // Only the count is raised, no text is added; the name keeps 19 characters and the note
    // records the count as it was sent.
    const size_t count = bytes.find(char(19), PlayerMonsterLayers.size());
    bytes[count] = 20;
    SoldierInitData read;
    LoadFromBuffer(read, bytes);
    EXPECT_EQ(read.PlayerName, std::string(19, 'x'));
    EXPECT_EQ(read.ReadClamps, std::vector<std::string>{"player name length 20"});

    // Writing is stricter than reading: a name one character too long, or an index beyond a signed
    // 16-bit number, throws with this text instead of being cut.
    const struct {
        const char* what;
        std::function<void(SoldierInitData&)> spoil;
    } cases[] = {
        {"player name > 19 chars", [](auto& p) { p.PlayerName.assign(20, 'x'); }},
        {"team name > 31 chars", [](auto& p) { p.TeamName.assign(32, 'x'); }},
        {"praise name > 19 chars", [](auto& p) { p.PraiseName.assign(20, 'x'); }},
        {"CurrentDoActionIndex", [](auto& p) { p.CurrentDoActionIndex = 40000; }},
    };
    for (const auto& c : cases) {
        SoldierInitData bad = PlainPlayer();
        c.spoil(bad);
        try {
            ToBytes(bad);
            ADD_FAILURE() << c.what;
        } catch (const ArgumentError& e) {
            EXPECT_STREQ(e.what(), c.what);
        }
    }
}

TEST(InitData, AnNpcHasWhatItsFlagsSay)
{
    FuncNpcInitData npc;
    npc.ObjType = ErActorType::FunctionalNpc;
    npc.IsRadarVip = true;
    npc.RadarIconType = -127;
    // Nine effects are set but only eight go out, after the count byte 08. Loading and writing
    // again can match because the ninth is already gone.
    npc.ScriptEffects.assign(9, {1, 2, 3});
    npc.SeeMode = 4;
    npc.GatherNumber = 5;
    npc.IdleActionId = 6;
    npc.ScalingTime = 1;
    npc.FinalScale = 2;
    npc.NpcFactionId = 7;
    const std::string effect = Hex("01 02 03 00 00 00");
    std::string bytes = Dynamic + Hex("03 | 7F | 08");
    for (int i = 0; i < 8; i++)
        bytes += effect;
    bytes += Hex("81 | 04 FF | 00 | 05 | 00 00 80 3F 00 00 00 40 | 06 | 07 00 00 00");
    EXPECT_EQ(ToBytes(npc), bytes);
    EXPECT_EQ(ToBytes(Load<FuncNpcInitData>(bytes)), bytes);

    const auto old = Load<FuncNpcInitData>(Dynamic + Hex("00 | 10 | 00 | 05"));    // says nothing of its kind
    EXPECT_EQ(old.ObjType, ErActorType::Player);
    EXPECT_EQ(old.GatherNumber, 5);

    // The icon goes in one signed byte: -127 went out as 81, but 128 is one past the top.
    npc.RadarIconType = 128;
    EXPECT_THROW(ToBytes(npc), ArgumentOutOfRange);
    npc.GameSide = -128;
    EXPECT_THROW(ToBytes(npc), ArgumentOutOfRange);
}

TEST(InitData, MonstersPetsAndGuards)
{
    MonsterInitData m;
    m.ObjType = ErActorType::Monster;
    // These have to be zero to match the 32 zero bytes in Speeds.
    m.RunSpeed = m.WalkSpeed = m.MaxHP0 = m.HP = m.AttackSpeed = m.MaxMP0 = m.MP = 0;
    // Cuts off the lower layers, which keep the length of Npc as long as none of their optional
    // fields is set.
    const auto written = [&] { return ToBytes(m).substr(Npc.size()); };
    EXPECT_EQ(written(), Hex("08") + Speeds + Hex("40 10 | 00 | FF*4 | 00"));

    m.Country = -127;
    m.FactionId = 1;
    m.FollowingObjectCrid = 2;
    // Bits 1 and 31 are set, so only these two slots are written, each as a flag and its releaser:
    // 03 00 for slot 1, then 00 04 for slot 31.
    m.BufferStateFlagHeader = 0x80000002;
    m.IntFlag[1] = 3;
    m.IntFlagReleaser[31] = 4;
    m.AbnormityState = 5;
    m.CampId = 6;
    m.CustomShapeId = 7;
    m.TaskSign = 8;
    m.HousecarlAttribFlag = 9;
    EXPECT_EQ(written(), Hex("08") + Speeds
                             + Hex("83 0F | 01 00 00 00 | 02 00 00 00 | 81 FF FF FF | 02 00 00 80 03 00 00 04"
                                   "| 05 00 00 00 | 06 | 07 00 00 00 | 08 | 09 | FF*4 | 00"));
    EXPECT_EQ(ToBytes(Load<MonsterInitData>(ToBytes(m))), ToBytes(m));

    MonsterInitData pet;
    pet.HirerCrid = 1;
    pet.HireName = "P";
    pet.PosFlag = 2;
    pet.TaskMode = 3;
    pet.HostName = "H";
    pet.TaskLeaveTime = 4;
    const size_t front = Npc.size() + 1 + Speeds.size();
    pet.ObjType = ErActorType::Hireling;
    EXPECT_EQ(ToBytes(pet).substr(front),
              Hex("64 10 | 00 | 01 00 00 00 | 00*8 | 01 50 00 | 02 00 00 00 | 03 | 01 48 00 | FF*4 | 00"));
    // The kind decides which fields of the same record go out: a guard leaves out the hire name,
    // the position flag and the task mode, but adds the leave time.
    pet.ObjType = ErActorType::TaskGuard;
    EXPECT_EQ(ToBytes(pet).substr(front), Hex("68 10 | 00 | 01 00 00 00 | 00*8 | 01 48 00 | 04 00 00 00 | FF*4 | 00"));
    EXPECT_EQ(Load<MonsterInitData>(ToBytes(pet)).TaskLeaveTime, 4u);
    pet.HostName.assign(256, 'x');
    EXPECT_THROW(ToBytes(pet), ArgumentError);
}

TEST(InitData, OlderMonstersAreRead)
{
    const std::string maxima = Hex("00 00 80 3F 00*4");
    // The maxima are there from version 1, the host from 6 and the target in 7. The flags take one
    // byte in the rows for 0 and 1 but two from 5 on.
    const struct {
        const char* what;
        std::string bytes;
        float hpMax;
        const char* host;
        uint32_t target;
    } cases[] = {
        {"0", Hex("00") + Speeds + Hex("44 | 00 | 00*4 | 01 00 00 00 | 01 50 00 | 00*4"), 0, "", ~0u},
        {"1", Hex("01") + Speeds + Hex("44 | 00 | 00*4 | 01 00 00 00") + maxima + Hex("01 50 00 | 00*4"), 1, "", ~0u},
        {"5", Hex("05") + Speeds + Hex("44 10 | 00 | 01 00 00 00") + maxima + Hex("01 50 00 | 00*4"), 1, "", ~0u},
        {"6", Hex("06") + Speeds + Hex("44 10 | 00 | 01 00 00 00") + maxima + Hex("01 50 00 | 00*4 | 03 | 01 48 00"), 1, "H",
         ~0u},
        {"7",
         Hex("07") + Speeds + Hex("44 10 | 00 | 01 00 00 00") + maxima + Hex("01 50 00 | 00*4 | 03 | 01 48 00 | 05 00 00 00"), 1,
         "H", 5},
    };
    for (const auto& c : cases) {
        const auto read = Load<MonsterInitData>(Npc + c.bytes, c.what);
        EXPECT_EQ(read.HireName, "P") << c.what;
        EXPECT_EQ(read.HirerHPMax, c.hpMax) << c.what;
        EXPECT_EQ(read.HostName, c.host) << c.what;
        EXPECT_EQ(read.TargetCrid, c.target) << c.what;
    }
}

TEST(InitData, ThingsOnTheGround)
{
    ItemObjInitData item;
    EXPECT_EQ(ToBytes(item), Cha + Hex("00 | 00"));
    item.IsMoney = item.LiveFirst = true;
    item.Money = 1;
    item.OwnerGlobalId = 2;
    item.LeftTime = 1;
    item.SubEffectFlag = 3;
    item.Count = 4;
    item.GhostNpcId = 5;
    item.MatchingLevel = 6;
    // EF sets every flag but 10, which belongs to the hair item tried below.
    const std::string bytes =
        Cha + Hex("00 | EF | 01 00 00 00 | 02 00 00 00 00 00 80 3F | 03 00 00 00 | 04 00 00 00 | 05 00 00 00 | 06 | 01");
    EXPECT_EQ(ToBytes(item), bytes);
    EXPECT_EQ(ToBytes(Load<ItemObjInitData>(bytes)), bytes);

    // Two a bytes make one unit, 6161, which takes three bytes in UTF-8, so 20 units give 60. With
    // a count of 21 only 19 units are read, 38 bytes, giving 57.
    const std::string hair = Cha + Hex("00 | 10 | 07 00 00 00");
    EXPECT_EQ(Load<ItemObjInitData>(hair + Hex("14") + std::string(40, 'a')).HairName.size(), 60u);
    EXPECT_EQ(Load<ItemObjInitData>(hair + Hex("15") + std::string(38, 'a')).HairName.size(), 57u);
    item.HairGlobalId = 1;
    EXPECT_THROW(ToBytes(item), Zelk::Base::NotSupported);

    ItemBoxInitData box;
    box.State = 1;
    box.NameTextId = 2;
    // A scale of -1 is written as 1, which is also what the older version without a scale reads
    // as.
    box.Scale = -1;
    EXPECT_EQ(ToBytes(box), Cha + Hex("01 | 01 | 02 00 00 00 | 00 00 80 3F"));
    EXPECT_EQ(Load<ItemBoxInitData>(Cha + Hex("00 | 01 | 02 00 00 00")).Scale, 1);
}

TEST(EquipmentInfo, TheFlagIsPacked)
{
    // With all bits set each part shows its width: 5, 4, 4, 10, 4 and 5 bits, 32 in all.
    EquipmentInfo e{.Flag = 0xFFFFFFFF};
    EXPECT_EQ(e.DressPos(), 31u);
    EXPECT_EQ(e.UseWeaponState(), 15u);
    EXPECT_EQ(e.Level(), 15u);
    EXPECT_EQ(e.ParticleType(), 1023u);
    EXPECT_EQ(e.StarLevel(), 15u);
    EXPECT_EQ(e.SmeltLevel(), 31u);
    // 17 is cut to four bits and leaves 1, so bits 10 to 12 of the flag are cleared while bit 9,
    // the lowest of the level, stays.
    e.SetLevel(17);
    EXPECT_EQ(e.Level(), 1u);
    EXPECT_EQ(e.Flag, 0xFFFFFFFF & ~(14u << 9)) << "its neighbours stay";
}
