/*
 * Builds and reads the messages for automatic travel: talking to a task's NPC, going to a task or
 * an activity, and the server's answers. Values of 16 bits go into parameters, and wider ones are
 * packed into the data. The request parsers return no value when the command or the size does not
 * fit.
 */
#include "Protocol/Game/World/AutoPathMessages.h"

#include "Protocol/Game/Core/GsMessages.h"
#include "Protocol/Game/Core/Nucl.h"

namespace Zelk::Protocol::Game {

using ArchiveExtensions::Pack;

HPackMessage AutoPathMessages::AddAutoTaskNpcTalk(HPackChainWriter& w, uint32_t playerCrid, uint32_t npcNameId)
{
    return w.Add(FmiCmd::FMI_CTOS_ER_AUTO_TASK_NPC_TALK, NoPara, NoPara, NoPara, Pack(playerCrid, npcNameId));
}

std::optional<AutoPathMessages::TaskNpcTalk> AutoPathMessages::ParseAutoTaskNpcTalk(const HPackMessage& m)
{
    // Two ids of 4 bytes, and exactly 8 bytes are accepted.
    if (m.Cmd != FmiCmd::FMI_CTOS_ER_AUTO_TASK_NPC_TALK || m.Data.size() != 8)
        return std::nullopt;
    ArchiveReader r(m.Data);
    return TaskNpcTalk{r.U32(), r.U32()};
}

HPackMessage AutoPathMessages::AddMainTaskTrans(HPackChainWriter& w, uint16_t taskId, uint16_t sceneId, float x, float z)
{
    return w.Add(FmiCmd::FMI_CTOS_ER_MAIN_TASK_TRANS, taskId, sceneId, NoPara, Pack(x, z));
}

std::optional<MainTaskTransRequest> AutoPathMessages::ParseMainTaskTrans(const HPackMessage& m)
{
    // At least 8 bytes are needed for the two floats; whatever follows them is ignored.
    if (m.Cmd != FmiCmd::FMI_CTOS_ER_MAIN_TASK_TRANS || m.Data.size() < 8)
        return std::nullopt;
    ArchiveReader r(m.Data);
    return MainTaskTransRequest{m.Para1, m.Para2, r.F32(), r.F32()};
}

// The caller supplies the command itself, since these requests differ in nothing else.
HPackMessage AutoPathMessages::AddZhuShouGoto(HPackChainWriter& w, uint16_t cmd) { return w.Add(cmd, NoPara, NoPara, NoPara); }

HPackMessage AutoPathMessages::AddGotoActivity(HPackChainWriter& w, uint32_t scene, uint32_t x, uint32_t z)
{
    return w.Add(FmiCmd::FMI_CTOS_ER_GOTO_ACTIVITY, NoPara, NoPara, NoPara, Pack(scene, x, z));
}

std::optional<AutoPathMessages::Activity> AutoPathMessages::ParseGotoActivity(const HPackMessage& m)
{
    // Three values of 4 bytes need 12; a longer payload passes and its tail is not read.
    if (m.Cmd != FmiCmd::FMI_CTOS_ER_GOTO_ACTIVITY || m.Data.size() < 12)
        return std::nullopt;
    ArchiveReader r(m.Data);
    return Activity{r.U32(), r.U32(), r.U32()};
}

SPackMessage AutoPathMessages::FindPathNpcId(uint32_t npcCrid)
{
    // The id is split with the low half first: 0x00012345 gives 0x2345 and 0x0001.
    return {FmiCmd::FMI_STOC_FINDPATH_NPCID, uint16_t(npcCrid), uint16_t(npcCrid >> 16), NoPara};
}

std::optional<uint32_t> AutoPathMessages::ParseFindPathNpcId(const SPackMessage& m)
{
    if (m.Cmd != FmiCmd::FMI_STOC_FINDPATH_NPCID)
        return std::nullopt;
    // The cast comes before the shift because a uint16_t would be promoted to a signed int, and a
    // half of 0x8000 or more would reach its sign bit. 0x0001 and 0x2345 join to 0x00012345 again.
    return uint32_t(m.Para2) << 16 | m.Para1;
}

// The command carries no data of its own, so the crid is all that the receiver gets with it.
SPackMessage AutoPathMessages::DoTransport(uint32_t crid) { return GsMessages::ReceiveCommand(crid, Nucl::NUCL_DO_TRANSPORT); }

SPackMessage AutoPathMessages::ChuanSongFailed(uint16_t reason)
{
    return {FmiCmd::FMI_STOC_CHUANSONG_FAILED, reason, NoPara, NoPara};
}

}
