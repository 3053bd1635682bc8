#include "Protocol/Game/World/NpcObjectBuilder.h"

#include "Protocol/Game/Core/GsMessages.h"
#include "Protocol/Game/World/PlayerObjectBuilder.h"

namespace Zelk::Protocol::Game {

namespace {

std::unique_ptr<MonsterInitData> Monster(const NpcSpawn& spawn)
{
    auto data = std::make_unique<MonsterInitData>();
    data->RunSpeed = spawn.RunSpeed;
    data->WalkSpeed = spawn.WalkSpeed;
    data->TurnSpeed = spawn.TurnSpeed;
    data->MoveMode = spawn.MoveMode;
    data->MP = spawn.Mp;
    data->HP = std::max(spawn.Hp, NpcObjectBuilder::MinAliveHp);
    data->MaxHP0 = 0;
    data->MaxMP0 = 0;
    data->Country = -1;
    data->CustomShapeId = spawn.ActorId;
    if (spawn.Pet)
        spawn.Pet->ApplyTo(*data);
    return data;
}

}

void FollowPetInfo::ApplyTo(MonsterInitData& data) const
{
    data.HirerCrid = HirerCrid;
    data.HirerHPMax = HirerHpMax;
    data.HirerMPMax = HirerMpMax;
    data.HireName = HireName;
    data.HostName = HostName;
    data.PosFlag = PosFlag;
    data.TaskMode = TaskMode;
    data.FactionId = FactionId;
    data.CampId = CampId;
    data.TaskLeaveTime = LeaveTime ? LeaveTime() : 0;
}

std::unique_ptr<FuncNpcInitData> NpcObjectBuilder::BuildInitData(const NpcSpawn& spawn)
{
    std::unique_ptr<FuncNpcInitData> data;
    if (spawn.Kind == NpcKind::Monster)
        data = Monster(spawn);
    else
        data = std::make_unique<FuncNpcInitData>();
    data->Scene = spawn.Scene;
    data->PosX = data->DestX = spawn.X;
    data->PosZ = data->DestZ = spawn.Z;
    data->Dir = spawn.Dir;
    data->GameSide = spawn.GameSide;
    data->RadarIconType = spawn.RadarIcon;
    data->ObjType = spawn.ObjType;
    data->Scaling = spawn.Scaling > 0 ? spawn.Scaling : 1;
    return data;
}

ItemBoxInitData NpcObjectBuilder::BuildItemBoxInitData(const NpcSpawn& spawn)
{
    ItemBoxInitData data;
    data.Scene = spawn.Scene;
    data.PosX = spawn.X;
    data.PosZ = spawn.Z;
    data.Dir = spawn.Dir;
    data.State = spawn.BoxState;
    data.NameTextId = spawn.NameTextId;
    data.Scale = spawn.Scaling > 0 ? spawn.Scaling : 1;
    return data;
}

CreateObjPayload NpcObjectBuilder::BuildPayload(const NpcSpawn& spawn)
{
    return {
        .Crid = spawn.Crid,
        .ExcelId = spawn.ExcelId,
        .ActorIdOverride = spawn.ActorId,
        .InitData = spawn.Kind == NpcKind::ItemBox ? ArchiveExtensions::ToBytes(BuildItemBoxInitData(spawn))
                                                   : ArchiveExtensions::ToBytes(*BuildInitData(spawn)),
    };
}

SPackMessage NpcObjectBuilder::BuildCreateObj(const NpcSpawn& spawn)
{
    return GsMessages::CreateObj(BuildPayload(spawn), uint16_t(EnterRoomType::FromLocalRoom));
}

SPackMessage NpcObjectBuilder::BuildActiveObj(const NpcSpawn& spawn) { return GsMessages::ActiveObj(BuildPayload(spawn)); }

}
