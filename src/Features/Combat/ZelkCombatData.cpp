/*
 * Reads the tables of monsters, experience and skills from text resources and looks values up in
 * them. Each lookup fills its table on first use, and even an empty result is kept, so a missing
 * resource isn't tried again until ResetCache. Skill hands out pointers into that cache, which
 * ResetCache makes invalid.
 */
#include "Features/Combat/ZelkCombatData.h"

#include "Base/TextTable.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Render/Texture.h"

#include <unordered_map>

namespace Zelk::Game {

using namespace ZelkCombatData;

namespace {

struct Tables {
    std::optional<std::unordered_map<uint32_t, NpcStats>> Npcs;
    std::optional<std::vector<int64_t>> Experience;
    std::optional<std::unordered_map<uint32_t, SkillIcon>> Skills;
};
Tables& tables = *new Tables;    // its pictures must not outlive the device in a destructor

const std::vector<int64_t>& Experience()
{
    constexpr int32_t highestLevel = 10'000;    // a damaged row must not ask for gigabytes
    if (tables.Experience)
        return *tables.Experience;
    std::vector<int64_t>& totals = tables.Experience.emplace();
    for (const Base::TextRow& row : Rows("Zelk/deneyim"))
        if (const int32_t level = row.Int(0, 0); level >= 1 && level <= highestLevel && row.Long(1)) {
            // Rows may come in any order and leave gaps: levels 1 and 3 alone give three entries,
            // the second of them -1. The max keeps a lower level from shortening the list.
            totals.resize(std::max(totals.size(), size_t(level)), -1);
            totals[size_t(level - 1)] = *row.Long(1);
        }
    return totals;
}

std::shared_ptr<Engine::Sprite> CutIcon(const Base::TextRow& row)
{
    const auto sheet = Engine::Assets::Load<Engine::Texture>(std::string("Zelk/Icons/").append(row.Text(5)));
    if (!sheet)
        return nullptr;
    const float width = row.Float(8, 0), height = row.Float(9, 0);
    // The row counts y from the top, the rectangle from the bottom: on a sheet 256 high, y 32 and
    // height 64 give 160. A missing x becomes -1 and fails the check below.
    const Engine::Rect area{row.Float(6, -1), float(sheet->Height()) - row.Float(7, 0) - height, width, height};
    const bool isOnSheet =
        area.X >= 0 && area.Y >= 0 && area.Right() <= float(sheet->Width()) && area.Top() <= float(sheet->Height());
    return isOnSheet ? Engine::Sprite::Of(sheet, area) : nullptr;
}

}

Base::TextTable ZelkCombatData::Rows(std::string_view resource)
{
    const auto file = Engine::Assets::Load<Engine::Assets::TextFile>(resource);
    return Base::TextTable(file ? file->Text : "");
}

void ZelkCombatData::ResetCache() { tables = {}; }

NpcStats ZelkCombatData::TryNpc(uint32_t excelId)
{
    if (!tables.Npcs) {
        tables.Npcs.emplace();
        // Rows without an id or a third column are skipped; of two with the same id the later one
        // stays.
        for (const Base::TextRow& row : Rows("Zelk/npc_savas"))
            if (row.UInt(0) && row.Count() > 2)
                (*tables.Npcs)[*row.UInt(0)] = {row.Int(1, 0), row.Float(2, 0)};
    }
    const auto found = tables.Npcs->find(excelId);
    return found == tables.Npcs->end() ? NpcStats() : found->second;
}

int32_t ZelkCombatData::ExpLevels() { return int32_t(Experience().size()); }

int64_t ZelkCombatData::ExpToReach(int32_t level)
{
    return level >= 1 && level <= ExpLevels() ? Experience()[size_t(level - 1)] : -1;
}

const SkillIcon* ZelkCombatData::Skill(uint32_t skillId)
{
    if (!tables.Skills) {
        tables.Skills.emplace();
        // The icons are cut here for the whole table, so the first lookup also loads their sheets.
        // One that can't be cut leaves Sprite null but keeps the entry.
        for (const Base::TextRow& row : Rows("Zelk/beceri"))
            if (row.UInt(0) && row.Count() > 9)
                (*tables.Skills)[*row.UInt(0)] = {.SkillId = *row.UInt(0),
                                                  .UnitId = row.UInt(1, 0),
                                                  .NameTextId = row.UInt(2, 0),
                                                  .IconId = row.UInt(4, 0),
                                                  .Name = std::string(row.Text(3)),
                                                  .Texture = std::string(row.Text(5)),
                                                  .Sprite = CutIcon(row)};
    }
    const auto found = tables.Skills->find(skillId);
    return found == tables.Skills->end() ? nullptr : &found->second;
}

}
