#include "Protocol/Game/World/TaskMessages.h"

#include "Base/Format.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/ProtocolException.h"

namespace Zelk::Protocol::Game {

using ArchiveExtensions::Pack;

void TaskListEntry::Fields(ArchiveFields& f)
{
    uint32_t deletion = uint32_t(CanDel) << 16 | uint32_t(IsDel);
    f(deletion);
    f.Bit(deletion, 0xFFFF, IsDel);
    f.Bit(deletion, 0xFFFF0000, CanDel);
    f(Id, NameId, CueId);
    f.Bool32(Complete);
    f(BeginDate, EndDate, SelectItem);
    for (size_t i = 0; i < Groups.size(); i++)
        f(Groups[i], Counts[i]);
    f(SceneType, TaskType, DelItemStart, DelItemEnd, Money, Exp, StoryId, Flow, Done, TimeLimit, LeaveTime);
    f.Bool32(CueTrace);
    f(Value);
    f.Bool32(RollMsg);

    if (!f.Reading() && Placeholders.size() > MaxPlaceholders)
        throw Base::InvalidState(Base::Format("yer tutucu {0} > {1}", Placeholders.size(), MaxPlaceholders));
    uint32_t placeholders = uint32_t(Placeholders.size());
    f(placeholders, TextFlags);
    if (placeholders > MaxPlaceholders)
        throw ProtocolException(Base::Format("görev {0}: yer tutucu {1} > {2}", Id, placeholders, MaxPlaceholders));
    if (f.Reading())
        Placeholders.assign(placeholders, 0);
    f(Placeholders);
}

std::vector<SPackMessage> TaskMessages::Update(const std::vector<TaskListEntry>& entries, TaskEvent type, uint16_t para3)
{
    std::vector<SPackMessage> messages;
    for (size_t i = 0; i < entries.size(); i++) {
        if (i % EntriesPerPacket == 0)
            messages.push_back({FmiCmd::FMI_STOC_UPDATE_TASK_LIST, 0, uint16_t(type), para3});
        messages.back().Para1++;
        messages.back().Data += ArchiveExtensions::ToBytes(entries[i]);
    }
    return messages;
}

SPackMessage TaskMessages::Single(const TaskListEntry& entry, TaskEvent type, uint16_t para3)
{
    return Update({entry}, type, para3)[0];
}

std::vector<TaskListEntry> TaskMessages::Parse(const SPackMessage& m)
{
    ArchiveReader reader(m.Data);
    std::vector<TaskListEntry> entries;
    for (uint16_t i = 0; i < m.Para1; i++) {
        TaskListEntry entry;
        entry.Read(reader);
        entries.push_back(std::move(entry));
    }
    if (reader.Remaining() > 0)
        throw ProtocolException(Base::Format("13364: {0} bayt arta kaldı", reader.Remaining()));
    return entries;
}

SPackMessage TaskMessages::SetMoney(int32_t type, int32_t bind, int32_t bindDelta, int32_t free, int32_t freeDelta)
{
    return {FmiCmd::FMI_STOC_SETMONEY, 0, NoPara, NoPara, Pack(type, bind, bindDelta, free, freeDelta)};
}

SPackMessage TaskMessages::Guide(uint8_t kind, std::optional<int32_t> seconds)
{
    return {FmiCmd::FMI_STOC_ATTACK_OR_MOVE_GUIDE, kind, NoPara, NoPara, seconds ? Pack(*seconds) : ""};
}

SPackMessage TaskMessages::NpcSay(uint32_t crid, uint32_t textId)
{
    return {FmiCmd::FMI_STOC_PACK_CMD_NPCSAY, uint16_t(crid >> 16), uint16_t(crid), NoPara, Pack(textId)};
}

}
