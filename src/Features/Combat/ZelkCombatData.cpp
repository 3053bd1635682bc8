#include "Features/Combat/ZelkCombatData.h"

#include "Base/TextTable.h"
#include "Engine/Assets/Assets.h"

#include <unordered_map>

namespace Zelk::Game {

namespace {

std::unordered_map<uint32_t, ZelkCombatData::NpcStats> Load()
{
    std::unordered_map<uint32_t, ZelkCombatData::NpcStats> stats;
    if (const auto file = Engine::Assets::Load<Engine::Assets::TextFile>("Zelk/npc_savas"))
        for (const Base::TextRow& row : Base::TextTable(file->Text))
            if (row.UInt(0) && row.Count() > 2)
                stats[*row.UInt(0)] = {row.Int(1, 0), row.Float(2, 0)};
    return stats;
}

}

ZelkCombatData::NpcStats ZelkCombatData::TryNpc(uint32_t excelId)
{
    static const auto& all = *new auto(Load());
    const auto found = all.find(excelId);
    return found == all.end() ? NpcStats() : found->second;
}

}
