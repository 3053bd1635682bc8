#include "Protocol/Game/World/NpcObjectBuilder.h"
#include "Protocol/Game/World/PlayerObjectBuilder.h"

#include "Protocol/Game/Core/ClientCheck.h"

#include <gtest/gtest.h>

using namespace Zelk::Protocol::Game;
using Zelk::Base::ArgumentError;

namespace {

PlayerSpawn Spawned() { return {.Crid = 7, .GlobalId = 77, .Name = "Ali", .Scene = SceneId::Create(5, 1), .X = 10, .Z = 20}; }

template <typename Data>
Data Load(const CreateObjPayload& payload)
{
    Data data;
    EXPECT_EQ(ArchiveExtensions::LoadFromBuffer(data, payload.InitData), int32_t(payload.InitData.size()));
    return data;
}

}

TEST(ObjectBuilder, APlayerThatTheClientAccepts)
{
    PlayerSpawn spawn = Spawned();
    spawn.StateFlag = std::string(40, '\0');
    spawn.StateFlag[0] = spawn.StateFlag[35] = 1;
    spawn.PkType = 0;
    spawn.CorpsRank = 5;
    ClientSceneState state;
    ClientCheck::CheckEnterRoom(PlayerObjectBuilder::BuildEnterRoom(spawn).ToSPack(1, 0), state);
    const auto result =
        ClientCheck::CheckCreateObj(PlayerObjectBuilder::BuildCreateObj(spawn, EnterRoomType::FromOutsideGame), state);
    EXPECT_TRUE(result.Accepted()) << result.ToString();
    EXPECT_TRUE(result.IsCurrentPlayer);
    EXPECT_EQ(result.Payload->ExcelId, 9u);
    EXPECT_EQ(result.InitData->BufferStateFlagHeader, 1u) << "slots end at 32";
    EXPECT_EQ(result.InitData->PkType, 1);
    EXPECT_EQ(result.InitData->FactionMemberLevel, 0) << "no rank without a corps";
    EXPECT_EQ(PlayerObjectBuilder::BuildPlayerData({.Profession = Profession::NvXiaKe, .Exp = -5}).Exp, 0u);
    EXPECT_EQ(PlayerSpawn::SexOfProfession(Profession::NvYuLiu2), 1);
    EXPECT_EQ(PlayerSpawn::SexOfProfession(Profession::NanXiaKe), 0);
}

TEST(ObjectBuilder, APlayerThatTheClientWouldRefuseIsNotBuilt)
{
    const struct {
        const char* what;
        std::function<void(PlayerSpawn&)> spoil;
    } cases[] = {
        {"name must be 1..19 chars", [](auto& p) { p.Name.clear(); }},
        {"name must be 1..19 chars", [](auto& p) { p.Name.assign(20, 'x'); }},
        {"profession", [](auto& p) { p.Profession = Profession(-1); }},
        {"invalid scene", [](auto& p) { p.Scene = SceneId::Invalid; }},
        {"run speed must be > 0", [](auto& p) { p.RunSpeed = 0; }},
    };
    for (const auto& c : cases) {
        PlayerSpawn spawn = Spawned();
        c.spoil(spawn);
        try {
            PlayerObjectBuilder::BuildInitData(spawn);
            ADD_FAILURE() << c.what;
        } catch (const ArgumentError& e) {
            EXPECT_STREQ(e.what(), c.what);
        }
    }
}

TEST(ObjectBuilder, NpcsMonstersAndBoxes)
{
    NpcSpawn spawn{
        .Crid = 1, .ActorId = 3, .Kind = NpcKind::Monster, .X = 5, .Scaling = 0, .ObjType = ErActorType::Hireling, .Hp = 0};
    spawn.Pet = std::make_shared<FollowPetInfo>();
    spawn.Pet->HostName = "Ali";
    const auto monster = Load<MonsterInitData>(NpcObjectBuilder::BuildPayload(spawn));
    EXPECT_FLOAT_EQ(monster.HP, 1.01f);
    EXPECT_EQ(monster.Scaling, 1);
    EXPECT_EQ(monster.HostName, "Ali");
    EXPECT_EQ(monster.DestX, 5);
    EXPECT_EQ(monster.CustomShapeId, 3u);

    spawn.Kind = NpcKind::FuncNpc;
    Load<FuncNpcInitData>(NpcObjectBuilder::BuildPayload(spawn));
    spawn.Kind = NpcKind::ItemBox;
    spawn.BoxState = 2;
    EXPECT_EQ(Load<ItemBoxInitData>(NpcObjectBuilder::BuildPayload(spawn)).State, 2);
    EXPECT_EQ(NpcObjectBuilder::BuildCreateObj(spawn).ToString(), "SPACK {12102, 1, 0, 65535} + 32 B");
}
