#pragma once

#include "Protocol/Game/Core/ArchiveFields.h"
#include "Protocol/Game/Core/SPackMessage.h"

#include <array>

namespace Zelk::Protocol::Game {

/// Why the server sends tasks.
enum class TaskEvent : uint16_t { Update = 0, Accept = 1, RefreshCue = 2, CountChange = 3, Complete = 4 };

/// A quest in the player's list.
struct TaskListEntry : ArchiveRecord<TaskListEntry> {
    static constexpr size_t MaxPlaceholders = 16, FixedWords = 29;

    bool IsDel = false;
    bool CanDel = false;
    int32_t Id = 0;
    int32_t NameId = -1;
    int32_t CueId = -1;
    bool Complete = false;
    uint32_t BeginDate = 0;    // packed
    uint32_t EndDate = 0;
    int32_t SelectItem = 0;
    std::array<int32_t, 4> Groups = {-1, -1, -1, -1};
    std::array<int32_t, 4> Counts = {};
    int32_t SceneType = 0;
    int32_t TaskType = 0;
    int32_t DelItemStart = -1;
    int32_t DelItemEnd = -1;
    int32_t Money = 0;
    int32_t Exp = 0;
    int32_t StoryId = -1;
    uint8_t Flow = 0;
    uint8_t Done = 0;
    uint8_t TimeLimit = 0;
    uint8_t LeaveTime = 0;
    bool CueTrace = false;
    int32_t Value = 0;
    bool RollMsg = false;
    std::vector<int32_t> Placeholders = {};
    uint32_t TextFlags = 0;
    void Fields(ArchiveFields& f);    // throws InvalidState or ProtocolException for too many placeholders

    size_t WireSize() const { return 4 * (FixedWords + Placeholders.size()); }
    static constexpr uint32_t PackDate(uint32_t year, uint32_t month, uint32_t day) { return year << 16 | month << 8 | day; }
};

namespace TaskMessages {

constexpr size_t EntriesPerPacket = 3;

std::vector<SPackMessage> Update(const std::vector<TaskListEntry>& entries, TaskEvent type, uint16_t para3);
SPackMessage Single(const TaskListEntry& entry, TaskEvent type, uint16_t para3);
std::vector<TaskListEntry> Parse(const SPackMessage& m);    // throws ProtocolException

SPackMessage SetMoney(int32_t type, int32_t bind, int32_t bindDelta, int32_t free, int32_t freeDelta);
SPackMessage Guide(uint8_t kind, std::optional<int32_t> seconds = {});
SPackMessage NpcSay(uint32_t crid, uint32_t textId);

}

}
