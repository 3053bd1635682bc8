#include "Features/Quests/ZelkQuestReward.h"

#include "Base/Log.h"
#include "Game/Client/ZelkClientData.h"
#include "GameData/Tables/ExcelBinTable.h"
#include "GameData/Tables/MissionProfession.h"

namespace Zelk::Quests {

using GameData::Tables::ExcelBinTable;
namespace ZelkClientData = Game::ZelkClientData;

namespace {

constexpr uint32_t Absent = 0xFFFFFFFF;

struct Groups {
    std::optional<ExcelBinTable> Table;
    std::unordered_map<uint32_t, int32_t> Rows;
};

Groups ReadGroups()
{
    Groups groups;
    try {
        if (const auto file = ZelkClientData::Find(Base::Format("erdata/Data/{0}", ZelkQuestReward::FileName)))
            groups.Table = ExcelBinTable::Load(*file);
        for (int32_t row = 0; groups.Table && row < groups.Table->RowCount(); row++)
            if (const uint32_t group = groups.Table->GetUInt(row, ZelkQuestReward::GroupColumn, Absent); group != Absent)
                groups.Rows.emplace(group, row);
    } catch (const std::exception& error) {
        Base::Log::Warning("[görev ödülü] DropItemGroup_001.bin: {0}", error.what());
    }
    return groups;
}

const Groups& CurrentGroups()
{
    static ZelkClientData::Cached<Groups> groups(&ReadGroups);
    return *groups;
}

}

bool ZelkQuestReward::Loaded() { return !CurrentGroups().Rows.empty(); }
int32_t ZelkQuestReward::ItemPos(int32_t profession)
{
    return std::max(0, GameData::Tables::MissionProfession::AwardSlot(profession));
}

int32_t ZelkQuestReward::AwardItem(int32_t group, int32_t slot)
{
    constexpr int32_t Slots = 200;
    if (group == -1 || slot < 0 || slot >= Slots)
        return -1;
    const Groups& groups = CurrentGroups();
    const auto row = groups.Rows.find(uint32_t(group));
    const uint32_t item = row == groups.Rows.end() ? Absent : groups.Table->GetUInt(row->second, ItemBegin + slot, Absent);
    return item == 0 ? -1 : int32_t(item);
}

std::vector<ZelkQuestReward::Item> ZelkQuestReward::Items(std::span<const int32_t> groups, std::span<const int32_t> counts,
                                                          int32_t profession)
{
    std::vector<Item> items;
    for (size_t i = 0; i < std::min({size_t(MaxTaskItem), groups.size(), counts.size()}); i++) {
        const int32_t item = AwardItem(groups[i], ItemPos(profession));
        if (item == -1 || counts[i] < 1)
            break;
        items.push_back({item, counts[i]});
    }
    return items;
}

}
