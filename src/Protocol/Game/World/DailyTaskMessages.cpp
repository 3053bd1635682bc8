/*
 * Builds and parses the packets for the master's tasks and for changes of the master value. A
 * parser gives nothing for another command, another kind in the first parameter or fewer than
 * eight bytes of data.
 */
#include "Protocol/Game/World/DailyTaskMessages.h"

#include "Protocol/Game/Core/GsMessages.h"

namespace Zelk::Protocol::Game {

using ArchiveExtensions::Pack;

SPackMessage DailyTaskMessages::MasterTaskInfo(int32_t remain, int32_t schedule)
{
    return {FmiCmd::FMI_STOC_MASTERTASK_INFO, MasterMsgInfo, NoPara, NoPara, Pack(remain, schedule)};
}

SPackMessage DailyTaskMessages::MasterValChanged(bool add, uint32_t delta, uint32_t total)
{
    // The direction travels apart from the unsigned delta: 0 for a gain, 1 for a loss.
    return {FmiCmd::FMI_STOC_MASTERVAL_OPERATE_RESULT, RoChangeMasterVal, uint16_t(add ? 0 : 1), 0, Pack(delta, total)};
}

std::optional<DailyTaskMessages::MasterTasks> DailyTaskMessages::ParseMasterTaskInfo(const SPackMessage& m)
{
    if (m.Cmd != FmiCmd::FMI_STOC_MASTERTASK_INFO || m.Para1 != MasterMsgInfo || m.Data.size() < 8)
        return std::nullopt;
    ArchiveReader r(m.Data);
    // Braced initialisers run left to right, so the first word read becomes Remain.
    return MasterTasks{r.I32(), r.I32()};
}

std::optional<DailyTaskMessages::MasterVal> DailyTaskMessages::ParseMasterVal(const SPackMessage& m)
{
    if (m.Cmd != FmiCmd::FMI_STOC_MASTERVAL_OPERATE_RESULT || m.Para1 != RoChangeMasterVal || m.Data.size() < 8)
        return std::nullopt;
    ArchiveReader r(m.Data);
    return MasterVal{m.Para2 == 0, r.U32(), r.U32()};
}

}
